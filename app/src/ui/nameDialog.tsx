import { withMaterialViews } from './nativeView';
import { PlainNameDialog } from './plainNameDialog';

/** Dialog to edit a name. Open while mounted. */
export const NameDialog = withMaterialViews(
  ['HostView', 'AlertDialogView', 'SlotView', 'TextFieldView', 'TextButton', 'TextView'],
  async () => (await import('./materialNameDialog')).MaterialNameDialog,
  PlainNameDialog,
  () => null,
);
