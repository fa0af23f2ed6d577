import { useEffect, useEffectEvent } from 'react';
import { type ModalProps, Modal as NativeModal } from 'react-native';

import { catchBrowserBack } from '../platform/browserLeave';

/** React Native's modal, which a browser's way back closes too, as the phone's does. Open while it is rendered. */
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
