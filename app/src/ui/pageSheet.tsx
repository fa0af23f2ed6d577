import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn } from '../appearance/insets';
import { useTheme } from '../appearance/theme';
import { useErrorInView } from './errorInView';
import { FormScrollView } from './formScrollView';
import { Modal } from './modal';
import { FormError } from './settingsRows';

interface PageSheetProps {
  /** Called for the system's back button. */
  onRequestClose: () => void;
  /** Called when the sheet is visible and a field in it can be focused. */
  onShow?: () => void;
  /** Buttons at the top: how to leave, and how to finish. */
  leading?: ReactNode;
  trailing?: ReactNode;
  /** Uses the background of grouped rows. */
  grouped?: boolean;
  contentStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
  /** Shown at the end, and scrolled into view. */
  error?: string;
}

/** A scrolling page that slides in over the screen, with its buttons at the top. Open while mounted. */
export function PageSheet(props: PageSheetProps) {
  const { onRequestClose, onShow, leading, trailing, grouped, contentStyle, children, error } =
    props;
  const content = useErrorInView(error);
  const { tokens, native } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const backgroundColor = grouped ? native.groupedPage : tokens.background;
  return (
    <Modal
      animationType="slide"
      presentationStyle="pageSheet"
      onRequestClose={onRequestClose}
      onShow={onShow}
    >
      <View
        accessibilityViewIsModal
        style={[styles.sheet, { backgroundColor, paddingTop: top + 12, paddingBottom: bottom }]}
      >
        <View style={[styles.column, styles.header]}>
          <View>{leading}</View>
          <View>{trailing}</View>
        </View>
        <FormScrollView
          ref={content}
          contentContainerStyle={[styles.column, styles.content, contentStyle]}
        >
          {children}
          {error && <FormError>{error}</FormError>}
        </FormScrollView>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  sheet: { flex: 1 },
  column: readableColumn,
  header: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
    paddingBottom: 12,
  },
  content: { paddingHorizontal: 20, paddingBottom: 40 },
});
