import type { ReactNode } from 'react';
import {
  type ColorValue,
  Modal,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';

import { useMobileTokens } from '../appearance/theme';

interface DialogFrameProps {
  label: string;
  /** What lies over the screen behind it. */
  backdrop: ColorValue;
  onClose: () => void;
  /** Whether a press beside the dialog closes it too. */
  closesOutside?: boolean;
  /** Of the dialog's content, which scrolls when the keyboard leaves no room for it. */
  contentStyle: StyleProp<ViewStyle>;
  radius: number;
  children: ReactNode;
}

/** A card in the middle of the screen, above the keyboard. */
export function DialogFrame(props: DialogFrameProps) {
  const { label, backdrop, onClose, closesOutside, contentStyle, radius, children } = props;
  const tokens = useMobileTokens();
  return (
    <Modal
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
    >
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1, backgroundColor: backdrop }}>
        <View style={styles.overlay}>
          {closesOutside && (
            <Pressable
              aria-hidden
              tabIndex={-1}
              style={StyleSheet.absoluteFill}
              onPress={onClose}
            />
          )}
          <View
            role="dialog"
            aria-label={label}
            style={[styles.card, { backgroundColor: tokens.card, borderRadius: radius }]}
          >
            <ScrollView
              style={styles.scroll}
              contentContainerStyle={contentStyle}
              keyboardShouldPersistTaps="handled"
            >
              {children}
            </ScrollView>
          </View>
        </View>
      </KeyboardAvoidingView>
    </Modal>
  );
}

const styles = StyleSheet.create({
  overlay: { flex: 1, padding: 24, alignItems: 'center', justifyContent: 'center' },
  card: { width: '100%', maxWidth: 560, flexShrink: 1, overflow: 'hidden' },
  scroll: { flexGrow: 0 },
});
