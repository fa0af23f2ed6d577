/*
 * Draws the list of chats and connects it to one `Home` object, which holds the inbox state and
 * the actions. The state is read as a store snapshot, `useInboxView` turns it into list items, and
 * rows call the actions, whose changes return through the store. With `onShareSelect`, the same
 * component is a picker without header, activity, unread pills and archive. A load error replaces
 * the rows if there are no chats, and is shown above them otherwise.
 */
import { inboxHasNoChats, inboxItemKey, inboxNeedsCreateHint } from '@wemblix/client/inbox';
import { accountDisplay } from '@wemblix/client/server';
import { router } from 'expo-router';
import { useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableGutters } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useThemedStyles } from '../appearance/theme';
import { AvatarViewportScope, createRowVisibility } from '../avatars/avatarVisibility';
import { useArchivedCount } from '../chats/archivedLists';
import { useSearchInbox } from '../chats/chatDirectory';
import { signOut } from '../server/signInRequests';
import { replaceWithSignIn } from '../signIn/signInRoutes';
import { useOrganizations } from '../spaces/organizations';
import { NativeActionButton } from '../ui/actionButton';
import { AlertText } from '../ui/alertText';
import { PullToRefresh } from '../ui/pullToRefresh';
import { useSettled } from '../ui/settled';
import { ActivitySection } from './activitySection';
import { endFirstInbox } from './firstInbox';
import { createHome, type Home, type HomeNavigation } from './homeActions';
import { HomeErrorState } from './homeErrorState';
import { useActivityMode, useCollapsedSections } from './homePreferences';
import { useHomeServices } from './homeServices';
import { createHomeStyles } from './homeStyles';
import { type CreateAction, InboxHeader } from './inboxHeader';
import { InboxListFooter, InboxListItem } from './inboxList';
import type { InboxState } from './inboxLoad';
import { useInboxDay } from './inboxPolling';
import { useInboxSignals, useInboxView } from './inboxView';
import { NewsAbove } from './newsAbove';
import { useOrganizationArrival } from './organizationArrival';
import { BotOrganizeModal } from './organizeSheet';
import { listedTarget, type OrganizeTarget } from './organizeTarget';
import { NO_ACTIVITY } from './spaceActivity';
import { OrganizationTitleMenu } from './titleMenu';
import { UnreadJumpList } from './unreadJumpPills';

/**
 * The inherited callbacks are handed to `createHome` only at mount, so later versions of them have
 * no effect on its actions. The props declared here are read on each render and may change.
 */
export interface HomeInboxProps extends HomeNavigation {
  /** Whether the screen is focused. */
  isInFront: boolean;
  /** Width next to another screen; undefined if the inbox fills the window. */
  paneWidth?: number;
  /** Called before selecting another space. Resolves to false if the user wants to stay in this one. */
  onSelectSpace?: (spaceId: string) => Promise<boolean>;
}

/** Number of initially rendered rows. `onEndReached` isn't called for shorter lists. */
const FIRST_ROWS = 12;

