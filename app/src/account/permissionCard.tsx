/*
 * Draws a card at the bottom of the screen that lists device permissions with their state and
 * offers to enable them. The card holds no permission state: the summary and the busy flag come in
 * as props, and presses go out through callbacks, so the parent has to pass a new summary before
 * any row changes. Two facts derived from the summary steer the rendering: whether a required
 * permission is lacking, which shows the notice, and whether an item can be changed in system
 * settings, which picks the notice text and adds a settings button.
 */
import {
  MOBILE_PERMISSIONS,
  type MobilePermissionItem,
  type MobilePermissionSummary,
} from '@wemblix/client/account';
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { useSaidAloud } from '../platform/announce';
import { openSystemSettings } from '../platform/devicePermissions';
import { NativeActionButton } from '../ui/actionButton';
import { Overlay } from '../ui/overlay';
import { withAlpha } from '../ui/pressFeedback';

interface PermissionCardProps {
  /** Undefined while loading. */
  summary: MobilePermissionSummary | undefined;
  /**
   * While true, the main button is disabled and reads "Checking...". The other buttons stay
   * enabled, so the card can still be closed.
   */
  busy: boolean;
  onEnableAll: () => void;
  /**
   * Reached in three ways: a close request from the overlay, a press on the backdrop and the
   * "Later" button.
   */
  onClose: () => void;
}

/**
 * Shared by the card and its rows. `void` drops the promise, because a press handler has no use
 * for it.
 */
const openSettings = () => void openSystemSettings();

/**
 * The backdrop comes before the card in the tree, so the card lies on top and a press on it does
 * not close the dialog. The backdrop is hidden from assistive technology, which leaves "Later" as
 * the labelled way out.
 */
export function PermissionCard({ summary, busy, onEnableAll, onClose }: PermissionCardProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Keeps the last button clear of the system bar: an inset of 34 gives a padding of 46, while an
  // inset of 0 falls back to the minimum of 20.
  const { bottom } = useSafeAreaInsets();
  // One such item is enough. While the summary is loading, the optional chain gives undefined,
  // which becomes false here, so no settings button appears too early.
  const needsSettings = summary?.items.some((item) => item.needsSettings) ?? false;
  const title = t('Enable device permissions');
  const notice = needsSettings
    ? t(
        'Some permissions were blocked in system settings. Open Settings to turn them on and return to Wemblix.',
      )
    : t('Required notifications or microphone access is not enabled yet.');
  // A summary that is still loading does not count as lacking; otherwise the warning would flash
  // up before the state is known.
  const isLacking = summary !== undefined && !summary.allRequiredGranted;
  // Passes false unless something required is lacking. This is the same condition that shows the
  // notice box below, so the two stay in step.
  useSaidAloud(isLacking && notice);
  return (
    <Overlay onRequestClose={onClose}>
      <View style={styles.overlay}>
        <Pressable aria-hidden tabIndex={-1} style={StyleSheet.absoluteFill} onPress={onClose} />
        <View role="dialog" aria-modal aria-label={title} style={styles.card}>
          <ScrollView
            style={styles.scroll}
            contentContainerStyle={[styles.content, { paddingBottom: Math.max(20, bottom + 12) }]}
          >
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            <Text style={styles.text}>
              {t(
                'Grant permissions from the start so calls, dictation, attachments, and alerts work without interruptions.',
              )}
            </Text>
            {isLacking && (
              <View role="alert" importantForAccessibility="no" style={styles.notice}>
                <Text style={styles.noticeTitle}>{t('Permission check')}</Text>
                <Text style={styles.noticeText}>{notice}</Text>
              </View>
            )}
            {summary?.items.map((item) => (
              <PermissionRow key={item.key} item={item} />
            ))}
            <Text style={styles.note}>
              {t(
                'Screen recording and browser control run on your Mac or Windows desktop app for OS security.',
              )}
            </Text>
            <NativeActionButton
              label={busy ? t('Checking...') : t('Enable all permissions')}
              disabled={busy}
              onPress={onEnableAll}
            />
            {needsSettings && (
              <NativeActionButton
                label={t('Open Settings')}
                prominence="secondary"
                fill
                onPress={openSettings}
              />
            )}
            <NativeActionButton label={t('Later')} prominence="secondary" fill onPress={onClose} />
          </ScrollView>
        </View>
      </View>
    </Overlay>
  );
}

/**
 * Combines two sources: the wording comes from the static permission table, the state from the
 * summary item.
 */
function PermissionRow({ item }: { item: MobilePermissionItem }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Each item key must have an entry in `MOBILE_PERMISSIONS`. For a key without one, `find`
  // returns undefined and the destructuring throws during render.
  const { title, hint } = MOBILE_PERMISSIONS.find(({ key }) => key === item.key)!;
  const isGranted = item.status === 'granted';
  // Granted takes precedence. Of the rest, an item that needs system settings reads "Settings",
  // and one that does not reads "Pending".
  const state = isGranted ? t('Active') : item.needsSettings ? t('Settings') : t('Pending');
  return (
    <View style={styles.row}>
      <View style={styles.rowText}>
        <Text style={styles.rowTitle}>{t(title)}</Text>
        <Text style={styles.note}>{t(hint)}</Text>
      </View>
      <View style={styles.rowState}>
        <Text style={[styles.badge, isGranted ? styles.granted : styles.missing]}>{state}</Text>
        {item.needsSettings && (
          <NativeActionButton
            label={t('Open Settings')}
            prominence="quiet"
            size="compact"
            onPress={openSettings}
          />
        )}
      </View>
    </View>
  );
}

/**
 * Used by both the card and the rows. `flexGrow: 0` lets the card shrink to short content, while
 * `maxHeight` makes longer content scroll. `overflow: 'hidden'` on the card clips that content to
 * the rounded top corners.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    overlay: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'flex-end',
      backgroundColor: tokens.overlay,
    },
    card: {
      width: '100%',
      maxWidth: 560,
      maxHeight: '86%',
      borderTopLeftRadius: 22,
      borderTopRightRadius: 22,
      overflow: 'hidden',
      backgroundColor: tokens.card,
    },
    scroll: { flexGrow: 0 },
    content: { padding: 20, gap: 14 },
    title: { ...typeScale.title, color: tokens.foreground },
    text: { ...typeScale.secondary, color: tokens.mutedForeground },
    note: { ...typeScale.caption, color: tokens.mutedForeground },

    notice: {
      padding: 12,
      gap: 4,
      borderRadius: 12,
      backgroundColor: withAlpha(tokens.warning, 0.14),
    },
    noticeTitle: {
      ...typeScale.caption,
      fontWeight: fontWeight.semibold,
      color: tokens.foreground,
    },
    noticeText: { ...typeScale.caption, color: tokens.foreground },

    row: { flexDirection: 'row', gap: 12, alignItems: 'flex-start' },
    rowText: { flex: 1, gap: 2 },
    rowTitle: { ...typeScale.cardTitle, color: tokens.foreground },
    rowState: { alignItems: 'flex-end', gap: 4 },
    badge: {
      ...typeScale.footnote,
      fontWeight: fontWeight.semibold,
      paddingHorizontal: 8,
      paddingVertical: 3,
      borderRadius: 10,
      overflow: 'hidden',
    },
    granted: { color: tokens.success, backgroundColor: withAlpha(tokens.success, 0.16) },
    missing: { color: tokens.warning, backgroundColor: withAlpha(tokens.warning, 0.16) },
  });
