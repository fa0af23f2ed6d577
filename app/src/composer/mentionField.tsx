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
  /** Told before the selection of the same edit. */
  onText: (text: string) => void;
  onSelection: (selection: TextRange) => void;
  onBackspace: () => void;
}

/** A text of many lines, in which mentions have a colour. */
export function MentionField(props: MentionFieldProps) {
  const { field, state, onSelection, onBackspace } = props;
  const { tokens, appearance } = useTheme();
  const isSettling = useForcedSelection(field, state.forcedSelection);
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
        // The selection of an edit counts in any case.
        if (state.pendingEdit || !isSettling.current) onSelection(nativeEvent.selection);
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

const SETTLING_MS = 50;

/**
 * Gives the field a selection. The new text reaches it later than a command does, and moves the caret
 * about: so the selection follows a frame behind, and what the field reports until then is no choice
 * of the user.
 */
function useForcedSelection(
  field: RefObject<TextInput | null>,
  forced: TextRange | undefined,
): RefObject<boolean> {
  const isSettling = useRef(false);
  useLayoutEffect(() => {
    if (!forced) return;
    const end = () => {
      isSettling.current = false;
    };
    let timer: ReturnType<typeof setTimeout>;
    isSettling.current = true;
    const frame = requestAnimationFrame(() => {
      field.current?.setSelection(forced.start, forced.end);
      timer = setTimeout(end, SETTLING_MS);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      end();
    };
  }, [field, forced]);
  return isSettling;
}
