import type { ComponentProps } from 'react';

import { Modal } from './modal';

/** A transparent modal that also covers the system bars. */
export const Overlay = (props: ComponentProps<typeof Modal>) => (
  <Modal
    transparent
    animationType="fade"
    statusBarTranslucent
    navigationBarTranslucent
    {...props}
  />
);
