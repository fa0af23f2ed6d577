import type { HostedApp } from '../creativeApp';
import { adApps } from './adApps';
import { audioApps } from './audioApps';
import { effectApps, videoSwapApps } from './effectApps';
import { buildHostedCreativeApp } from './hostedApp';
import { mockupApps } from './mockupApps';
import { portraitApps } from './portraitApps';
import { productApps } from './productApps';
import { paletteTransferApps, styleApps } from './styleApps';
import { toolApps } from './toolApps';

/** In display order. */
export const hostedCreativeApps: readonly HostedApp[] = [
  paletteTransferApps,
  videoSwapApps,
  ...audioApps,
  productApps,
  mockupApps,
  ...toolApps,
  ...adApps,
  ...effectApps,
  ...portraitApps,
  ...styleApps,
].flatMap((group) => group.apps.map((app) => buildHostedCreativeApp(group, app)));
