import { canDeleteInboxSpace, deleteSpaceTitle, type InboxSpace } from '@wemblix/client/inbox';
import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { notifyArchivedChatsChanged } from '../chats/archivedChats';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { listSpaces } from '../server/spaceCall';
import { adoptDeletedSpaceFallback, selectedSpaceId, selectSpace } from '../session/spaceSelection';
import { mayLeaveScreens } from '../ui/unsavedWork';
import type { Inbox } from './inboxLoad';
import { NO_ACTIVITY } from './spaceActivity';

type Refresh = () => Promise<unknown>;

/** False when the space could not be selected. */
async function selectInboxSpace(spaceId: string, refresh: Refresh): Promise<boolean> {
  const isSelected = await selectSpace(spaceId).catch(() => false);
  if (isSelected) await refresh();
  return isSelected;
}

/** Tries once more to have the device remember the space that took the place of a deleted one. */
async function retryInboxSpaceFallback(spaceId: string, refresh: Refresh): Promise<boolean> {
  const isStored = await adoptDeletedSpaceFallback(spaceId);
  if (isStored) await refresh();
  return isStored;
}

/** Gives the space that the server goes on with. When its answer is lost, the list tells. */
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
 * Removes a space for everyone. Where it was the selected one, the space that the server names takes
 * its place; that one is given back when the device could not note it.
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

/** What the inbox does with whole spaces, one at a time. */
export function createSpaceOperations(inbox: Inbox, loadActivity: () => Promise<unknown>) {
  const { change, getSnapshot } = inbox;
  let latest: unknown;

  /** Nothing else happens until the returned function is called. */
  const begin = () => {
    const operation = {};
    latest = operation;
    inbox.dropLoads();
    change({ spaceBusy: true, activity: NO_ACTIVITY });
    // The reload at the end of one operation leaves room for the next, which this one must not end.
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
    // The screen beside the inbox belongs to it.
    if (space.id === selectedSpaceId() && !(await mayLeaveScreens())) return;
    const isConfirmed = await confirmInAlert({
      title: deleteSpaceTitle(space),
      message: t('This removes the space for everyone.'),
      confirm: t('Delete'),
      destructive: true,
    });
    // Much can have changed while the question stood there.
    if (!isConfirmed || !canDelete(space)) return;
    const end = begin();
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
      end();
    }
  }

  return { chooseInboxSpace, confirmDeleteSpace };
}
