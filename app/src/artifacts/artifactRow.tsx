/*
 * Draws one file of a list as a pressable row with an icon, a name with badges, an optional
 * description, and a last line with the bot and the age. The row keeps no state: the list passes
 * in the data, the current time and both press handlers. The texts are cut to one line, and the
 * styles decide which of them gives way when space is short.
 */
import { typeScale } from '@wemblix/client/appearance';
import { artifactTypeLabel } from '@wemblix/client/attachments';
import type { InboxBot } from '@wemblix/client/inbox';
import { formatActivityRelativeTime } from '@wemblix/client/text';
import type { ProcedureReply } from '@wemblix/schema/contract';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { BotAvatar } from '../avatars/botAvatar';
import { NativeSymbol } from '../ui/symbol';

/**
 * Derived from the reply of the procedure, so a change to the contract shows up as a type error in
 * the code that uses a row.
 */
export type ListedArtifact = ProcedureReply<'artifacts/listSpace'>['items'][number];

interface ArtifactRowProps {
  artifact: ListedArtifact;
  /** The bot that created the file. Omitted in a list of a single bot. */
  bot?: InboxBot;
  /**
   * Time that the age is counted from. It comes from the list so that the rows agree on one clock
   * and are drawn again when it moves on.
   */
  now: number;
  onPress: () => void;
  /**
   * The accessibility hint announces this as deletion, so a handler that does something else needs
   * another hint.
   */
  onLongPress: () => void;
}

/**
 * The version badge appears only if there is a choice: version 2 of 3 shows "v2", while a file
 * with a single version shows just its type. With a bot, the spoken label names it too, as in
 * "Log.txt, Ada", because a label on the row replaces the texts inside it for screen readers.
 */
export function ArtifactRow({ artifact, bot, now, onPress, onLongPress }: ArtifactRowProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { name, description, mimeType, version, versionCount, createdAt } = artifact;
  return (
    <Pressable
      role="button"
      accessibilityLabel={bot ? `${name}, ${bot.name}` : name}
      accessibilityHint={t('Long press to delete')}
      onPress={onPress}
      onLongPress={onLongPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <View style={styles.icon}>
        <NativeSymbol
          android={mimeType === 'text/html' ? 'code-slash-outline' : 'document-text-outline'}
          size={20}
        />
      </View>
      <View style={styles.lines}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          {versionCount > 1 && <Badge text={`v${version}`} />}
          <Badge text={artifactTypeLabel(mimeType)} />
        </View>
        {description && (
          <Text numberOfLines={1} style={styles.note}>
            {description}
          </Text>
        )}
        <View style={styles.line}>
          {bot && (
            <>
              <BotAvatar color={bot.color} avatarSet={bot.avatarSet} identity={bot.id} size={14} />
              <Text numberOfLines={1} style={[styles.note, styles.botName]}>
                {bot.name}
              </Text>
            </>
          )}
          <Text style={[styles.note, styles.time]}>
            {formatActivityRelativeTime(createdAt, { now, t })}
          </Text>
        </View>
      </View>
    </Pressable>
  );
}

/**
 * Shared by the version and the type, so both keep the same look next to the name.
 */
function Badge({ text }: { text: string }) {
  const styles = useThemedStyles(createStyles);
  return (
    <Text numberOfLines={1} style={styles.badge}>
      {text}
    </Text>
  );
}

/**
 * In the first line the name may shrink while badges keep their width, so a long name is cut
 * before a badge is. The last line works alike: the bot name shrinks and the time doesn't. The
 * column of lines needs flex: 1 to be limited to the width beside the icon.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 10,
    },
    pressed: { opacity: 0.6 },
    icon: {
      width: 40,
      height: 40,
      borderRadius: 10,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: native.fill,
    },
    lines: { flex: 1, gap: 2 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { ...typeScale.cardTitle, flexShrink: 1, color: native.label },
    badge: {
      ...typeScale.footnote,
      flexShrink: 0,
      paddingHorizontal: 6,
      paddingVertical: 1,
      borderRadius: 6,
      overflow: 'hidden',
      color: native.secondaryLabel,
      backgroundColor: native.fill,
    },
    note: { ...typeScale.caption, color: native.secondaryLabel },
    botName: { flexShrink: 1 },
    /** Stays on one line beside a long name. */
    time: { flexShrink: 0 },
  });
