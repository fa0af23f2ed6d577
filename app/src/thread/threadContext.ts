import type { InboxBot, InboxGroup } from '@wemblix/client/inbox';
import { createRefreshCoalescer } from '@wemblix/client/state';
import type { Me } from '@wemblix/schema/account';
import type { Bot } from '@wemblix/schema/bots';
import type { AgentSkillCatalogEntry } from '@wemblix/schema/skills';
import { useEffect, useState } from 'react';

import { getSearchInbox, useSpaceChats } from '../chats/chatDirectory';
import { cancelFocusPrompt, focusPromptThreadActive } from '../chats/focusPrompt';
import { saveLastBotId } from '../chats/lastBot';
import { showSavedInbox } from '../chats/savedChats';
import {
  dismissThreadNotifications,
  setOpenNotificationThread,
} from '../notifications/liveNotifications';
import { afterPaint } from '../platform/afterPaint';
import { rpc } from '../server/procedureCall';
import { useServerReachable } from '../server/reachability';
import { useSelectedSpaceId } from '../session/selectedSpace';
import type { ThreadHistory, ThreadTarget } from './history/threadHistory';

/** Lists contain only some fields of a bot. */
export type RosterBot = Pick<Bot, 'id' | 'name' | 'color'> & Partial<InboxBot>;

/** All bots and groups of the space. */
export interface Roster {
  bots: readonly RosterBot[];
  groups: readonly InboxGroup[];
}

const NOBODY: Roster = { bots: [], groups: [] };

export type ThreadBots = ReturnType<typeof createThreadBots>;

const MIN_RELOAD_INTERVAL_MS = 5000;

function createThreadBots({ rpc, target }: Pick<ThreadHistory, 'rpc' | 'target'>) {
  const loadBots = () => rpc('bots/list').catch(() => {});
  const loadGroups = () => rpc('groups/list').catch(() => {});
  let reloadedAt = Number.NEGATIVE_INFINITY;
  let isQueued = false;
  const { invalidate } = createRefreshCoalescer(async () => {
    // The list that contains the conversation shows if it has been deleted.
    await Promise.all([loadBots(), target.groupId && loadGroups()]);
  });
  return {
    /** Never rejects. The previous data is kept after an error. */
    refresh: invalidate,
    /** Refreshes at once, but not again for some seconds: busy groups change often. */
    noteChange() {
      if (isQueued) return;
      isQueued = true;
      const reload = () => {
        isQueued = false;
        reloadedAt = performance.now();
        void invalidate();
      };
      const wait = reloadedAt + MIN_RELOAD_INTERVAL_MS - performance.now();
      setTimeout(reload, Math.max(0, wait));
    },
    async loadAll() {
      if (getSearchInbox().length === 0) await showSavedInbox();
      await Promise.all([invalidate(), !target.groupId && loadGroups()]);
    },
  };
}

/** Returns the bots and groups in the space of the conversation. */
export function useThreadBots(history: ThreadHistory): [Roster, ThreadBots] {
  const [bots] = useState(() => createThreadBots(history));
  const selectedSpaceId = useSelectedSpaceId();
  const roster = useSpaceChats(history.spaceId ?? selectedSpaceId) ?? NOBODY;
  const reachable = useServerReachable();
  useEffect(() => {
    if (reachable || getSearchInbox().length === 0) return afterPaint(bots.loadAll);
  }, [bots, reachable]);
  return [roster, bots];
}

/** Returns the signed-in user, and refetches it when the screen gains focus. */
export function useMe(focused: boolean): Me | null {
  const [me, setMe] = useState<Me | null>(null);
  const reachable = useServerReachable();
  useEffect(() => {
    if (!focused || !reachable) return;
    let isStale = false;
    const cancel = afterPaint(() =>
      rpc('me').then(
        (fetched) => !isStale && setMe(fetched),
        () => {},
      ),
    );
    return () => {
      isStale = true;
      cancel();
    };
  }, [focused, reachable]);
  return me;
}

/** Returns the skills, and refetches them whenever the conversation becomes visible. */
export function useAgentSkills(
  { rpc }: ThreadHistory,
  visible: boolean,
): readonly AgentSkillCatalogEntry[] {
  const [skills, setSkills] = useState<readonly AgentSkillCatalogEntry[]>([]);
  const reachable = useServerReachable();
  useEffect(() => {
    if (!visible || !reachable) return;
    return afterPaint(() => rpc('agentSkills/list').then(setSkills, () => {}));
  }, [rpc, visible, reachable]);
  return skills;
}

interface ThreadFocus extends ThreadTarget {
  spaceId: string | null;
  readOnly: boolean;
  /** True while the screen is focused and the app is in the foreground. */
  visible: boolean;
  threadId?: string;
}

/** Reports the focused conversation to other modules. */
export function useThreadFocus(focus: ThreadFocus): void {
  const { botId, spaceId, readOnly, visible, threadId } = focus;
  useEffect(() => {
    if (!visible) return;
    if (!botId || readOnly) return cancelFocusPrompt();
    focusPromptThreadActive(botId);
    // Encrypting it would delay the first messages.
    return afterPaint(() => saveLastBotId(botId, spaceId).catch(() => {}));
  }, [visible, botId, spaceId, readOnly]);
  useEffect(() => {
    if (botId) return () => cancelFocusPrompt(botId);
  }, [botId]);
  // Suppresses notifications for the open conversation.
  useEffect(() => {
    if (!visible || !threadId) return;
    setOpenNotificationThread({ botId, threadId }).catch(() => {});
    dismissThreadNotifications({ threadId }).catch(() => {});
    return () => void setOpenNotificationThread(null).catch(() => {});
  }, [visible, botId, threadId]);
}
