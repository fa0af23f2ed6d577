import { typeScale } from '@wemblix/client/appearance';
import type { ComposerText, TextRange } from '@wemblix/client/composer';
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { Text, TextInput } from 'react-native';

import { useTheme } from '../appearance/theme';
import { mentionText } from './mentionText';

export interface MentionFieldProps {
  field: RefObject<TextInput | null>;
  state: ComposerText;
  accessibilityLabel: string;
  minHeight: number;
  maxHeight: number;
  /** Called before `onSelection` for the same edit. */
  onText: (text: string) => void;
  onSelection: (selection: TextRange) => void;
  onBackspace: () => void;
}

/** A multiline text input with colored mentions. */
export function MentionField(props: MentionFieldProps) {
  const { field, state, onSelection, onBackspace } = props;
  const { tokens, appearance } = useTheme();
  const isSelectionPending = useForcedSelection(field, state.forcedSelection);
  return (
    <TextInput
      ref={field}
      testID="chat-composer"
      accessibilityLabel={props.accessibilityLabel}
      multiline
      textAlignVertical="top"
      keyboardAppearance={appearance}
      onChangeText={props.onText}
      onSelectionChange={({ nativeEvent }) => {
        // The selection reported for an edit always counts.
        if (state.pendingEdit || !isSelectionPending.current) onSelection(nativeEvent.selection);
      }}
      onKeyPress={({ nativeEvent }) => nativeEvent.key === 'Backspace' && onBackspace()}
      style={{
        ...typeScale.body,
        padding: 0,
        color: tokens.foreground,
        minHeight: props.minHeight,
        maxHeight: props.maxHeight,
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
