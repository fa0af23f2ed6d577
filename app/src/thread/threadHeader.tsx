/*
 * Builds the header of a conversation in two stages. chatRouteHeader derives options from the
 * route parameters alone, so its buttons are placeholders without handlers of the conversation.
 * Once the conversation is open, useThreadHeader replaces the title text and the right-hand
 * buttons through navigation.setOptions. The facts for the visible title take another path: they
 * are published under the route key, the same key that chatRouteHeader hands to ChatHeaderTitle.
 */
import { threadEdgeOptions } from '@wemblix/client/messages';
import { router, useNavigation, useRoute } from 'expo-router';
import { useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { setInboxHidden, useSplitView } from '../appearance/splitView';
import { restoreArchivedBot } from '../chats/chatActions';
import { showFailure } from '../ui/failureAlert';
import { HeaderTextButton } from '../ui/headerButtons';
import { NativeSymbol, type SymbolName } from '../ui/symbol';
import { Touchable } from '../ui/touchable';
import {
  ChatHeaderTitle,
  type ChatRouteParams,
  chatTitleRoute,
  publishChatTitle,
} from './chatTitle';
import type { OpenConversation } from './history/openConversation';
import type { ThreadFacts } from './threadFacts';

/**
 * split removes the back button and pads the start of the header; foldActive then suppresses the
 * inbox toggle.
 */
interface SplitView {
  split: boolean;
  foldActive: boolean;
}

const HEADER_INSET = 16;

/** Header options that depend only on the route. */
export function chatRouteHeader(
  { key, params = {} }: { key: string; params?: object },
  { split, foldActive }: SplitView,
) {
  const route: ChatRouteParams = params;
  // Route parameters are strings: '1' marks an archived bot, and restoring writes '0'. A missing
  // value counts as not archived.
  const isArchived = route.readOnly === '1';
  return {
    // Leaves room for "Restore", which is long in some languages.
    headerTitleAlign: isArchived ? 'left' : 'center',
    ...threadEdgeOptions(),
    headerTitle: () => <ChatHeaderTitle routeKey={key} params={route} />,
    headerBackVisible: !split,
    // In browsers, the header has no padding of its own.
    headerLeftContainerStyle: split && { paddingStart: HEADER_INSET },
    headerRightContainerStyle: { paddingEnd: HEADER_INSET },
    headerLeft: split && !foldActive ? () => <InboxToggle /> : undefined,
    // The screen replaces these with buttons that work.
    headerRight: () => (isArchived ? <RestoreButton /> : <ThreadActions groupId={route.groupId} />),
  } as const;
}

/**
 * Keeps no state of its own: it reads inboxHidden from the hook and writes the opposite. The label
 * names what a press will do, so a hidden inbox gives "Show chats".
 */
function InboxToggle() {
  const { t } = useI18n();
  const { inboxHidden } = useSplitView();
  return (
    <HeaderIcon
      label={inboxHidden ? t('Show chats') : t('Hide chats')}
      symbol={inboxHidden ? 'contract-outline' : 'expand-outline'}
      onPress={() => setInboxHidden(!inboxHidden)}
    />
  );
}

interface ThreadActionsProps {
  groupId?: string;
  onCreativeApps?: () => void;
}

/**
 * A group id takes precedence, so onCreativeApps has no effect in a group. With neither, as in the
 * route header of a bot, the row stays empty.
 */
function ThreadActions({ groupId, onCreativeApps }: ThreadActionsProps) {
  const { t } = useI18n();
  const openSettings = () => router.navigate({ pathname: '/group-settings', params: { groupId } });
  return (
    <View style={styles.actions}>
      {groupId ? (
        <HeaderIcon label={t('Group settings')} symbol="settings-outline" onPress={openSettings} />
      ) : (
        onCreativeApps && (
          <HeaderIcon label={t('Creative apps')} symbol="grid-outline" onPress={onCreativeApps} />
        )
      )}
    </View>
  );
}

interface HeaderIconProps {
  label: string;
  symbol: SymbolName;
  onPress: () => void;
}

/**
 * With a symbol 21 wide, the padding of 8 on both sides makes a target of 37, and the margin of -8
 * takes it back to 21 in the layout.
 */
const HeaderIcon = ({ label, symbol, onPress }: HeaderIconProps) => (
  <Touchable role="button" aria-label={label} onPress={onPress} style={styles.icon}>
    <NativeSymbol android={symbol} size={21} />
  </Touchable>
);

/**
 * onPress is optional because the route header draws this button before a handler exists; a press
 * then does nothing.
 */
function RestoreButton({ onPress, disabled }: { onPress?: () => void; disabled?: boolean }) {
  const { t } = useI18n();
  return (
    <HeaderTextButton
      label={t('Restore')}
      onPress={() => onPress?.()}
      disabled={disabled}
      edge="trailing"
      emphasis
    />
  );
}

/** Sets the title and the actions of the header. */
export function useThreadHeader(
  { target, spaceId, readOnly }: OpenConversation,
  facts: ThreadFacts,
  onCreativeApps?: () => void,
): void {
  const { botId, groupId } = target;
  const { titleBot: bot, titleName: name, displayName, members, status } = facts;
  // A group has no botId, so this is false for groups.
  const composing = botId !== undefined && facts.isComposing(botId);
  const { t } = useI18n();
  const navigation = useNavigation();
  const { key } = useRoute();
  const [isRestoring, setRestoring] = useState(false);

  // A layout effect publishes before the screen is painted. What publishChatTitle returns is the
  // cleanup, which runs before the next publication and on unmount. Objects are compared by
  // identity here; useThreadFacts keeps members identical while their content is equal.
  useLayoutEffect(() => {
    const opens = chatTitleRoute({ botId, groupId, name, readOnly });
    return publishChatTitle(key, { bot, status, composing, name, members, opens });
  }, [key, botId, groupId, readOnly, bot, status, composing, name, members]);

  // The parameter changes after the bot has been restored, so a failure leaves the conversation
  // read-only. isRestoring disables the button meanwhile, which prevents a second request.
  const restore = async () => {
    if (!botId) return;
    setRestoring(true);
    await showFailure(async () => {
      await restoreArchivedBot(botId, spaceId);
      navigation.setParams({ readOnly: '0' } as never);
    }, t('Could not restore bot'));
    setRestoring(false);
  };
  const actions = readOnly ? (
    <RestoreButton onPress={restore} disabled={isRestoring} />
  ) : (
    <ThreadActions groupId={groupId} onCreativeApps={onCreativeApps} />
  );
  // actions is a dependency because the header holds on to the function it was given: without it,
  // the button would not become disabled during a restore.
  useLayoutEffect(() => {
    navigation.setOptions({ title: displayName || t('Thread'), headerRight: () => actions });
  }, [navigation, displayName, t, actions]);
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  /** The touch target is larger than the space in the layout. */
  icon: { padding: 8, margin: -8, borderRadius: 20, overflow: 'hidden' },
});
