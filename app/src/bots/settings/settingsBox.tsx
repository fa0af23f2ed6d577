/*
 * Provides the shared building blocks of the bot settings: a heading, a titled box and a row with
 * a switch. They take their appearance from `createBoxStyles`, which is exported so that other
 * groups can draw matching rows inside the box. None of them holds state; values and children come
 * from the caller.
 */
import { fontWeight } from '@wemblix/client/appearance';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../../appearance/theme';
import { SwitchMark } from '../../ui/switch';
import { Touchable } from '../../ui/touchable';

export function BoxHeading({ children }: { children: string }) {
  const styles = useThemedStyles(createBoxStyles);
  return (
    <Text role="heading" style={styles.heading}>
      {children}
    </Text>
  );
}

interface SettingsBoxProps {
  label: string;
  /** Shown at the end of the heading. */
  action?: ReactNode;
  /** Draws lines between the rows. */
  ruled?: boolean;
  children: ReactNode;
}

/**
 * `ruled` only removes the gap and tightens the padding of the box. The lines themselves come from
 * the rows, which add the `ruled` style, usually to all but the first.
 */
export function SettingsBox({ label, action, ruled, children }: SettingsBoxProps) {
  const styles = useThemedStyles(createBoxStyles);
  return (
    <View style={styles.group}>
      <View style={styles.headingRow}>
        <BoxHeading>{label}</BoxHeading>
        {action && <View style={styles.headingAction}>{action}</View>}
      </View>
      <View style={[styles.box, ruled && styles.ruledBox]}>{children}</View>
    </View>
  );
}

interface SwitchRowProps {
  label: string;
  value: boolean;
  onChange: (value: boolean) => void;
}

/**
 * The switch shows the value it is given. A press reports the opposite value, and the mark moves
 * only once the caller passes that value back.
 */
export function SwitchRow({ label, value, onChange }: SwitchRowProps) {
  const styles = useThemedStyles(createBoxStyles);
  return (
    <Touchable
      role="switch"
      aria-checked={value}
      accessibilityLabel={label}
      onPress={() => onChange(!value)}
      style={styles.row}
    >
      <Text style={[styles.text, styles.grow]}>{label}</Text>
      <SwitchMark value={value} />
    </Touchable>
  );
}

/**
 * Several numbers belong together. The margin of -16 on a row cancels the box's padding of 16, and
 * the row's own padding of 16 moves its content back into line. The margins of -22 above and below
 * an action take away 44, so a button 44 high adds nothing to the height of the heading row. In a
 * ruled box the rows' minimum height of 44 provides the spacing, so 4 is enough as padding.
 */
export const createBoxStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    group: { gap: 8 },
    headingRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    /** Buttons are taller than the heading, but must not push the box away from it. */
    headingAction: { marginVertical: -22 },
    heading: { fontSize: 12, fontWeight: fontWeight.medium, color: tokens.mutedForeground },
    box: {
      borderRadius: 12,
      overflow: 'hidden',
      padding: 16,
      gap: 12,
      backgroundColor: native.fill,
    },
    ruledBox: { paddingVertical: 4, gap: 0 },
    disabled: { opacity: 0.45 },
    /** Extends the press feedback to the edges of the box. */
    row: {
      minHeight: 44,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      marginHorizontal: -16,
      paddingHorizontal: 16,
    },
    ruled: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: native.separator },
    grow: { flex: 1 },
    text: { fontSize: 14, color: tokens.foreground },
    strong: { fontWeight: fontWeight.medium },
    muted: { color: tokens.mutedForeground },
    destructive: { color: tokens.destructive },
    note: { fontSize: 12, color: tokens.mutedForeground },
    remark: { fontSize: 13, color: tokens.mutedForeground },
  });
