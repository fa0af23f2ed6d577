/*
 * Lays out a title between two optional controls, in a row that leaves 12 more than the height of
 * a header control.
 */
import { fontWeight } from '@wemblix/client/appearance';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { HEADER_CONTROL_SIZE, HEADER_TITLE_MAX_FONT_SCALE } from './glass';

interface SheetHeaderProps {
  title: string;
  /**
   * Without it, the empty side still takes its space, which keeps the title in the middle.
   */
  leading?: ReactNode;
  trailing?: ReactNode;
}

/** Header of a screen that is presented as a sheet, which has no native one. */
export function SheetHeader({ title, leading, trailing }: SheetHeaderProps) {
  const styles = useThemedStyles(createStyles);
  return (
    <View style={styles.header}>
      <View style={styles.side}>{leading}</View>
      <Text
        role="heading"
        numberOfLines={1}
        maxFontSizeMultiplier={HEADER_TITLE_MAX_FONT_SCALE}
        style={styles.title}
      >
        {title}
      </Text>
      <View style={[styles.side, styles.end]}>{trailing}</View>
    </View>
  );
}

/**
 * Both sides grow equally from zero, so the title is centered even with a control on one side
 * only. In a width of 360, padding and gaps take 48; a title of 112 leaves 100 for each side.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    header: {
      minHeight: HEADER_CONTROL_SIZE + 12,
      paddingHorizontal: 16,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
    },
    side: { flex: 1, alignItems: 'flex-start' },
    end: { alignItems: 'flex-end' },
    title: { flexShrink: 1, fontSize: 17, fontWeight: fontWeight.semibold, color: native.label },
  });
