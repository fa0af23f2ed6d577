import { retainInboxValue } from '@wemblix/client/inbox';
import {
  errorText,
  isRetryableError,
  type LoadFailureKind,
  loadFailureKind,
} from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { getActiveUiLocale, reportUiLocale, t, type UiLocale } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';
import type { OrganizationList } from '@wemblix/schema/contract';

import { saveInbox, showSavedInbox } from '../chats/savedChats';
import { appBadgeGeneration } from '../notifications/appBadge';
import { rpc } from '../server/procedureCall';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { selectedSpaceId, selectInitialSpace } from '../session/spaceSelection';
import { ensureOrganizations, knownOrganizations } from '../spaces/organizations';
import type { OrganizeTarget } from './organizeTarget';
import { NO_ACTIVITY, type SpaceActivity } from './spaceActivity';

/** Whose inbox it is. A saved copy knows no more than the first three. */
export type InboxUser = Pick<Me, 'userId' | 'spaceId' | 'name'> & Partial<Me>;

/** What a home screen holds beside the spaces and chats, which every screen shares. */
export interface InboxState {
  me?: InboxUser;
  /** As the device remembers them, for the title until the server has told. */
  savedOrganizations?: OrganizationList;
  /** Why the user's last action failed. */
  actionError?: string;
  loadError?: { kind: LoadFailureKind; message: string };
  loading: boolean;
  /** The user has asked for the load. */
  refreshing: boolean;
  /** What bots of the selected space are doing. */
  activity: SpaceActivity;
  /** A space is being chosen or removed: nothing loads, and no chat opens. */
  spaceBusy: boolean;
  /** The device could not note that this space is selected now; the user has to choose it again. */
  spaceRecoveryId?: string;
  /** The chat whose sheet is open. */
  organizing?: OrganizeTarget;
  /** When the lists were loaded, in the time of the app's badge. */
  badgeGeneration?: number;
}

export const EMPTY_INBOX: InboxState = {
  loading: false,
  refreshing: false,
  activity: NO_ACTIVITY,
  spaceBusy: false,
};

/** The user for whom the server was last told the language of the app. */
let localeUserId: string | undefined;

function reportLanguage(me: Me) {
  if (localeUserId === me.userId || me.locale === undefined) return;
  localeUserId = me.userId;
  if (me.locale === getActiveUiLocale()) return;
  const send = (locale: UiLocale) => rpc('preferences/update', { locale });
  reportUiLocale(getActiveUiLocale, send).catch(() => {});
}

export type Inbox = ReturnType<typeof createInbox>;

/** What one home screen shows. A change of session or organization gets a new one. */
export function createInbox() {
  const store = createObservableStore(EMPTY_INBOX);
  const change = (changes: Partial<InboxState>) =>
    store.update((state) => {
      const next = { ...state, ...changes };
      const isSame = (Object.keys(next) as (keyof InboxState)[]).every(
        (key) => next[key] === state[key],
      );
      return isSame ? state : next;
    });
  const session = captureRequestScope();
  const isSameSession = () => isContextCurrent(session);
  let loads = 0;
  let isServerLoaded = false;

  /** While the space is uncertain, an answer might belong to the old one. */
  const isSpaceUncertain = () => {
    const { spaceBusy, spaceRecoveryId } = store.getSnapshot();
    return spaceBusy || spaceRecoveryId !== undefined;
  };

  /**
   * Loads everything anew. False when another try would fail too; undefined when the answer no
   * longer counted.
   */
  async function loadBots(): Promise<boolean | undefined> {
    if (isSpaceUncertain() || !isSameSession()) return undefined;
    loads += 1;
    const load = loads;
    const scope = captureRequestScope();
    const badgeGeneration = appBadgeGeneration();
    const isCurrent = () => load === loads && isSameSession();
    change({ actionError: undefined, loading: true });
    try {
      // The directory takes in the spaces as they arrive.
      const [, me] = await Promise.all([rpc('spaces/list'), rpc('me')]);
      if (!isCurrent()) return undefined;
      const isSelected = await selectInitialSpace(me.spaceId);
      if (!isCurrent()) return undefined;
      if (!isSelected && selectedSpaceId() === null)
        throw new Error(t('Could not save the default space'));

      isServerLoaded = true;
      const { me: known, savedOrganizations } = store.getSnapshot();
      change({ me: retainInboxValue(known, me), badgeGeneration, loadError: undefined });
      reportLanguage(me);
      void ensureOrganizations();
      void saveInbox(scope, me, knownOrganizations() ?? savedOrganizations);
      return true;
    } catch (error) {
      if (!isCurrent()) return undefined;
      const message = errorText(error, t('Could not load bots'));
      change({ loadError: { kind: loadFailureKind(error), message } });
      return isRetryableError(error);
    } finally {
      if (load === loads) change({ loading: false });
    }
  }

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,
    change,
    isSpaceUncertain,
    isSameSession,
    loadBots,

    /** The same, with the sign of a refresh. */
    async refreshBots(): Promise<void> {
      change({ refreshing: true });
      await loadBots();
      change({ refreshing: false });
    },

    /** Answers that are on their way no longer count. */
    dropLoads() {
      loads += 1;
      change({ loading: false });
    },

    /** Shows what the device remembers, until the server has answered. */
    async showSavedCopy(): Promise<void> {
      const saved = await showSavedInbox();
      if (!saved || isServerLoaded) return;
      change({ me: saved.me, savedOrganizations: saved.organizations });
    },
  };
}
