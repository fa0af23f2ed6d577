/*
 * Runs the side work of an open inbox in a single hook: loading and polling, following the
 * activity, updating the app badge, registering for push messages and offering a passkey. The
 * caller passes the loaders in `home` and the current data in `situation`; the effects compare
 * that data with what they need and call the loaders. Focus and sharing decide which parts are
 * active.
 */
import type { InboxSpace } from '@wemblix/client/inbox';
import { useEffect, useRef } from 'react';

import { onArchivedChatsChanged } from '../chats/archivedChats';
import { forgetAppBadge, syncInboxAppBadge, unreadChatCount } from '../notifications/appBadge';
import { catchUpPushRegistration, registerPushToken } from '../notifications/pushRegistration';
import { subscribeAppState } from '../platform/appForeground';
import { useForegroundPoll } from '../platform/foregroundPoll';
import { onServerReturn } from '../server/reachability';
import { useSecondAttempt } from '../server/serverRead';
import { useServerReturn } from '../server/serverReturn';
import { useSelectedSpaceId } from '../session/selectedSpace';
import { offerPasskeyOnce } from '../signIn/passkeys';
import type { Home } from './homeActions';
import { useActivityMode } from './homePreferences';
import type { InboxState } from './inboxLoad';
import { ACTIVITY_POLL_INTERVAL_MS, INBOX_POLL_INTERVAL_MS } from './inboxPolling';

interface HomeSituation {
  state: InboxState;
  spaces: readonly InboxSpace[];
  /** Whether the screen is focused. */
  isInFront: boolean;
  isSharing: boolean;
}

/** Reloads the activity when another space is selected. */
function useSpaceActivity(home: Home, isFollowed: boolean) {
  const spaceId = useSelectedSpaceId();
  // Starts with the space selected at mount, so mounting alone triggers no load here.
  const followed = useRef(spaceId);
  useEffect(() => {
    // The ref is left alone while the activity isn't followed, so a switch is caught up later. If
    // the space changes from `a` to `b` in the background, the load runs as soon as `isFollowed`
    // turns true; if it is back at `a` by then, nothing is loaded.
    if (!isFollowed || followed.current === spaceId) return;
    followed.current = spaceId;
    void home.loadActivity();
  }, [home, spaceId, isFollowed]);
}

/**
 * Reloads the inbox if the selected space is missing, for example after it was created or opened
 * from a link.
 */
function useListedSpace(home: Home, { state, spaces, isInFront }: HomeSituation) {
  const spaceId = useSelectedSpaceId();
  // While `badgeGeneration` is undefined, the list isn't judged, since an empty `spaces` would
  // make every selected space look missing.
  const isMissing =
    isInFront &&
    state.badgeGeneration !== undefined &&
    spaceId !== null &&
    !spaces.some(({ id }) => id === spaceId);
  // Depends on the boolean, not on `spaces`. If the reloaded list still lacks the space, the value
  // stays true and no further reload starts, which prevents a loop.
  useEffect(() => {
    if (isMissing) void home.inbox.loadBots();
  }, [home, isMissing]);
}

/** Runs polling, badge and other background tasks of an open inbox. */
export function useHomeServices(home: Home, situation: HomeSituation): void {
  const { state, spaces, isInFront, isSharing } = situation;
  const { me, badgeGeneration } = state;
  const userId = me?.userId;
  const isActivityMode = useActivityMode();

  useEffect(() => void home.inbox.showSavedCopy(), [home]);
  const pollBots = () => home.inbox.loadBots({ isAutomatic: true });
  useForegroundPoll(pollBots, INBOX_POLL_INTERVAL_MS, isInFront, !state.loadError);
  useSecondAttempt(() => home.inbox.loadBots(), state.needsSecondAttempt && !state.loading);
  // Also updates the cached inbox, which must not contain deleted chats.
  useEffect(() => onArchivedChatsChanged(() => void home.inbox.loadBots()), [home]);
  // One condition for polling, for the return of the server and for a change of space, so that the
  // three can't disagree.
  const followsActivity = isInFront && isActivityMode && !isSharing;
  useForegroundPoll(home.loadActivity, ACTIVITY_POLL_INTERVAL_MS, followsActivity);
  useServerReturn(() => {
    void pollBots();
    if (followsActivity) void home.loadActivity();
  });
  useSpaceActivity(home, followsActivity);
  useListedSpace(home, situation);

  useEffect(() => {
    // Another device may have changed the badge meanwhile.
    return subscribeAppState((appState) => {
      if (appState === 'active') forgetAppBadge();
    });
  }, []);
  // The effect gets a plain number, so a new `spaces` array with the same unread total causes no
  // update. A new `badgeGeneration` does cause one, even if the total is unchanged.
  const unreadCount = unreadChatCount(spaces);
  useEffect(() => {
    if (badgeGeneration !== undefined) void syncInboxAppBadge(unreadCount, badgeGeneration);
  }, [unreadCount, badgeGeneration]);

  useEffect(() => {
    if (isSharing) return;
    // Fails without permission: notifications are optional.
    registerPushToken().catch(() => {});
    // A registration can be caught up on two occasions: when the server is reachable again and
    // when the app becomes active. Both subscriptions must end in the cleanup, or switching
    // `isSharing` would leave duplicates.
    const stopWaiting = onServerReturn(catchUpPushRegistration);
    const unsubscribe = subscribeAppState((appState) => {
      if (appState === 'active') catchUpPushRegistration();
    });
    return () => {
      stopWaiting();
      unsubscribe();
    };
  }, [isSharing]);

  useEffect(() => {
    if (!isInFront || !userId) return;
    // Each run of the effect has its own flag. The callback reads it when asked, so an offer still
    // pending learns that the screen lost focus or that the user changed.
    let isWanted = true;
    void offerPasskeyOnce(userId, () => isWanted);
    return () => {
      isWanted = false;
    };
  }, [isInFront, userId]);
}
