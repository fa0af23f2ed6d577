/*
 * Draws a call as a card in the conversation. A group whose only message is an unanswered call
 * gets a small card with the reason for the call; any other group gets a transcript that starts
 * collapsed and lists the spoken lines once opened. The card is memoized with a value comparison,
 * so a new but equal `group` object doesn't render it again.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  callRequestBlock,
  isUnansweredCall,
  type VoiceChatGroup,
  voiceChatDuration,
  voiceChatSummary,
} from '@wemblix/client/calls';
import { isSameValue } from '@wemblix/client/state';
import { playingTime } from '@wemblix/client/text';
import { speechFromBlocks } from '@wemblix/client/voice';
import type { ThreadMessage } from '@wemblix/schema/thread';
import { memo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { MessageTimestamp } from '../../messages/timeMarks';
import { NativeSymbol } from '../../ui/symbol';
import { Touchable } from '../../ui/touchable';

/** A call: its transcript, or what the bot wanted to say if nobody has answered. */
export const VoiceChatCard = memo(function VoiceChatCard({ group }: { group: VoiceChatGroup }) {
  // An unanswered call counts as such only while it is alone: as soon as a second message follows,
  // `said` isn't empty and the transcript is drawn. An empty group also ends up there, which is
  // why `Transcript` reads its first message with `?.`.
  const [first, ...said] = group.messages;
  return first && isUnansweredCall(first) && !said.length ? (
    <UnansweredCall message={first} />
  ) : (
    <Transcript group={group} />
  );
}, isSameValue);

function UnansweredCall({ message }: { message: ThreadMessage }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // The block may be absent. The title then falls back to "Missed call" and the reason is left
  // out; only the status `declined` changes the title.
  const request = callRequestBlock(message.blocks);
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <NativeSymbol android="call" size={16} color={tokens.mutedForeground} />
        <Text style={styles.title}>
          {t(request?.status === 'declined' ? 'Declined call' : 'Missed call')}
        </Text>
      </View>
      {request?.reason && <Text style={styles.summary}>{request.reason}</Text>}
      <MessageTimestamp createdAt={message.createdAt} color={tokens.mutedForeground} />
    </View>
  );
}

/** Collapsible transcript of a call. */
function Transcript({ group }: { group: VoiceChatGroup }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Kept in the component, so a card that is mounted again starts collapsed.
  const [isOpen, setOpen] = useState(false);
  // Shown only while collapsed. An empty summary leaves out its line, but the time below stays.
  // When open, each line has its own time instead, and the group's marker message is skipped.
  const summary = voiceChatSummary(group);
  return (
    <View style={styles.card}>
      <Touchable
        role="button"
        aria-expanded={isOpen}
        aria-label={isOpen ? t('Hide transcript') : t('Show transcript')}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <NativeSymbol android="call" size={16} color={tokens.mutedForeground} />
        <Text style={styles.title}>{t('Voice chat')}</Text>
        <Text style={styles.duration}>{playingTime(voiceChatDuration(group))}</Text>
        <NativeSymbol
          android={isOpen ? 'chevron-up' : 'chevron-down'}
          size={16}
          color={tokens.mutedForeground}
        />
      </Touchable>
      {isOpen ? (
        group.messages.map(
          (message) =>
            message !== group.marker && <SpokenLine key={message.id} message={message} />,
        )
      ) : (
        <>
          {summary !== '' && (
            <Text numberOfLines={1} style={styles.summary}>
              {summary}
            </Text>
          )}
          <MessageTimestamp
            createdAt={group.messages[0]?.createdAt}
            color={tokens.mutedForeground}
          />
        </>
      )}
    </View>
  );
}

function SpokenLine({ message }: { message: ThreadMessage }) {
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Messages without speech, or with nothing but whitespace, draw nothing. The check has to stay
  // below the hooks, which must run in the same order on each render.
  const said = speechFromBlocks(message.blocks).trim();
  if (!said) return null;
  // Only the role `user` is aligned to the end without a bubble; any other role gets the bubble of
  // the bot.
  const isOwn = message.role === 'user';
  return (
    <View style={isOwn ? styles.ownLine : styles.line}>
      <Text style={isOwn ? styles.own : styles.bot}>{said}</Text>
      <MessageTimestamp createdAt={message.createdAt} color={tokens.mutedForeground} />
    </View>
  );
}

/**
 * Takes the theme, so that `useThemedStyles` can build the sheet for each of the three components
 * here. The header's negative margins offset its touch height: 44 - 2 * 8 = 28 points are taken up
 * in the card.
 */
const createStyles = ({ tokens, native }: Theme) =>
  StyleSheet.create({
    card: {
      alignSelf: 'flex-start',
      maxWidth: '88%',
      paddingHorizontal: 14,
      paddingVertical: 10,
      gap: 6,
      borderRadius: 18,
      backgroundColor: native.fill,
    },
    /** The touch target is taller than the visible header. */
    head: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 8,
      minHeight: 44,
      marginVertical: -8,
    },
    title: { ...typeScale.body, fontWeight: fontWeight.medium, color: tokens.foreground },
    duration: {
      ...typeScale.secondary,
      flexGrow: 1,
      fontVariant: ['tabular-nums'],
      color: tokens.mutedForeground,
    },
    summary: { ...typeScale.secondary, color: tokens.mutedForeground },
    line: { alignSelf: 'flex-start', maxWidth: '90%' },
    ownLine: { alignSelf: 'flex-end', maxWidth: '90%' },
    own: { ...typeScale.secondary, textAlign: 'right', color: tokens.mutedForeground },
    bot: {
      ...typeScale.secondary,
      paddingHorizontal: 10,
      paddingVertical: 6,
      borderRadius: 12,
      overflow: 'hidden',
      color: tokens.foreground,
      backgroundColor: native.fillPressed,
    },
  });
