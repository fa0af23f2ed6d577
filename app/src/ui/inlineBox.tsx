import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';

import { useInlineBoxScale } from '../appearance/systemTextScale';

interface InlineBoxProps extends Omit<ViewProps, 'style'> {
  width: number;
  height: number;
  /** Offset below the baseline. */
  drop: number;
  children: ReactNode;
}

/** A picture within a text. */
export function InlineBox({ width, height, drop, children, ...props }: InlineBoxProps) {
  const scale = useInlineBoxScale();
  const space = { width: width / scale, height: height / scale };
  return (
    <View {...props} style={[space, { transform: [{ translateY: drop }] }]}>
      <View style={[styles.content, { width, height }]}>{children}</View>
    </View>
  );
}

// Absolutely positioned, so that it doesn't change the line's baseline.
const styles = StyleSheet.create({ content: { position: 'absolute' } });
