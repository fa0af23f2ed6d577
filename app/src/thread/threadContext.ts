import { createObservableStore, createRefreshCoalescer, isSameValue } from '@wemblix/client/state';
import type { Me } from '@wemblix/schema/account';
import type { Bot, Group } from '@wemblix/schema/bots';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import { useEffect, useState, useSyncExternalStore } from 'react';

import { cancelFocusPrompt, focusPromptThreadActive } from '../chats/focusPrompt';
import { saveLastBotId } from '../chats/lastBot';
import { loadSavedInbox } from '../chats/savedChats';
import {
  dismissThreadNotifications,
  setOpenNotificationThread,
} from '../notifications/liveNotifications';
import { rpc } from '../server/procedureCall';
import { isServerReachable, subscribeServerReachable } from '../server/reachability';
import { captureRequestScope } from '../session/requestScope';
import { selectedSpaceId } from '../session/spaceSelection';
import type { ThreadTarget } from './threadHistory';

/** The copy on the device keeps less of a bot than the server tells. */
export type RosterBot = Pick<Bot, 'id' | 'name' | 'color'> & Partial<Bot>;

interface Roster {
  /** What can be mentioned: all bots and groups of the space. */
  bots: readonly RosterBot[];
  groups: readonly Group[];
}

export type ThreadBots = ReturnType<typeof createThreadBots>;

/** A bot that has not changed stays the same record, so that nothing of it is drawn again. */
export function retainUnchangedBotRoster(
  held: readonly RosterBot[],
  fetched: readonly RosterBot[],
) {
  const known = new Map(held.map((bot) => [bot.id, bot]));
  const roster = fetched.map((bot) => {
    const before = known.get(bot.id);
    return before && isSameValue(before, bot) ? before : bot;
  });
  const isSame = roster.length === held.length && roster.every((bot, at) => bot === held[at]);
  return isSame ? held : roster;
}

function createThreadBots() {
  const roster = createObservableStore<Roster>({ bots: [], groups: [] });
  let isLoaded = false;
  const setBots = (fetched: readonly RosterBot[]) =>
    roster.update(({ bots, groups }) => ({
      bots: retainUnchangedBotRoster(bots, fetched),
      groups,
    }));

  // Bots of a busy conversation change all the time: one request at a time is enough.
  const { invalidate } = createRefreshCoalescer(async () => {
    const asked = captureRequestScope();
    try {
      const bots = await rpc('bots/list');
      if (!asked.isCurrent()) return;
      isLoaded = true;
      setBots(bots);
    } catch {
      const saved = isLoaded ? null : await loadSavedInbox();
      if (saved && !isLoaded && asked.isCurrent() && roster.getSnapshot().bots.length === 0)
        setBots(saved.bots);
    }
  });

  return {
    roster: roster.getSnapshot,
    subscribe: roster.subscribe,
    /** Never fails: what was known before stays. */
    refresh: invalidate,
    async loadGroups() {
      const groups = await rpc('groups/list').catch(() => []);
      roster.update(({ bots }) => ({ bots, groups }));
    },
  };
}

/** What could not be loaded is asked for again as soon as the server is back. */
const useServerReachable = () => useSyncExternalStore(subscribeServerReachable, isServerReachable);

/** The bots and groups around this conversation. */
export function useThreadBots(): [Roster, ThreadBots] {
  const [bots] = useState(createThreadBots);
  const roster = useSyncExternalStore(bots.subscribe, bots.roster);
  const reachable = useServerReachable();
  useEffect(() => {
    if (!reachable) return;
    bots.refresh();
    bots.loadGroups();
  }, [bots, reachable]);
  return [roster, bots];
}

/** The signed-in person, asked for anew each time that the screen comes to the front. */
export function useMe(focused: boolean): Me | null {
  const [me, setMe] = useState<Me | null>(null);
  const reachable = useServerReachable();
  useEffect(() => {
    if (!focused || !reachable) return;
    let isLeft = false;
    rpc('me').then(
      (fetched) => !isLeft && setMe(fetched),
      () => {},
    );
    return () => {
      isLeft = true;
    };
  }, [focused, reachable]);
  return me;
}

export function useAgentSkills(): readonly AgentSkillCatalogEntry[] {
  const [skills, setSkills] = useState<readonly AgentSkillCatalogEntry[]>([]);
  useEffect(() => {
    rpc('agentSkills/list').then(setSkills, () => {});
  }, []);
  return skills;
}

interface ThreadFocus extends ThreadTarget {
  readOnly: boolean;
  /** The conversation is in front of its user. */
  visible: boolean;
  threadId?: string;
}

/** What the rest of the app has to know about the conversation in front. */
export function useThreadFocus({ botId, readOnly, visible, threadId }: ThreadFocus): void {
  useEffect(() => {
    if (!visible) return;
    if (!botId || readOnly) cancelFocusPrompt();
    else {
      focusPromptThreadActive(botId);
      saveLastBotId(botId, selectedSpaceId()).catch(() => {});
    }
  }, [visible, botId, readOnly]);
  useEffect(() => {
    if (botId) return () => cancelFocusPrompt(botId);
  }, [botId]);
  // The device shows no news of it meanwhile.
  useEffect(() => {
    if (!visible || !threadId) return;
    setOpenNotificationThread({ botId, threadId }).catch(() => {});
    dismissThreadNotifications({ threadId }).catch(() => {});
    return () => void setOpenNotificationThread(null).catch(() => {});
  }, [visible, botId, threadId]);
}
