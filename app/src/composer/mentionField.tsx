import { typeScale } from '@wemblix/client/appearance';
import type { ComposerText, TextRange } from '@wemblix/client/composer';
import {
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Text, TextInput } from 'react-native';

import { useTheme } from '../appearance/theme';
import { FRAME_PADDING } from './composerFrame';
import { mentionText } from './mentionText';

export interface MentionFieldProps {
  field: RefObject<TextInput | null>;
  state: ComposerText;
  accessibilityLabel: string;
  minHeight: number;
  maxHeight: number;
  /** Called before `onSelection` for the same edit. */
  onText: (text: string) => void;
  /** `isSelectionPending`: the field will soon apply `state.forcedSelection`. */
  onSelection: (selection: TextRange, isSelectionPending?: boolean) => void;
  /** Called when the field certainly shows the text of the composer. */
  onShown: () => void;
  onBackspace: () => void;
}

/** A multiline text input with colored mentions. */
export function MentionField(props: MentionFieldProps) {
  const { field, state, onBackspace } = props;
  const { tokens, appearance } = useTheme();
  const isSelectionPending = useForcedSelection(field, state.forcedSelection);
  const autoCorrect = useRestartedInput(state);
  useReplacedText(field, state, props.onShown);
  // The field covers the padding of its frame, since a long press only offers "Paste" on the field.
  // A skill may be above it, and has to stay pressable.
  const above = state.skill ? 0 : FRAME_PADDING;
  const covered = above + FRAME_PADDING;
  return (
    <TextInput
      ref={field}
      testID="chat-composer"
      nativeID="message-field"
      accessibilityLabel={props.accessibilityLabel}
      multiline
      textAlignVertical="top"
      // In landscape, the keyboard would cover the chat with a field of its own.
      disableFullscreenUI
      keyboardAppearance={appearance}
      onChangeText={props.onText}
      autoCorrect={autoCorrect}
      onSelectionChange={({ nativeEvent }) =>
        props.onSelection(nativeEvent.selection, isSelectionPending.current)
      }
      onKeyPress={({ nativeEvent }) => nativeEvent.key === 'Backspace' && onBackspace()}
      style={{
        ...typeScale.body,
        paddingHorizontal: 0,
        paddingTop: above,
        marginTop: -above,
        paddingBottom: FRAME_PADDING,
        marginBottom: -FRAME_PADDING,
        color: tokens.foreground,
        minHeight: props.minHeight + covered,
        maxHeight: props.maxHeight + covered,
      }}
    >
      <Text>{mentionText(state, tokens.link, { fontWeight: 'bold' })}</Text>
    </TextInput>
  );
}

const SELECTION_DELAY_MS = 50;

/**
 * Sets the selection of the input. The new text arrives later than a native command and moves the
 * cursor, so the selection is set in the next frame. Selection events until then don't come from
 * the user.
 */
function useForcedSelection(
  field: RefObject<TextInput | null>,
  forced: TextRange | undefined,
): RefObject<boolean> {
  const isSelectionPending = useRef(false);
  useLayoutEffect(() => {
    if (!forced) return;
    const end = () => {
      isSelectionPending.current = false;
    };
    let timer: ReturnType<typeof setTimeout>;
    isSelectionPending.current = true;
    const frame = requestAnimationFrame(() => {
      field.current?.setSelection(forced.start, forced.end);
      timer = setTimeout(end, SELECTION_DELAY_MS);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      end();
    };
  }, [field, forced]);
  return isSelectionPending;
}

const CLEAR_AGAIN_AFTER_MS = 100;
const SHOWN_AFTER_MS = 1000;

/** Ensures that the field shows a text of the composer that has replaced the typed one. */
function useReplacedText(
  field: RefObject<TextInput | null>,
  { text, shownTexts }: ComposerText,
  onShown: () => void,
) {
  const isEmptied = text === '';
  const noteShown = useEffectEvent(onShown);
  useEffect(() => {
    if (!shownTexts) return;
    const timers = [
      // If a text was typed and sent before it was rendered, React Native sees nothing to clear.
      setTimeout(() => isEmptied && field.current?.clear(), CLEAR_AGAIN_AFTER_MS),
      setTimeout(noteShown, SHOWN_AFTER_MS),
    ];
    return () => timers.forEach(clearTimeout);
  }, [field, shownTexts, isEmptied]);
}

/**
 * Restarts the keyboard's input after a mention was picked. Otherwise, some keyboards insert its
 * typed beginning again, together with the next letter. Returns a value for `autoCorrect`: a change
 * restarts the input, and has no other effect in a multiline field. While the user types, a restart
 * would lose the current word.
 */
function useRestartedInput({ suppressedCaret: afterMention }: ComposerText): true | undefined {
  const [isRestarted, setRestarted] = useState(false);
  useEffect(() => {
    if (afterMention === undefined) return;
    // The new text arrives later than a property.
    const frame = requestAnimationFrame(() => setRestarted((current) => !current));
    return () => cancelAnimationFrame(frame);
  }, [afterMention]);
  return isRestarted || undefined;
}
