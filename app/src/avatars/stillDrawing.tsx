import type { PartPose } from '@wemblix/client/avatars';
import {
  type ElementType,
  Fragment,
  isValidElement,
  type ReactElement,
  type ReactNode,
} from 'react';
import { jsx } from 'react/jsx-runtime';

import { MascotDrawing, type MascotDrawingProps } from './mascotDrawing';
import { G, Stop } from './svg';

// Mounting the components of a drawing takes several times as long as mounting its native views.
// For a drawing that doesn't move, they are therefore called like functions. So they can't use
// hooks, nor the cache of the React Compiler: their files start with "use no memo".

/** A mascot that doesn't move. */
export function StillDrawing(drawing: MascotDrawingProps) {
  const views: ReactElement[] = [];
  addViews(<MascotDrawing {...drawing} />, UNMOVED, views);
  return views;
}

type Matrix = PartPose['matrix'];
const UNMOVED: Matrix = [1, 0, 0, 1, 0, 0];

interface DrawnProps {
  ref?: unknown;
  children?: ReactNode;
  /** Of a component. */
  transform?: Matrix;
  /** Of a native view. */
  matrix?: Matrix;
  opacity?: number;
  fill?: unknown;
  stroke?: unknown;
  clipPath?: string;
  mask?: string;
  /** The names of the props that a native view doesn't inherit. */
  propList?: string[];
}

/** Adds the native views of a drawing, without the groups that only move their content. */
function addViews(node: ReactNode, moved: Matrix, views: ReactElement[]): void {
  if (Array.isArray(node)) {
    for (const child of node) addViews(child, moved, views);
    return;
  }
  if (!isValidElement<DrawnProps>(node)) return;
  const { type, props } = node;
  const { children, opacity = 1 } = props;
  // `Stop` only describes a gradient, and renders nothing.
  if (opacity === 0 || type === Stop) return;
  if (type === Fragment) addViews(children, moved, views);
  else if (type === G && opacity === 1 && !isStyled(props))
    addViews(children, props.transform ? product(moved, props.transform) : moved, views);
  else if (typeof type === 'function') addViews(called(type as Component, props), moved, views);
  else addView(type, props, moved, views);
}

const isStyled = ({ fill, stroke, clipPath, mask }: DrawnProps) =>
  fill || stroke || clipPath || mask;

function addView(type: string, view: DrawnProps, moved: Matrix, views: ReactElement[]): void {
  const { ref, ...props } = view;
  if (type !== 'RNSVGDefs' && moved !== UNMOVED)
    props.matrix = props.matrix ? product(moved, props.matrix) : moved;
  if (props.children) {
    const children: ReactElement[] = [];
    addViews(props.children, UNMOVED, children);
    props.children = children;
  }
  // Android doesn't clear `propList` when it is removed, so such a view can't be reused.
  views.push(jsx(type as ElementType, props, `${views.length} ${props.propList}`));
}

/** The transform that applies `inner` first. */
const product = (
  [a, b, c, d, e, f]: Matrix,
  [innerA, innerB, innerC, innerD, innerE, innerF]: Matrix,
): Matrix => [
  a * innerA + c * innerB,
  b * innerA + d * innerB,
  a * innerC + c * innerD,
  b * innerC + d * innerD,
  a * innerE + c * innerF + e,
  b * innerE + d * innerF + f,
];

interface Component {
  (props: object): ReactNode;
  prototype?: { render?: () => ReactNode };
  defaultProps?: object;
}

/** Renders the component once. Creating an instance of a class would take longer than that. */
function called(component: Component, props: DrawnProps): ReactNode {
  const { prototype, defaultProps } = component;
  return prototype?.render
    ? prototype.render.call({ props: { ...defaultProps, ...props } })
    : component(props);
}
