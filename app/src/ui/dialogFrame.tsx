import {
  createContext,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import {
  type ColorValue,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextInput,
  View,
  type ViewStyle,
} from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';

import { useMobileTokens } from '../appearance/theme';
import { openKeyboardSoon } from './openKeyboard';
import { Overlay } from './overlay';

interface DialogFrameProps {
  label: string;
  /** Color of the backdrop. */
  backdrop: ColorValue;
  onClose: () => void;
  /** Whether a press on the backdrop closes the dialog. */
  closesOutside?: boolean;
  /** Style of the content, which scrolls if it doesn't fit above the keyboard. */
  contentStyle: StyleProp<ViewStyle>;
  radius: number;
  children: ReactNode;
  /** Rendered below the scrolling content. */
  footer?: ReactNode;
}

/** Whether the surrounding dialog is visible. */
const ShownContext = createContext(false);

/**
 * Ref for the field to focus when a dialog opens. The keyboard doesn't open before the dialog is visible.
 */
export function useDialogFocus(): Ref<TextInput> {
  const isShown = useContext(ShownContext);
  const field = useRef<TextInput>(null);
  useEffect(() => {
    // Not immediately: over an open sheet, browsers first return the focus to the sheet, and the
    // first letters would get lost.
    if (isShown) return openKeyboardSoon(() => field.current);
  }, [isShown]);
  return field;
}

/** A card in the center of the screen, above the keyboard. */
export function DialogFrame(props: DialogFrameProps) {
  const { label, backdrop, onClose, closesOutside, contentStyle, radius, children, footer } = props;
  const tokens = useMobileTokens();
  const [isShown, setShown] = useState(false);
  return (
    <Overlay onRequestClose={onClose} onShow={() => setShown(true)}>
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
            // TalkBack would read the name before the heading.
            importantForAccessibility="no"
            style={[styles.card, { backgroundColor: tokens.card, borderRadius: radius }]}
          >
            <ScrollView
              style={styles.scroll}
              contentContainerStyle={contentStyle}
              keyboardShouldPersistTaps="handled"
            >
              <ShownContext value={isShown}>{children}</ShownContext>
            </ScrollView>
            {footer}
          </View>
        </View>
      </KeyboardAvoidingView>
    </Overlay>
  );
}

const styles = StyleSheet.create({
  overlay: { flex: 1, padding: 24, alignItems: 'center', justifyContent: 'center' },
  card: {
    width: '100%',
    maxWidth: 560,
    flexShrink: 1,
    overflow: 'hidden',
    // Some backdrops have nearly the same color as the card.
    boxShadow: '0 8px 24px rgba(0, 0, 0, 0.18)',
  },
  scroll: { flexGrow: 0 },
});
