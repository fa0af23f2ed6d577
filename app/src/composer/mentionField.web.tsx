import { typeScale } from '@wemblix/client/appearance';
import { useLayoutEffect } from 'react';
import { StyleSheet, Text, TextInput, type TextStyle, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { hasTouchKeyboard } from '../platform/touchKeyboard';
import type { MentionFieldProps } from './mentionField';
import { mentionText } from './mentionText';

export type { MentionFieldProps } from './mentionField';

/**
 * A browser's field has one colour for all of its text. So that text can't be seen, and lies over the
 * same text in all its colours, which also gives the field its height.
 */
export function MentionField({ state, onText, onSelection, ...props }: MentionFieldProps) {
  const tokens = useMobileTokens();
  const { text } = state;
  const { field } = props;
  useLayoutEffect(() => {
    const area = field.current as unknown as HTMLTextAreaElement;
    // A browser would go on in front of a draft, not behind it.
    area.setSelectionRange(area.value.length, area.value.length);
    // From the chat in the inbox, it would take a keyboard past all the others to get here.
    if (!hasTouchKeyboard()) area.focus({ preventScroll: true });
  }, [field]);
  return (
    <View style={[styles.scroller, { minHeight: props.minHeight, maxHeight: props.maxHeight }]}>
      <View>
        <Text aria-hidden style={[styles.text, { color: tokens.foreground }]}>
          {mentionText(state, tokens.link, SELECTED)}
          {/* It makes an empty last line count. */}
          {'\u200B'}
        </Text>
        <TextInput
          ref={field}
          testID="chat-composer"
          accessibilityLabel={props.accessibilityLabel}
          multiline
          scrollEnabled={false}
          value={text}
          selection={state.forcedSelection}
          // A browser may report the selection first. Its place is told here, and again below.
          onChange={({ nativeEvent }) => {
            const { value, selectionStart, selectionEnd } =
              nativeEvent.target as unknown as HTMLTextAreaElement;
            onText(value);
            onSelection({ start: selectionStart, end: selectionEnd });
          }}
          onSelectionChange={({ nativeEvent }) => {
            const isOfThisText = (nativeEvent as { text?: string }).text === text;
            if (isOfThisText) onSelection(nativeEvent.selection);
          }}
          onKeyPress={({ nativeEvent }) => nativeEvent.key === 'Backspace' && props.onBackspace()}
          style={[styles.text, styles.field, { caretColor: tokens.foreground } as TextStyle]}
        />
      </View>
    </View>
  );
}

/** A really bold name would be wider than the one in the field. */
const SELECTED = { WebkitTextStroke: '0.6px' } as TextStyle;

const styles = StyleSheet.create({
  scroller: { overflowY: 'auto' } as object,
  text: { ...typeScale.body, outlineStyle: 'solid', outlineWidth: 0 },
  field: { ...StyleSheet.absoluteFill, overflow: 'hidden', color: 'transparent' },
});
