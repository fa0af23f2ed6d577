import { useEffect, useEffectEvent } from 'react';
// biome-ignore lint/style/noRestrictedImports: this is the replacement for the others.
import { type ModalProps, Modal as NativeModal } from 'react-native';

import { catchBrowserBack } from '../platform/browserLeave';

/** React Native's modal, which also closes with the browser's back button. Open while mounted. */
export function Modal(props: ModalProps & { onRequestClose: () => void }) {
  const close = useEffectEvent(props.onRequestClose);
  useEffect(
    () =>
      catchBrowserBack(() => {
        close();
        return true;
      }),
    [],
  );
  return <NativeModal {...props} />;
}
