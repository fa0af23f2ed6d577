import type { GProps } from 'react-native-svg';

import type * as Native from './svg';

// Renders SVG elements directly. The components of `react-native-svg` take several times as long,
// and an inbox contains hundreds of them.

const as = <Name extends keyof typeof Native>(element: string) =>
  element as unknown as (typeof Native)[Name];

export const Circle = as<'Circle'>('circle');
export const ClipPath = as<'ClipPath'>('clipPath');
export const Defs = as<'Defs'>('defs');
export const Ellipse = as<'Ellipse'>('ellipse');
export const LinearGradient = as<'LinearGradient'>('linearGradient');
export const Mask = as<'Mask'>('mask');
export const Path = as<'Path'>('path');
export const RadialGradient = as<'RadialGradient'>('radialGradient');
export const Rect = as<'Rect'>('rect');
export const Stop = as<'Stop'>('stop');
export const Svg = as<'Svg'>('svg');

const Group = as<'G'>('g');

export const G = ({ transform, ...group }: GProps) => (
  <Group
    {...group}
    transform={Array.isArray(transform) ? `matrix(${transform.join(' ')})` : transform}
  />
);
