import type { ReactNode } from 'react';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { GlassIconButton } from './glass';
import { withMaterialViews } from './nativeView';
import { PlainSheet } from './plainSheet';
import { useCloseSheet } from './sheetClosing';

export interface NativeSheetProps {
  /** What screen readers call it. */
  label: string;
  /** The user closed it: from now on leave it out. */
  onClose: () => void;
  children: ReactNode;
}

/** A sheet that comes up from the bottom and holds as much as it shows. Open while it is drawn. */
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
