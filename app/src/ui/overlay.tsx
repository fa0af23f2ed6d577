import type { ComponentProps } from 'react';

import { Modal } from './modal';

/** Lies over everything, the system's bars included; what is below can still be seen. */
export const Overlay = (props: ComponentProps<typeof Modal>) => (
  <Modal
    transparent
    animationType="fade"
    statusBarTranslucent
    navigationBarTranslucent
    {...props}
  />
);
