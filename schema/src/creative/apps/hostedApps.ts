import type { HostedApp } from '../creativeApp';
import { adApps } from './adsApps';
import { audioApps } from './audioApps';
import { effectApps, videoSwapApps } from './effectsApps';
import { buildHostedCreativeApp } from './hostedApp';
import { mockupApps } from './mockupsApps';
import { portraitApps } from './portraitApps';
import { productApps } from './productApps';
import { paletteTransferApps, styleApps } from './styleApps';
import { toolApps } from './toolsApps';

/** In the order in which they are offered. */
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
