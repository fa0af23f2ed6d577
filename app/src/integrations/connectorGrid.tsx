import { typeScale } from '@wemblix/client/appearance';
import { Children, isValidElement, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { RenderBoundary } from '../monitoring/renderBoundary';
import { NativeActionButton } from '../ui/actionButton';
import { SettingsLabel } from '../ui/settingsRows';
import { Touchable } from '../ui/touchable';

export const ICON_SIZE = 32;
/** Narrower cells get a row of their own. */
const MIN_CELL_WIDTH = 240;

interface ConnectorGridProps {
  label?: string;
  /** Button next to the label. */
  more?: { label: string; onPress: () => void };
  children: ReactNode;
}

/** A list of apps or plugins with two columns if there is room. Renders nothing if it is empty. */
export function ConnectorGrid({ label, more, children }: ConnectorGridProps) {
  const styles = useThemedStyles(createStyles);
  const rows = Children.toArray(children).filter((child) => isValidElement(child));
  if (rows.length === 0) return null;
  return (
    <View style={styles.group}>
      {label && (
        <View style={styles.heading}>
          <SettingsLabel>{label}</SettingsLabel>
          {more && <NativeActionButton variant="text" fill={false} {...more} />}
        </View>
      )}
      <View style={styles.card}>
        {rows.map((row) => (
          <RenderBoundary key={row.key} record={row} operation="row.render">
            <View style={styles.cell}>{row}</View>
          </RenderBoundary>
        ))}
      </View>
    </View>
  );
}

interface ConnectorRowProps {
  icon: ReactNode;
  title: string;
  detail?: string;
  /** A state or an icon. Part of the row when it is pressed or read aloud. */
  trailing?: ReactNode;
  /** Buttons after the row. They are siblings of a pressable row, since buttons can't be nested. */
  action?: ReactNode;
  onPress?: () => void;
  /** Unavailable. */
  dimmed?: boolean;
}

export function ConnectorRow({
  icon,
  title,
  detail,
  trailing,
  action,
  onPress,
  dimmed,
}: ConnectorRowProps) {
  const styles = useThemedStyles(createStyles);
  const content = (
    <>
      {icon}
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        {detail ? (
          <Text numberOfLines={1} style={styles.detail}>
            {detail}
          </Text>
        ) : null}
      </View>
      {trailing}
    </>
  );
  return (
    <View style={[styles.row, dimmed && styles.dimmed]}>
      {onPress ? (
        <Touchable role="button" onPress={onPress} style={styles.content}>
          {content}
        </Touchable>
      ) : (
        <View style={styles.content}>{content}</View>
      )}
      {action && <View style={styles.action}>{action}</View>}
    </View>
  );
}

/** State at the end of a row, such as "Added". */
export function RowState({ children }: { children: string }) {
  const styles = useThemedStyles(createStyles);
  return <Text style={styles.state}>{children}</Text>;
}

const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    group: { gap: 7 },
    heading: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingEnd: 16,
    },
    card: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      paddingVertical: 4,
      borderRadius: 16,
      overflow: 'hidden',
      backgroundColor: native.groupedCell,
    },
    cell: { width: '50%', minWidth: MIN_CELL_WIDTH, flexGrow: 1 },
    row: { flexDirection: 'row', alignItems: 'center' },
    content: {
      flex: 1,
      minHeight: 56,
      paddingHorizontal: 16,
      paddingVertical: 8,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
    },
    action: { paddingEnd: 16 },
    dimmed: { opacity: 0.7 },
    texts: { flex: 1, gap: 1 },
    title: { fontSize: 16, color: native.label },
    detail: { ...typeScale.caption, color: native.secondaryLabel },
    state: { ...typeScale.caption, color: native.secondaryLabel },
  });
