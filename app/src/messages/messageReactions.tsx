/*
 * Shows the reactions to a message with their counts, and a like of the user before the server has
 * confirmed it. The hook sends the like and tells whether to show it early; the component appends
 * it to the counts it is given. As soon as those counts contain the like, the early one gives way.
 */
import type { MessageReaction, ThreadMessage } from '@wemblix/schema/thread';
import { useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { type Theme, useThemedStyles } from '../appearance/theme';
import { useReducedMotion } from '../avatars/reducedMotion';
import { Animated } from '../ui/libraries';
import type { ThreadRowActions } from './messageProps';

const LIKE: MessageReaction = '👍';

export type ReactionCounts = ReadonlyMap<MessageReaction, number>;

/** Optimistic like, shown until the server's reactions contain it. */
export function useLike(
  message: ThreadMessage,
  reactions: ReactionCounts | undefined,
  react: ThreadRowActions['react'],
): { isLiked: boolean; like: () => void } {
  const [isLiked, setLiked] = useState(false);
  // A ref changes at once, so a second tap before the next render is stopped, too.
  const isSending = useRef(false);
  const isCounted = reactions?.has(LIKE) ?? false;
  // Setting state while rendering makes React render again right away; the condition is false by
  // then, so it doesn't loop. Without the reset, the early like would come back if the counts lost
  // theirs later.
  if (isLiked && isCounted) setLiked(false);

  const like = async () => {
    if (isCounted || isLiked || isSending.current) return;
    isSending.current = true;
    setLiked(true);
    const isSent = await react(message, LIKE).finally(() => {
      isSending.current = false;
    });
    // False takes the like back. After true it stays until the counts include it.
    if (!isSent) setLiked(false);
  };
  return { isLiked: isLiked && !isCounted, like: () => void like() };
}

interface MessageReactionsProps {
  reactions: ReactionCounts | undefined;
  /** Whether to show an optimistic like. */
  isLiked: boolean;
}

export function MessageReactions({ reactions, isLiked }: MessageReactionsProps) {
  const styles = useThemedStyles(createStyles);
  const isStill = useReducedMotion();
  // With one emoji counted twice and an early like, this gives two chips: the emoji with "2", and
  // the like without a number. Emojis are the keys, so `isLiked` must be false once `reactions`
  // has the like.
  const counts = [...(reactions ?? []), ...(isLiked ? [[LIKE, 1] as const] : [])];
  if (!counts.length) return null;
  return (
    <View style={styles.line}>
      {counts.map(([emoji, count]) => (
        <Animated.View
          key={emoji}
          style={[styles.chip, isLiked && emoji === LIKE && !isStill && appear]}
        >
          <Text style={styles.count}>{count > 1 ? `${emoji} ${count}` : emoji}</Text>
        </Animated.View>
      ))}
    </View>
  );
}

/**
 * Only the early like grows in, and not with reduced motion.
 */
const appear = {
  animationName: { from: { transform: [{ scale: 0.9 }] }, to: { transform: [{ scale: 1 }] } },
  animationDuration: 150,
} as const;

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    line: { flexDirection: 'row', flexWrap: 'wrap', gap: 4, marginTop: 4 },
    chip: {
      paddingHorizontal: 8,
      paddingVertical: 2,
      borderRadius: 16,
      backgroundColor: tokens.muted,
    },
    count: { fontSize: 13, color: tokens.foreground },
  });
