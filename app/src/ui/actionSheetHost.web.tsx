/*
 * Draws the open message action sheet in browsers as a list inside `NativeSheet`. The sheet is
 * kept by `./actionSheet`, not here: the component subscribes to it, renders what it returns, and
 * hands a close or a choice back together with the sheet that was drawn.
 */
import { typeScale } from '@wemblix/client/appearance';
import { useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import {
  dismissMessageActionSheet,
  getMessageActionSheet,
  mountMessageActionSheetHost,
  selectMessageActionSheet,
  subscribeMessageActionSheet,
} from './actionSheet';
import { NativeSheet } from './sheet';
import { Touchable } from './touchable';

/** Renders the action sheets of the whole app. */
export function MessageActionSheetHost() {
  // Passed as the effect itself, so a function it returns runs as the cleanup on unmount.
  useEffect(mountMessageActionSheetHost, []);
  // The getter has to return the same object until the sheet changes: React compares snapshots by
  // identity, and a fresh object per call would render without end.
  const sheet = useSyncExternalStore(subscribeMessageActionSheet, getMessageActionSheet);
  const styles = useThemedStyles(createStyles);
  // Stays below the hooks, since React needs the same hooks in each render, with or without a
  // sheet.
  if (!sheet) return null;
  // `selected` is an index into `actions`, and 0 is a valid one. That is why the roles depend on a
  // comparison with `undefined`, not on truthiness: 0 gives radio buttons with the first one
  // checked.
  const { actions, title, selected } = sheet;
  return (
    <NativeSheet label={title ?? ''} onClose={() => dismissMessageActionSheet(sheet)}>
      <View role={selected === undefined ? 'menu' : 'radiogroup'} style={styles.list}>
        {title && (
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
        )}
        {actions.map(({ text }, index) => (
          <Touchable
            // biome-ignore lint/suspicious/noArrayIndexKey: two actions may have the same text.
            key={index}
            role={selected === undefined ? 'menuitem' : 'radio'}
            aria-checked={selected === undefined ? undefined : index === selected}
            onPress={() => void selectMessageActionSheet(sheet, index, async () => {})}
            style={styles.action}
          >
            <Text style={styles.text}>{text}</Text>
            {index === selected && <Text style={styles.check}>✓</Text>}
          </Touchable>
        ))}
      </View>
    </NativeSheet>
  );
}

/**
 * The text takes the width that is left, which keeps the check mark at the end of the row.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    list: { paddingBottom: 24 },
    title: {
      ...typeScale.secondary,
      fontWeight: '500',
      color: tokens.foreground,
      paddingHorizontal: 16,
      paddingTop: 8,
      paddingBottom: 20,
    },
    action: {
      minHeight: 56,
      paddingHorizontal: 16,
      paddingVertical: 8,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 16,
    },
    text: { fontSize: 16, color: tokens.foreground, flex: 1 },
    check: { fontSize: 16, color: tokens.primary },
  });
