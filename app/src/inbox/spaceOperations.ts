import { canDeleteInboxSpace, deleteSpaceTitle, type InboxSpace } from '@wemblix/client/inbox';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { notifyArchivedChatsChanged } from '../chats/archivedChats';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { listSpaces } from '../server/spaceCall';
import { adoptDeletedSpaceFallback, selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { discardUnsavedWork, mayLeaveScreens } from '../ui/unsavedWork';
import type { Inbox } from './inboxLoad';
import { NO_ACTIVITY } from './spaceActivity';

type Refresh = () => Promise<unknown>;

/** Resolves to false if the space could not be selected. */
async function selectInboxSpace(spaceId: string, refresh: Refresh): Promise<boolean> {
  const isSelected = await selectSpace(spaceId).catch(() => false);
  if (isSelected) await refresh();
  return isSelected;
}

/** Retries storing the space that replaces a deleted one. */
async function retryInboxSpaceFallback(spaceId: string, refresh: Refresh): Promise<boolean> {
  const isStored = await adoptDeletedSpaceFallback(spaceId);
  if (isStored) await refresh();
  return isStored;
}

/**
 * Resolves to the space that the server selected instead. If the response is lost, checks the list
 * of spaces.
 */
async function removeSpace(spaceId: string): Promise<string> {
  try {
    const { activeSpaceId } = await rpc('spaces/remove', { spaceId });
    return activeSpaceId;
  } catch (error) {
    const spaces = await listSpaces().catch(() => undefined);
    if (!spaces || spaces.some(({ id }) => id === spaceId)) throw error;
    return spaces[0].id;
  }
}

/**
 * Deletes a space for all members. If it was selected, selects the next one, and returns that if it
 * could not be stored.
 */
async function removeInboxSpace(spaceId: string, refresh: Refresh): Promise<string | undefined> {
  const activeSpaceId = await removeSpace(spaceId);
  notifyArchivedChatsChanged();
  const isSafe =
    selectedSpaceId() !== spaceId ||
    (await selectSpace(activeSpaceId).catch(() => false)) ||
    (await adoptDeletedSpaceFallback(activeSpaceId));
  await refresh();
  return isSafe ? undefined : activeSpaceId;
}

/** Operations on whole spaces, one at a time. */
export function createSpaceOperations(inbox: Inbox, loadActivity: () => Promise<unknown>) {
  const { change, getSnapshot } = inbox;
  let latest: unknown;

  /** Blocks the inbox until the returned function is called. */
  const begin = () => {
    const operation = {};
    latest = operation;
    inbox.dropLoads();
    change({ spaceBusy: true, activity: NO_ACTIVITY });
    // A new operation may begin during the final reload: don't end that one.
    return () => {
      if (latest === operation) change({ spaceBusy: false });
    };
  };
  const reload = async () => {
    await inbox.refreshBots();
    await loadActivity();
  };

  async function chooseInboxSpace(spaceId: string): Promise<void> {
    const { spaceBusy, spaceRecoveryId } = getSnapshot();
    if (spaceBusy) return;
    const end = begin();
    const choose = spaceId === spaceRecoveryId ? retryInboxSpaceFallback : selectInboxSpace;
    try {
      const isChosen = await choose(spaceId, () => {
        change({ spaceRecoveryId: undefined });
        end();
        return reload();
      });
      if (!isChosen) throw new Error(t('Could not switch spaces'));
    } catch (error) {
      const actionError = errorText(error, t('Could not switch spaces'));
      change({ actionError });
      void showAlert(actionError, t('Try again.'));
    } finally {
      end();
    }
  }

  const canDelete = (space: InboxSpace) =>
    canDeleteInboxSpace(space) && !inbox.isSpaceUncertain() && inbox.isSameSession();

  async function confirmDeleteSpace(space: InboxSpace): Promise<void> {
    if (!canDelete(space)) return;
    // The screen next to the inbox belongs to the space.
    const isSelected = space.id === selectedSpaceId();
    if (isSelected && !(await mayLeaveScreens())) return;
    const isConfirmed = await confirmInAlert({
      title: deleteSpaceTitle(space),
      message: t('This removes the space for everyone.'),
      confirm: t('Delete'),
      destructive: true,
    });
    // The state may have changed while the alert was open.
    if (!isConfirmed || !canDelete(space)) return;
    const end = begin();
    const endDiscard = isSelected ? discardUnsavedWork() : undefined;
    try {
      const spaceRecoveryId = await removeInboxSpace(space.id, () => {
        end();
        return reload();
      });
      if (spaceRecoveryId) change({ spaceRecoveryId, actionError: t('Could not switch spaces') });
    } catch (error) {
      if (inbox.isSameSession())
        void showAlert(t('Could not delete space'), errorText(error, t('Try again.')));
    } finally {
      endDiscard?.();
      end();
    }
  }

  return { chooseInboxSpace, confirmDeleteSpace };
}
