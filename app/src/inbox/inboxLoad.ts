import { conversationId } from '@wemblix/client/chats';
import {
  type AskedChanges,
  type ChatKind,
  changeListedChat,
  type HomeLists,
  retainInboxValue,
} from '@wemblix/client/inbox';
import {
  errorText,
  isRetryableError,
  type LoadFailureKind,
  loadFailureKind,
} from '@wemblix/client/server';
import { createObservableStore } from '@wemblix/client/state';
import { getActiveUiLocale, reportUiLocale, t, type UiLocale } from '@wemblix/i18n';
import type { Me } from '@wemblix/schema/account';

import { lastReadMark } from '../chats/lastReadMark';
import { loadSavedInbox, saveInbox } from '../chats/savedChats';
import { appBadgeGeneration } from '../notifications/appBadge';
import { rpc } from '../server/procedureCall';
import { isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { selectedSpaceId, selectInitialSpace } from '../session/spaceSelection';
import { ensureOrganizations } from '../spaces/organizations';
import type { OrganizeTarget } from './organizeTarget';
import { NO_ACTIVITY, type SpaceActivity } from './spaceActivity';

/** Whose inbox it is. A saved copy knows no more than the first three. */
export type InboxUser = Pick<Me, 'userId' | 'spaceId' | 'name'> & Partial<Me>;

export interface InboxState extends HomeLists {
  me?: InboxUser;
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
  asked: AskedChanges;
  /** The chat whose sheet is open. */
  organizing?: OrganizeTarget;
  /** When the lists were loaded, in the time of the app's badge. */
  badgeGeneration?: number;
}

export const EMPTY_INBOX: InboxState = {
  bots: [],
  groups: [],
  botSections: [],
  spaces: [],
  loading: false,
  refreshing: false,
  activity: NO_ACTIVITY,
  spaceBusy: false,
  asked: { unread: new Map(), archiving: new Set() },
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

/** The space as selected, from its entry among all spaces: before the server has told of it in full. */
export function selectedLists(
  { me, spaces }: Pick<InboxState, 'me' | 'spaces'>,
  spaceId: string,
): Partial<InboxState> {
  const space = spaces.find(({ id }) => id === spaceId);
  if (!me || !space) return {};
  const { bots, groups, botSections } = space;
  return { me: { ...me, spaceId }, bots, groups, botSections };
}

/** What the device remembers of the inbox; null where that is nothing. */
export async function loadRememberedInbox(): Promise<Partial<InboxState> | null> {
  const saved = await loadSavedInbox();
  return saved && { ...saved, ...selectedLists(saved, saved.me.spaceId) };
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

  /** The server has taken the change: the lists follow without waiting to be loaded. */
  function changeListed(...chat: [ChatKind, id: string, change: { unread: boolean } | null]) {
    const { bots, groups, spaces } = store.getSnapshot();
    const lists = {
      ...changeListedChat({ bots, groups }, ...chat),
      spaces: spaces.map((space) => changeListedChat(space, ...chat)),
    };
    change(retainInboxValue(store.getSnapshot(), lists));
  }
  function followReadMark() {
    const { unread, ...chat } = lastReadMark.getSnapshot();
    changeListed(chat.groupId ? 'group' : 'bot', conversationId(chat), { unread });
  }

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
    const readMark = lastReadMark.getSnapshot();
    const isCurrent = () => load === loads && isSameSession();
    change({ actionError: undefined, loading: true });
    try {
      const [list, me] = await Promise.all([rpc('spaces/list'), rpc('me')]);
      if (!isCurrent()) return undefined;
      const isSelected = await selectInitialSpace(me.spaceId);
      if (!isCurrent()) return undefined;
      if (!isSelected && selectedSpaceId() === null)
        throw new Error(t('Could not save the default space'));

      isServerLoaded = true;
      const { id: spaceId, bots, groups, botSections } = list.current;
      const lists = { bots, groups, botSections, spaces: list.spaces, me };
      change({
        ...retainInboxValue(store.getSnapshot(), lists),
        badgeGeneration,
        loadError: undefined,
      });
      // The answer may be older than what was read meanwhile.
      if (lastReadMark.getSnapshot() !== readMark) followReadMark();
      reportLanguage(me);
      void ensureOrganizations();
      const selectionId = scope.selectionId ?? me.spaceId;
      void saveInbox({ ...scope, selectionId, spaceId, userId: me.userId }, list, me);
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
    subscribe(listener: () => void) {
      const unsubscribe = [store.subscribe(listener), lastReadMark.subscribe(followReadMark)];
      return () => {
        for (const end of unsubscribe) end();
      };
    },
    change,
    changeListed,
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
      const saved = await loadRememberedInbox();
      if (saved && !isServerLoaded) change(saved);
    },
  };
}
