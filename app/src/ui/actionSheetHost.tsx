import { withMaterialViews } from './nativeView';

const nothing = () => null;

/** Renders the action sheets of the whole app. Builds without Material views use alerts instead. */
export const MessageActionSheetHost = withMaterialViews(
  [
    ...['HostView', 'BoxView', 'ModalBottomSheetView', 'LazyColumnView'],
    ...['ListItemView', 'SlotView', 'TextView'],
  ],
  async () => (await import('./materialActionSheet')).AndroidMessageActionSheetHost,
  nothing,
);
