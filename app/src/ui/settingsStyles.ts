/*
 * Builds the styles that the settings rows, cards, headings and fields share, with colors from the
 * theme. The `stacked` entries hold only differences and are applied after the normal ones.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { StyleSheet } from 'react-native';

import type { Theme } from '../appearance/theme';

/**
 * Headings, separators and row content start at the same inset: 16, or 12 when stacked. Change
 * these together, or the texts no longer line up. In a footer, `stackedLabel` replaces only the
 * start inset, so the end stays at 16. `inputRow` has to follow `row` in a style list: it removes
 * the vertical padding, since the field brings its own 12 and a minimum height of 52, and both
 * would add up.
 */
export const createSettingsStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    group: { gap: 7 },
    groupLabel: { ...typeScale.caption, color: native.secondaryLabel, paddingStart: 16 },
    footer: { ...typeScale.caption, color: native.secondaryLabel, paddingHorizontal: 16 },
    groupError: { paddingHorizontal: 16 },
    stackedLabel: { paddingStart: 12 },
    card: { borderRadius: 16, overflow: 'hidden', backgroundColor: native.groupedCell },
    separator: {
      height: 2 * StyleSheet.hairlineWidth,
      marginStart: 16,
      backgroundColor: native.separator,
    },
    stackedSeparator: { marginStart: 12 },

    row: {
      minHeight: 52,
      paddingHorizontal: 16,
      paddingVertical: 12,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
    },
    stackedRow: { paddingHorizontal: 12, gap: 8 },
    dimmed: { opacity: 0.45 },
    titleColumn: { flex: 1, gap: 2 },
    /** Truncates a long value before the title breaks within a word. */
    titleBesideValue: { minWidth: 132 },
    title: { fontSize: 17, color: native.label },
    prominentTitle: { fontSize: 20, fontWeight: fontWeight.semibold },
    tintedTitle: { color: tokens.link },
    destructiveTitle: { color: tokens.destructive },
    detail: { ...typeScale.caption, color: native.secondaryLabel },
    below: { width: '100%', marginTop: 6 },
    value: { flexShrink: 1, fontSize: 17, color: native.secondaryLabel },
    inlineValue: { maxWidth: '60%' },
    stackedTrailing: {
      marginTop: 6,
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      gap: 12,
    },

    inputRow: { paddingVertical: 0 },
    /** Removes the browser's focus outline: the row has its own. */
    input: { outlineStyle: 'solid', outlineWidth: 0 },
    field: { flex: 1, minWidth: 0, minHeight: 52, paddingVertical: 12, paddingHorizontal: 0 },
  });
