import { withMaterialViews } from './nativeView';
import { PlainNameDialog } from './plainNameDialog';

/** Asks for a new name. Open while it is drawn. */
export const NameDialog = withMaterialViews(
  ['HostView', 'AlertDialogView', 'SlotView', 'TextFieldView', 'TextButton', 'TextView'],
  async () => (await import('./materialNameDialog')).MaterialNameDialog,
  PlainNameDialog,
  () => null,
);
