import { MAX_FONT_SCALE, typeScale } from '@wemblix/client/appearance';
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { useLowWindow } from '../appearance/lowWindow';
import { useTextScale } from '../appearance/systemTextScale';
import { useThemedStyles } from '../appearance/theme';
import { createThreadHeaderStyles } from '../ui/glass';

export const useLineHeight = (): number =>
  typeScale.body.lineHeight * Math.min(useTextScale(), MAX_FONT_SCALE);

interface ComposerFrameProps {
  text: string;
  buttons: ReactNode;
  buttonCount: number;
  /** Called when the area around the field is pressed. */
  onPress: () => void;
  children: ReactNode;
}

/**
 * Shows the buttons beside the text, or below it if there are several lines. In a low window, the
 * keyboard would cover them there.
 */
export function ComposerFrame(props: ComposerFrameProps) {
  const [wraps, setWraps] = useState(false);
  const isLow = useLowWindow();
  const isWrapped = wraps && !isLow;
  const { composerFill } = useThemedStyles(createThreadHeaderStyles);
  return (
    <View style={[composerFill, styles.frame, isWrapped && styles.column]}>
      <BesideButtons text={props.text} buttons={props.buttonCount} onWrap={setWraps} />
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={props.onPress}
        style={[styles.content, isWrapped && styles.aboveButtons]}
      >
        {props.children}
      </Pressable>
      <View style={[styles.buttons, isWrapped && styles.belowText]}>{props.buttons}</View>
    </View>
  );
}

/** Above and below the text. The border adds to it. */
export const FRAME_PADDING = 11 - StyleSheet.hairlineWidth;
const FRAME_START = 16;
const FRAME_END = 8;
/** Width of a button and the gap before it. */
const BUTTON_SPACE = 8 + 36;

/** More characters than fit on a line. The rest doesn't need to be measured. */
const MAX_MEASURED_LENGTH = 200;

/** Moves the buttons before the next letter wraps: its word would jump down and back. */
const NEXT_LETTER = 'W';

/**
 * Measures invisibly whether the text wraps when the buttons are beside it. The input itself can't
 * be measured: it gets wider once the buttons move below, and would toggle between both layouts.
 */
function BesideButtons(props: { text: string; buttons: number; onWrap: (wraps: boolean) => void }) {
  const lineHeight = useLineHeight();
  return (
    <Text
      aria-hidden
      importantForAccessibility="no"
      numberOfLines={2}
      onLayout={({ nativeEvent }) => props.onWrap(nativeEvent.layout.height > 1.5 * lineHeight)}
      style={[styles.measured, { end: FRAME_END + props.buttons * BUTTON_SPACE }]}
    >
      {props.text.slice(0, MAX_MEASURED_LENGTH)}
      {NEXT_LETTER}
    </Text>
  );
}

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-end',
    columnGap: 8,
    minHeight: 44,
    paddingStart: FRAME_START,
    paddingEnd: FRAME_END,
    borderRadius: 22,
  },
  column: { flexDirection: 'column' },
  content: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 6,
    paddingVertical: FRAME_PADDING,
  },
  aboveButtons: { flexGrow: 0, flexBasis: 'auto', alignSelf: 'stretch' },
  buttons: { flexDirection: 'row', gap: 8 },
  belowText: { marginTop: -7 },
  measured: {
    ...typeScale.body,
    position: 'absolute',
    top: 0,
    start: FRAME_START,
    opacity: 0,
    pointerEvents: 'none',
  },
});
