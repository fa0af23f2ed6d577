import type { ReactNode } from 'react';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { GlassIconButton } from './glass';
import { withMaterialViews } from './nativeView';
import { PlainSheet } from './plainSheet';
import { useCloseSheet } from './sheetClosing';

export interface NativeSheetProps {
  /** Accessibility label. */
  label: string;
  /** Called when the user has closed the sheet, which then has to be unmounted. */
  onClose: () => void;
  children: ReactNode;
}

/** A bottom sheet as high as its content. Open while mounted. */
export const NativeSheet = withMaterialViews<NativeSheetProps>(
  ['HostView', 'ModalBottomSheetView', 'RNHostView', 'SlotView'],
  async () => (await import('./materialSheet')).MaterialSheet,
  PlainSheet,
  () => null,
);

export function SheetCloseButton({ onPress }: { onPress: () => void }) {
  const { t } = useI18n();
  const { native } = useTheme();
  return (
    <GlassIconButton
      android="close"
      accessibilityLabel={t('Close')}
      size={30}
      iconSize={13}
      color={native.secondaryLabel}
      fallbackStyle={{ backgroundColor: native.fillPressed }}
      onPress={useCloseSheet(onPress)}
    />
  );
}
