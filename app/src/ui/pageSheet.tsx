import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn } from '../appearance/insets';
import { useTheme } from '../appearance/theme';
import { useErrorInView } from './errorInView';
import { Modal } from './modal';
import { FormError } from './settingsRows';

interface PageSheetProps {
  /** The way back of the system. */
  onRequestClose: () => void;
  /** It is there, and a field in it can take the focus. */
  onShow?: () => void;
  /** The buttons at both ends of the top: how to leave, and how to finish. */
  leading?: ReactNode;
  trailing?: ReactNode;
  /** The page on which cards of rows stand. */
  grouped?: boolean;
  contentStyle?: StyleProp<ViewStyle>;
  children: ReactNode;
  /** Why it could not be finished. It stands at the end, and comes into view. */
  error?: string;
}

/** A page that slides in over the screen and scrolls, with its buttons at the top. Open while it is drawn. */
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
        <KeyboardAwareScrollView
          ref={content}
          bottomOffset={24}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[styles.column, styles.content, contentStyle]}
        >
          {children}
          {error && <FormError>{error}</FormError>}
        </KeyboardAwareScrollView>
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
