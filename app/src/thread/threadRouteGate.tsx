/*
 * Holds a conversation back until its space is the selected one. ThreadRoute determines the space,
 * useSpaceOfRoute selects it and reports the progress, and the result decides between SpaceGate
 * and OpenThread. A space listed in the inbox is selected in a layout effect; for another one, a
 * later effect goes through selectSpaceAcrossOrganizations. OpenThread then ties the conversation
 * to the identity of the session.
 */
import {
  conversationKey,
  type ThreadSpaceState,
  threadRouteSpaceOnFocus,
  threadSpaceRequest,
  threadSpaceSwitchResult,
} from '@wemblix/client/chats';
import { findChat } from '@wemblix/client/inbox';
import { router, useIsFocused, useLocalSearchParams } from 'expo-router';
import {
  type ComponentProps,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { getSearchInbox, subscribeSearchInbox } from '../chats/chatDirectory';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { selectedSpaceId, selectSpace, shownSpaceId } from '../session/spaceSelection';
import { selectSpaceAcrossOrganizations } from '../spaces/organizationSwitching';
import { NativeActionButton } from '../ui/actionButton';
import { Leave, returnHome } from '../ui/leaveScreen';
import { useSessionIdentity } from './sessionIdentity';
import { Thread } from './threadScreen';

/** Route of a conversation with a bot or group. */
export function ThreadRoute() {
  const { spaceId: named, ...route } = useLocalSearchParams<Record<string, string>>();
  const { botId, groupId } = route;
  const ownSpaceId = useOwnSpace(route);
  // A space named in the route wins over the one found for the chat.
  const spaceId = named ?? ownSpaceId ?? undefined;
  // Runs before the check for missing ids, because hooks must be called in the same order on every
  // render.
  const access = useSpaceOfRoute(spaceId);
  if (!botId && !groupId) return <Leave />;
  if (access !== 'ready') return <SpaceGate hasFailed={access === 'failed'} />;
  return <OpenThread route={route} spaceId={spaceId ?? null} />;
}

/** Returns the last known space of the chat, or the space that was selected when it was opened. */
function useOwnSpace({ botId, groupId }: { botId?: string; groupId?: string }): string | null {
  const listedIn = useSyncExternalStore(
    subscribeSearchInbox,
    () => findChat(getSearchInbox(), groupId ? 'group' : 'bot', groupId || botId)?.spaceId,
  );
  // Setting state during render makes React render again at once, and the comparison ends that
  // loop. If the chat opens in space A and is later listed in B, this becomes B, and it stays B
  // when the chat is no longer listed.
  const [own, setOwn] = useState(() => listedIn ?? shownSpaceId());
  if (listedIn && listedIn !== own) setOwn(listedIn);
  return own;
}

/** Selects the space of the route whenever the screen gains focus. */
function useSpaceOfRoute(spaceId: string | undefined): 'ready' | 'switching' | 'failed' {
  const focused = useIsFocused();
  const [space, setSpace] = useState<ThreadSpaceState>(() => ({
    focused,
    appliedFocus: focused,
    activeSpaceId: shownSpaceId(),
    liveSpaceId: shownSpaceId(),
    switchFailed: false,
  }));
  // Layout effects run before the useEffect below, so a listed space is already selected when that
  // one compares it with shownSpaceId().
  useLayoutEffect(() => {
    let isStale = false;
    const select = async (listedId: string) => {
      // A rejected promise counts as selected here. What counts as a failure is a result of false,
      // while this effect is still current and another space is shown.
      const isSelected = await selectSpace(listedId).catch(() => true);
      // A newer selection is no failure.
      if (!isSelected && !isStale && shownSpaceId() !== listedId)
        setSpace((current) => ({ ...current, switchFailed: true }));
    };
    // A listed space is selected immediately, without waiting for a response.
    if (focused && spaceId && spaceId !== shownSpaceId() && isSpaceListed(spaceId))
      void select(spaceId);
    // Read after the call of select, so that it includes the space selected there.
    const liveSpaceId = shownSpaceId();
    // Also when the screen has just opened: its space may have been selected above.
    setSpace((current) =>
      threadRouteSpaceOnFocus({ ...current, focused, appliedFocus: false, liveSpaceId }),
    );
    return () => {
      isStale = true;
    };
  }, [focused, spaceId]);

  const request = threadSpaceRequest(spaceId, space.activeSpaceId);
  // Undefined without focus, so a screen that lies under another one does not pull the selection
  // back to its own space. As a string, it also keeps the effect below from running again for an
  // equal request.
  const wantedSpaceId = focused && request.action === 'switch' ? request.spaceId : undefined;
  useEffect(() => {
    // The effect above may have selected it.
    if (!wantedSpaceId || wantedSpaceId === shownSpaceId()) return;
    let isStale = false;
    const enter = async () => {
      // Passed as a function so that the answer can change during the switch: losing focus or
      // wanting another space runs the cleanup, which makes it false.
      const isWanted = () => !isStale;
      // Unlike in the layout effect, a rejection counts as a failed switch.
      const switched = await selectSpaceAcrossOrganizations(wantedSpaceId, isWanted).catch(
        () => false,
      );
      if (isStale) return;
      // The selection is read again after the wait, since it may have changed in the meantime.
      const result = threadSpaceSwitchResult(wantedSpaceId, switched, selectedSpaceId());
      // Success also clears an earlier failure. A failure leaves activeSpaceId as it was.
      setSpace((current) =>
        result === 'ready'
          ? { ...current, activeSpaceId: wantedSpaceId, switchFailed: false }
          : { ...current, switchFailed: true },
      );
    };
    void enter();
    return () => {
      isStale = true;
    };
  }, [wantedSpaceId]);

  const isReady = request.action === 'show' && !space.switchFailed;
  // Checked once the space is ready, because a space that is still being entered may not be listed
  // yet.
  useLeaveDeletedSpace(spaceId, focused && isReady);
  if (isReady) return 'ready';
  return request.action === 'unavailable' || space.switchFailed ? 'failed' : 'switching';
}

/** Returns to the inbox if the space of the conversation is deleted. */
function useLeaveDeletedSpace(spaceId: string | undefined, isShown: boolean) {
  const selected = useSelectedSpaceId();
  // An empty inbox counts as listed: it would otherwise make every space look deleted and send the
  // user away.
  const isListed = useSyncExternalStore(
    subscribeSearchInbox,
    () => !spaceId || isSpaceListed(spaceId) || getSearchInbox().length === 0,
  );
  // A missing entry is not enough. The conversation stays open while its space is still the
  // selected one.
  const isDeleted = isShown && !isListed && selected !== spaceId;
  useEffect(() => {
    if (isDeleted) returnHome();
  }, [isDeleted]);
}

const isSpaceListed = (spaceId: string) => getSearchInbox().some(({ id }) => id === spaceId);

function SpaceGate({ hasFailed }: { hasFailed: boolean }) {
  const { t } = useI18n();
  const { background, foreground } = useMobileTokens();
  return (
    <View style={[styles.page, { backgroundColor: background }]}>
      {hasFailed ? (
        <>
          <Text style={{ fontSize: 16, color: foreground }}>{t('Could not switch spaces')}</Text>
          <NativeActionButton
            label={t('Return to inbox')}
            prominence="plain"
            style={styles.back}
            onPress={() => router.dismissTo('/')}
          />
        </>
      ) : (
        <ActivityIndicator color={foreground} />
      )}
    </View>
  );
}

/** Shows the conversation to the signed-in user, and hides it during a session change. */
function OpenThread({ route, spaceId }: Pick<ComponentProps<typeof Thread>, 'route' | 'spaceId'>) {
  const { foreground } = useMobileTokens();
  const { identity, isKnown, readyGeneration } = useSessionIdentity();
  // Keeps the last known identity while the session changes. The conversation stays mounted but
  // hidden, so if the same user returns, its key is equal and its state survives. Another user,
  // server or conversation gives a new key and a fresh Thread. Until an identity has been known,
  // there is just the spinner.
  const [shown, setShown] = useState(isKnown ? identity : undefined);
  if (isKnown && identity !== shown) setShown(identity);
  return (
    <View style={styles.fill}>
      {!isKnown && <ActivityIndicator color={foreground} style={styles.fill} />}
      {shown && (
        <View style={[styles.fill, !isKnown && styles.hidden]}>
          <Thread
            key={JSON.stringify([shown.apiBase, shown.userId, conversationKey(route)])}
            route={route}
            spaceId={spaceId}
            userId={shown.userId}
            sessionEpoch={readyGeneration}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  hidden: { display: 'none' },
  page: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 12, padding: 24 },
  back: { alignSelf: 'center' },
});
