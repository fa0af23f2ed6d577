import { MAX_FONT_SCALE, typeScale } from '@wemblix/client/appearance';
import { StyleSheet, Text } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';

export const useLineHeight = (): number =>
  typeScale.body.lineHeight * Math.min(useTextScale(), MAX_FONT_SCALE);

const FRAME_END = 8;
/** Width of a button and the gap before it. */
const BUTTON_SPACE = 8 + 36;

/** More characters than fit on a line. The rest doesn't need to be measured. */
const MAX_MEASURED_LENGTH = 200;

/**
 * Measures invisibly whether the text wraps when the buttons are beside it. The input itself can't
 * be measured: it gets wider once the buttons move below, and would toggle between both layouts.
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
      {props.text.slice(0, MAX_MEASURED_LENGTH)}
      {/* Gives an empty last line its height. */}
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
