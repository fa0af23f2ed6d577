import { typeScale } from '@wemblix/client/appearance';
import { useEffectEvent, useLayoutEffect } from 'react';
import { StyleSheet, Text, TextInput, type TextStyle, View } from 'react-native';

import { useMobileTokens } from '../appearance/theme';
import { hasTouchKeyboard } from '../platform/touchKeyboard';
import type { MentionFieldProps } from './mentionField';
import { mentionText } from './mentionText';

export type { MentionFieldProps } from './mentionField';

/**
 * A `<textarea>` can only have a single text color. So its text is transparent, on top of the same
 * text with colored mentions, which also determines the height.
 */
export function MentionField(props: MentionFieldProps) {
  const { state, onText, onSelection, onShown } = props;
  const tokens = useMobileTokens();
  const { text, shownTexts } = state;
  const { field } = props;
  const noteShown = useEffectEvent(onShown);
  useLayoutEffect(() => {
    if (shownTexts) noteShown();
  }, [shownTexts]);
  useLayoutEffect(() => {
    const area = field.current as unknown as HTMLTextAreaElement;
    // Browsers put the cursor before an existing draft, not after it.
    area.setSelectionRange(area.value.length, area.value.length);
    // Otherwise keyboard users would have to tab through all chats of the inbox to get here.
    if (!hasTouchKeyboard()) area.focus({ preventScroll: true });
  }, [field]);
  return (
    <View style={[styles.scroller, { minHeight: props.minHeight, maxHeight: props.maxHeight }]}>
      <View>
        <Text aria-hidden style={[styles.text, { color: tokens.foreground }]}>
          {mentionText(state, tokens.link, SELECTED)}
          {/* Gives an empty last line its height. */}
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
          // Browsers may report the selection before the text, so it is read here as well as below.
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

/** An actual bold font would be wider than the text in the `<textarea>`. */
const SELECTED = { WebkitTextStroke: '0.6px' } as TextStyle;

const styles = StyleSheet.create({
  scroller: { overflowY: 'auto' } as object,
  text: { ...typeScale.body, outlineStyle: 'solid', outlineWidth: 0 },
  field: { ...StyleSheet.absoluteFill, overflow: 'hidden', color: 'transparent' },
});
