import { MAX_FONT_SCALE, typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';

/** The height of a line in the composer's field. */
export const useLineHeight = (): number =>
  typeScale.body.lineHeight * Math.min(useTextScale(), MAX_FONT_SCALE);

const FRAME_END = 8;
/** A button with the gap before it. */
const BUTTON_SPACE = 8 + 36;

/** More than fit on one line anywhere. What comes after them is not laid out a second time. */
const MEASURED_LETTERS = 200;

/**
 * The text as it would stand beside the buttons, out of sight: it tells whether a second line is needed
 * there. The field itself can't tell: once it has the whole frame, its text may fit on one line again,
 * and would go back and forth.
 */
export function BesideButtons(props: {
  text: string;
  buttons: number;
  onWrap: (wraps: boolean) => void;
}) {
  const lineHeight = useLineHeight();
  return (
    <Text
      aria-hidden
      importantForAccessibility="no"
      numberOfLines={2}
      onLayout={({ nativeEvent }) => props.onWrap(nativeEvent.layout.height > 1.5 * lineHeight)}
      style={[styles.text, { end: FRAME_END + props.buttons * BUTTON_SPACE }]}
    >
      {props.text.slice(0, MEASURED_LETTERS)}
      {/* It makes an empty last line count. */}
      {'\u200B'}
    </Text>
  );
}

const styles = StyleSheet.create({
  text: {
    ...typeScale.body,
    position: 'absolute',
    top: 0,
    start: 16,
    opacity: 0,
    pointerEvents: 'none',
  },
});
