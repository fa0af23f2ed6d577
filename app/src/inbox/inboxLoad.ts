import { retainInboxValue } from '@wemblix/client/inbox';
import {
  errorText,
  hasServerFailed,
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

/** The user of the inbox. The cached inbox has only the first three fields. */
export type InboxUser = Pick<Me, 'userId' | 'spaceId' | 'name'> & Partial<Me>;

/** State of a home screen. Spaces and chats are in the chat directory, which all screens share. */
export interface InboxState {
  me?: InboxUser;
  /** Cached organizations for the title, until the server responds. */
  savedOrganizations?: OrganizationList;
  /** Error of the user's last action. */
  actionError?: string;
  loadError?: { kind: LoadFailureKind; message: string };
  /** An automatic load could not reach the server. The error is shown if a second attempt fails. */
  needsSecondAttempt: boolean;
  loading: boolean;
  /** The user started the refresh. */
  refreshing: boolean;
  /** Activity in the selected space. */
  activity: SpaceActivity;
  /** A space is being selected or deleted. Loading and opening chats are disabled. */
  spaceBusy: boolean;
  /**
   * The next space after a deletion, if it couldn't be stored as selected. The user has to select it again.
   */
  spaceRecoveryId?: string;
  /** The chat whose options are open. */
  organizing?: OrganizeTarget;
  /** Badge generation at the time when the lists were loaded. */
  badgeGeneration?: number;
}

export const EMPTY_INBOX: InboxState = {
  needsSecondAttempt: false,
  loading: false,
  refreshing: false,
  activity: NO_ACTIVITY,
  spaceBusy: false,
};

/** The user whose language was last reported to the server. */
let localeUserId: string | undefined;

function reportLanguage(me: Me) {
  if (localeUserId === me.userId || me.locale === undefined) return;
  localeUserId = me.userId;
  if (me.locale === getActiveUiLocale()) return;
  const send = (locale: UiLocale) => rpc('preferences/update', { locale });
  reportUiLocale(getActiveUiLocale, send).catch(() => {});
}

export type Inbox = ReturnType<typeof createInbox>;

/** Creates the store of a home screen. Every session and organization has its own. */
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

  /** While the selected space is uncertain, a response may belong to the previous one. */
  const isSpaceUncertain = () => {
    const { spaceBusy, spaceRecoveryId } = store.getSnapshot();
    return spaceBusy || spaceRecoveryId !== undefined;
  };

  /**
   * Reloads the inbox. Resolves to false if a retry would fail too, and to undefined if the
   * response was outdated. An automatic load never replaces a pending one, whose response may be
   * large.
   */
  async function loadBots({ isAutomatic = false } = {}): Promise<boolean | undefined> {
    if (isSpaceUncertain() || !isSameSession()) return undefined;
    if (isAutomatic && store.getSnapshot().loading) return undefined;
    loads += 1;
    const load = loads;
    const scope = captureRequestScope();
    const badgeGeneration = appBadgeGeneration();
    const isCurrent = () => load === loads && isSameSession();
    change({ actionError: undefined, loading: true });
    try {
      // The chat directory stores the spaces of the response.
      const [, me] = await Promise.all([rpc('spaces/list'), rpc('me')]);
      if (!isCurrent()) return undefined;
      const isSelected = await selectInitialSpace(me.spaceId);
      if (!isCurrent()) return undefined;
      if (!isSelected && selectedSpaceId() === null)
        throw new Error(t('Could not save the default space'));

      isServerLoaded = true;
      const { me: known, savedOrganizations } = store.getSnapshot();
      change({
        me: retainInboxValue(known, me),
        badgeGeneration,
        loadError: undefined,
        needsSecondAttempt: false,
      });
      reportLanguage(me);
      void ensureOrganizations();
      void saveInbox(scope, me, knownOrganizations() ?? savedOrganizations);
      return true;
    } catch (error) {
      if (!isCurrent()) return undefined;
      const kind = loadFailureKind(error);
      const { me, loadError } = store.getSnapshot();
      const mayRecover = kind === 'offline' && !hasServerFailed(error);
      if (isAutomatic && mayRecover && me && !loadError) change({ needsSecondAttempt: true });
      else {
        const message = errorText(error, t('Could not load bots'));
        change({ loadError: { kind, message }, needsSecondAttempt: false });
      }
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

    /** Like `loadBots`, with a refresh indicator. */
    async refreshBots(): Promise<void> {
      change({ refreshing: true });
      await loadBots();
      change({ refreshing: false });
    },

    /** Ignores pending responses. */
    dropLoads() {
      loads += 1;
      change({ loading: false });
    },

    /** Shows the cached inbox until the server responds. */
    async showSavedCopy(): Promise<void> {
      const saved = await showSavedInbox();
      if (!saved || isServerLoaded) return;
      change({ me: saved.me, savedOrganizations: saved.organizations });
    },
  };
}