/** The inbox of a signed-in user. */
export function HomeInbox(props: HomeInboxProps) {
  // `onShareSelect` is used twice: its presence switches the layout to sharing here, while the
  // function itself is called by `home.openChat`. It must therefore be set from the first render
  // on.
  const { isInFront, paneWidth, onSelectSpace, onShareSelect } = props;
  const isSharing = onShareSelect !== undefined;
  const styles = useThemedStyles(createHomeStyles);
  const insets = useSafeAreaInsets();
  const column = useInboxColumn(paneWidth);

  // The state initializer keeps one `Home` for the lifetime of the component. Calling `createHome`
  // on each render would lose the loaded inbox and give all rows new handlers.
  const [home] = useState(() => createHome(props));
  const state = useSyncExternalStore(home.inbox.subscribe, home.inbox.getSnapshot);
  const { me, loadError, refreshing, spaceBusy, spaceRecoveryId, organizing } = state;
  const { collapsed, toggleCollapsed } = useCollapsedSections(me?.userId);
  const { spaces, items, selectedSpaceId } = useInboxView(me, { collapsed, isSharing });
  const signals = useInboxSignals(items);
  const day = useInboxDay(isInFront);
  // Also created once: the avatars get its `viewport` and the list its `listProps`, and both have
  // to belong to the same object.
  const [visibleRows] = useState(createRowVisibility);
  // Archived chats need two requests per space: load them only when the end of the list is near.
  const isLoaded = state.badgeGeneration !== undefined;
  // Set by `onEndReached`, but only to true if there are rows, so reaching the end of an empty or
  // failed list doesn't load the archive.
  const [hasScrolledToEnd, setScrolledToEnd] = useState(false);
  // With 12 items, the end counts as near at once. With 13, the archive waits until the list
  // reports its end.
  const isEndNear = hasScrolledToEnd || items.length <= FIRST_ROWS;
  const archivedCount = useArchivedCount(isLoaded && isEndNear && isInFront && !isSharing);
  useHomeServices(home, { state, spaces, isInFront, isSharing });

  const isDrawn = me !== undefined || loadError !== undefined;
  // An error counts as drawn, too: the cached inbox would otherwise stay on top of it. Passing
  // `home.openChat` lets a chat that was tapped on the cached inbox open now. Further calls do
  // nothing, since `endFirstInbox` returns early once the cached inbox is gone.
  useLayoutEffect(() => {
    if (isDrawn) endFirstInbox(home.openChat);
  }, [isDrawn, home]);

  const isArrival = useOrganizationArrival(isSharing);
  const selectedSpace = spaces.find(({ id }) => id === selectedSpaceId);
  const isActivityMode = useActivityMode() && !isSharing;
  const isSettled = useFirstActivity(isActivityMode, state);
  const hasNoChats = inboxHasNoChats(items);
  // Chats that are still available, for example cached ones, stay usable after a failed load, so
  // the error alone doesn't clear the list.
  const isErrorOnly = loadError !== undefined && hasNoChats;
  // While only an error is shown, it is unknown whether the user has bots, so there is no hint to
  // create the first one.
  const asksForBot = !isSharing && !isErrorOnly && inboxNeedsCreateHint(items);
  // Emptied even if `items` still has entries that aren't chats: the list renders
  // `ListEmptyComponent`, which holds the error, only without data.
  const rows = isErrorOnly ? [] : items;
  // Puts the screen's veto in front of `home.chooseInboxSpace`. While another space change is
  // running, the user isn't even asked. A refusal leaves everything as it was, without an error.
  const chooseInboxSpace = async (spaceId: string) => {
    if (spaceBusy || (onSelectSpace && !(await onSelectSpace(spaceId)))) return;
    void home.chooseInboxSpace(spaceId);
  };

  return (
    <View style={styles.page}>
      {!isSharing && <HomeHeader home={home} state={state} column={column} />}
      <View style={[styles.page, !isSettled && styles.unsettled]}>
        <AvatarViewportScope viewport={visibleRows.viewport}>
          <UnreadJumpList
            data={rows}
            keyExtractor={inboxItemKey}
            signals={signals}
            bottomInset={insets.bottom}
            beginAt={isArrival ? `heading-${selectedSpaceId}` : undefined}
            showsPills={!isSharing && !refreshing && !hasNoChats}
            renderItem={({ item }) => (
              <InboxListItem
                item={item}
                day={day}
                selectedSpaceId={selectedSpaceId}
                sharing={isSharing}
                spaceBusy={spaceBusy}
                spaceUncertain={spaceBusy || spaceRecoveryId !== undefined}
                openChat={home.openChat}
                organizeChat={home.organizeChat}
                runRowAction={home.runRowAction}
                deleteSection={home.deleteSection}
                confirmDeleteSpace={home.confirmDeleteSpace}
                chooseInboxSpace={chooseInboxSpace}
                toggleCollapsed={toggleCollapsed}
              />
            )}
            ListHeaderComponent={
              <>
                <InboxErrors
                  state={state}
                  isErrorOnly={isErrorOnly}
                  chooseInboxSpace={chooseInboxSpace}
                />
                {isActivityMode && selectedSpace && (
                  <NewsAbove
                    news={state.activity === NO_ACTIVITY ? undefined : state.activity}
                    userDoing={[...collapsed].join()}
                    isInFront={isInFront}
                  >
                    <ActivitySection
                      activity={state.activity}
                      space={selectedSpace}
                      toggledSections={collapsed}
                      onToggleSection={toggleCollapsed}
                      openChat={home.openRoute}
                    />
                  </NewsAbove>
                )}
              </>
            }
            ListEmptyComponent={isErrorOnly ? <InboxFailure home={home} state={state} /> : null}
            ListFooterComponent={
              <InboxListFooter
                createFirstBot={asksForBot ? home.createBot : undefined}
                archivedCount={isSharing ? 0 : archivedCount}
              />
            }
            refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={home.refresh} />}
            contentContainerStyle={[
              // Only without rows: the list calls `onEndReached` once per content height.
              isErrorOnly && styles.filled,
              { paddingLeft: column.left, paddingRight: column.right },
              { paddingBottom: 32 + insets.bottom },
            ]}
            keyboardDismissMode="interactive"
            keyboardShouldPersistTaps="handled"
            onEndReached={() => setScrolledToEnd(rows.length > 0)}
            onEndReachedThreshold={1}
            initialNumToRender={FIRST_ROWS}
            maxToRenderPerBatch={5}
            windowSize={9}
            {...visibleRows.listProps}
          />
        </AvatarViewportScope>
      </View>
      {organizing && <OrganizeSheet home={home} target={organizing} />}
    </View>
  );
}

/** Maximum delay of the first chats until the activity above them has loaded. */
const ACTIVITY_MS = 800;

/** False while the activity above the chats is loading at startup: it would move them down. */
function useFirstActivity(isActivityMode: boolean, { me, activity }: InboxState): boolean {
  // `NO_ACTIVITY` is compared by identity, so any other object counts as loaded, even one without
  // entries. Outside activity mode, the condition holds from the first render and the chats aren't
  // held back. `isRunning` turns true once the user is known.
  return useSettled(!isActivityMode || activity !== NO_ACTIVITY, {
    patienceMs: ACTIVITY_MS,
    isRunning: me !== undefined,
  });
}

