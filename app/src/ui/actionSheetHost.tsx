import { withMaterialViews } from './nativeView';

const nothing = () => null;

/**
 * Draws the action sheets, once for the whole app. In a build without Material views they open as
 * alerts instead.
 */
export const MessageActionSheetHost = withMaterialViews(
  [
    ...['HostView', 'BoxView', 'ModalBottomSheetView', 'LazyColumnView'],
    ...['ListItemView', 'SlotView', 'TextView'],
  ],
  async () => (await import('./materialActionSheet')).AndroidMessageActionSheetHost,
  nothing,
);
