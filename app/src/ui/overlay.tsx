import { Modal, type ModalProps } from 'react-native';

/** Lies over everything, the system's bars included; what is below can still be seen. */
export const Overlay = (props: ModalProps) => (
  <Modal
    transparent
    animationType="fade"
    statusBarTranslucent
    navigationBarTranslucent
    {...props}
  />
);