/** Limits the inbox to a readable width. */
function useInboxColumn(paneWidth: number | undefined) {
  const { width } = useWindowDimensions();
  const { left, right } = useSafeAreaInsets();
  // The right inset of the window belongs to the screen next to the pane, so it counts as 0 here.
  // In a window of 1280 with a pane of 360, the gutters are computed from 360.
  return paneWidth === undefined
    ? readableGutters(width, { left, right })
    : readableGutters(paneWidth, { left, right: 0 });
}

/**
 * The parts receive the snapshot from `HomeInbox` instead of subscribing themselves, so they show
 * the same state as the list in the same render.
 */
interface HomePartProps {
  home: Home;
  state: InboxState;
}

function HomeHeader({
  home,
  state,
  column,
}: HomePartProps & { column: ReturnType<typeof useInboxColumn> }) {
  const { t } = useI18n();
  // The saved organizations are used until the query has data. Since a default only replaces
  // `undefined`, a loaded list that is empty stays empty.
  const { data: organizations = state.savedOrganizations } = useOrganizations();
  // `createBot` checks for an uncertain space itself. The forms for groups and spaces are plain
  // routes, so the check has to be made here before navigating.
  const runCreateAction = (action: CreateAction) => {
    if (action === 'bot') void home.createBot();
    else if (!home.inbox.isSpaceUncertain())
      router.navigate(action === 'group' ? '/new-group' : '/new-space');
  };
  const { me, loadError } = state;
  // Stays undefined until the user is known. The header then gets an empty string while loading
  // and '?' after a load error, so a failure doesn't look like endless loading.
  const account = me && accountDisplay(me, t('You'));
  return (
    <InboxHeader
      initials={account?.initial ?? (me || loadError ? '?' : '')}
      columnInsets={column}
      runCreateAction={runCreateAction}
    >
      <OrganizationTitleMenu list={organizations} />
    </InboxHeader>
  );
}

/** Errors shown above the available chats. */
function InboxErrors(props: {
  state: InboxState;
  isErrorOnly: boolean;
  chooseInboxSpace: (spaceId: string) => void;
}) {
  const { state, isErrorOnly, chooseInboxSpace } = props;
  // `spaceRecoveryId` is the space that the button below selects again. It uses the same
  // `chooseInboxSpace` as the rows, so the screen can refuse a retry as well.
  const { actionError, loadError, spaceBusy, spaceRecoveryId } = state;
  const { t } = useI18n();
  const styles = useThemedStyles(createHomeStyles);
  // The error of an action comes first. If the load error already fills the list, it isn't
  // repeated here, but an action error still is shown.
  const error = actionError ?? (isErrorOnly ? undefined : loadError?.message);
  return (
    <>
      {error && (
        <AlertText aria-live="polite" style={styles.error}>
          {error}
        </AlertText>
      )}
      {spaceRecoveryId && (
        <NativeActionButton
          label={t('Try again.')}
          variant="text"
          disabled={spaceBusy}
          onPress={() => chooseInboxSpace(spaceRecoveryId)}
          style={styles.recoveryAction}
        />
      )}
    </>
  );
}

/** Replaces the list if no chats could be loaded. */
function InboxFailure({ home, state }: HomePartProps) {
  // During a pull, the list shows its own spinner, so the error keeps its button instead of adding
  // a second spinner.
  const { loadError, loading, refreshing } = state;
  const signInAgain = async () => {
    // A failed sign-out counts as done: the user has to sign in again anyway, and an error must
    // not keep the form closed. If `signOut` resolves to false, this handler doesn't navigate.
    if (await signOut().catch(() => true)) replaceWithSignIn();
  };
  return (
    loadError && (
      <HomeErrorState
        {...loadError}
        loading={loading && !refreshing}
        onRetry={() => void home.inbox.loadBots()}
        onSignIn={signInAgain}
      />
    )
  );
}

/**
 * Looks up the chat on each render, so the sheet follows changes that arrive while it is open. If
 * the chat is no longer listed, the version it was opened with is shown. `closeSheet` gets the
 * original `target`, not the current chat, to tell this sheet from one opened later.
 */
function OrganizeSheet({ home, target }: { home: Home; target: OrganizeTarget }) {
  // The current version of the chat.
  const { chat, sections } = listedTarget(target.chat, useSearchInbox()) ?? target;
  // Renaming and deleting pass only a section id, so the space has to be given separately.
  // Updating the chat or creating a section passes the chat itself.
  const { spaceId } = target;
  return (
    <BotOrganizeModal
      chat={chat}
      sections={sections}
      onClose={() => home.closeSheet(target)}
      onUpdate={(patch) => home.updateChat(chat, patch)}
      onCreateSection={(name) => home.createSection(chat, name)}
      onRenameSection={(sectionId, name) => home.renameSection(sectionId, name, spaceId)}
      onDeleteSection={(sectionId) => home.removeSection(sectionId, spaceId)}
    />
  );
}
