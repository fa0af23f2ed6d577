/*
 * Shows a page in a chat message as a card with a preview, a title and a short note. The card
 * loads the page through `usePageCardDetail`, and `pageCardState` combines the result with the
 * message block into a status and a title. That status decides about the preview, the note and
 * whether the card can be pressed. The context tells each card whether a later one shows the same
 * page.
 */
import { typeScale } from '@wemblix/client/appearance';
import { pageCardState, pageCardSuperseded } from '@wemblix/client/pages';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { router } from 'expo-router';
import { createContext, useContext } from 'react';
import { Pressable, type PressableProps, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { useOnScreen } from '../avatars/avatarVisibility';
import { PageIcon } from '../markdown/pageIcon';
import { useNearWindow } from '../platform/nearWindow';
import { usePageCardDetail } from './pageCardDetail';
import { PagePreview } from './pagePreview';

/**
 * Default for cards without a provider above them. It is a single shared map, so the context value
 * stays the same between renders.
 */
const NO_CARDS: ReadonlyMap<string, string> = new Map();

/** The latest card of each page in the chat, as returned by `newestPageCards`. */
export const NewestPageCards = createContext(NO_CARDS);

/**
 * The picked props come from the message around the card, so that a long press and accessibility
 * actions on the card still reach it.
 */
interface PageCardProps
  extends Pick<PressableProps, 'onLongPress' | 'accessibilityActions' | 'onAccessibilityAction'> {
  block: BlockOfKind<'page'>;
  /**
   * Tells this card from others of the same page when it is compared with the newest one.
   */
  messageId: string;
}

export function PageCard({ block, messageId, ...actions }: PageCardProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  const isOnScreen = useOnScreen();
  const [view, isNear] = useNearWindow(isOnScreen);
  // Both conditions are needed to load: the card is near the window and its surroundings are on
  // screen. A card that stops loading keeps the page it already has.
  const card = pageCardState(block, usePageCardDetail(block, isNear && isOnScreen));
  const { status, title } = card;
  const isDeleted = status === 'deleted';
  const newest = useContext(NewestPageCards);
  // Only a loaded page can be superseded. With the newest entry `m2:2`, the card of version 1 in
  // message `m1` says "Updated below", and the one in `m2` says "Page".
  const isSuperseded = status === 'ready' && pageCardSuperseded(newest, messageId, block);
  // Deletion comes first. Cards that are loading or have failed also get the plain "Page" note, as
  // the preview shows the failure.
  const note = isDeleted ? t('Deleted') : isSuperseded ? t('Updated below') : t('Page');
  return (
    <Pressable
      {...actions}
      ref={view}
      role="button"
      accessibilityLabel={t('Open {title}', { title })}
      disabled={isDeleted}
      onPress={() => router.navigate({ pathname: '/page', params: { pageId: block.pageId } })}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      {!isDeleted && (
        <PagePreview
          page={card.status === 'ready' ? card.detail : undefined}
          hasFailed={status === 'failed'}
          isNear={isNear}
        />
      )}
      <View style={styles.footer}>
        <PageIcon colors={tokens} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          <Text numberOfLines={1} style={styles.note}>
            {note}
          </Text>
        </View>
      </View>
    </Pressable>
  );
}

/**
 * The card clips its content, as the preview would otherwise cover the rounded corners.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    card: {
      width: '100%',
      borderWidth: 1,
      borderRadius: 24,
      borderColor: tokens.border,
      backgroundColor: tokens.card,
      overflow: 'hidden',
    },
    pressed: { opacity: 0.85 },
    footer: {
      minHeight: 72,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
    },
    texts: { flex: 1, gap: 2 },
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    note: { ...typeScale.caption, color: tokens.mutedForeground },
  });
