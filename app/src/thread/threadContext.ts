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
import { useServerReachable } from '../server/serverReachable';
import { useSelectedSpaceId } from '../session/selectedSpace';
import type { ThreadHistory, ThreadTarget } from './history/threadHistory';

/** Lists tell less of a bot than its own record. */
export type RosterBot = Pick<Bot, 'id' | 'name' | 'color'> & Partial<InboxBot>;

/** What can be mentioned: all bots and groups of the space. */
export interface Roster {
  bots: readonly RosterBot[];
  groups: readonly InboxGroup[];
}

const NOBODY: Roster = { bots: [], groups: [] };

export type ThreadBots = ReturnType<typeof createThreadBots>;

function createThreadBots({ rpc, target }: Pick<ThreadHistory, 'rpc' | 'target'>) {
  const loadBots = () => rpc('bots/list').catch(() => {});
  const loadGroups = () => rpc('groups/list').catch(() => {});
  // Bots of a busy conversation change all the time: one request at a time is enough.
  const { invalidate } = createRefreshCoalescer(async () => {
    // The list that names the conversation tells when it is gone.
    await Promise.all([loadBots(), target.groupId && loadGroups()]);
  });
  return {
    /** Never fails: what was known before stays. */
    refresh: invalidate,
    async loadAll() {
      if (getSearchInbox().length === 0) await showSavedInbox();
      await Promise.all([invalidate(), !target.groupId && loadGroups()]);
    },
  };
}

/** The bots and groups around this conversation. */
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

/** The signed-in person, asked for anew each time that the screen comes to the front. */
export function useMe(focused: boolean): Me | null {
  const [me, setMe] = useState<Me | null>(null);
  const reachable = useServerReachable();
  useEffect(() => {
    if (!focused || !reachable) return;
    let isLeft = false;
    const cancel = afterPaint(() =>
      rpc('me').then(
        (fetched) => !isLeft && setMe(fetched),
        () => {},
      ),
    );
    return () => {
      isLeft = true;
      cancel();
    };
  }, [focused, reachable]);
  return me;
}

/** The skills that can be used in the conversation. */
export function useAgentSkills({ rpc }: ThreadHistory): readonly AgentSkillCatalogEntry[] {
  const [skills, setSkills] = useState<readonly AgentSkillCatalogEntry[]>([]);
  const reachable = useServerReachable();
  useEffect(() => {
    if (reachable) return afterPaint(() => rpc('agentSkills/list').then(setSkills, () => {}));
  }, [rpc, reachable]);
  return skills;
}

interface ThreadFocus extends ThreadTarget {
  spaceId: string | null;
  readOnly: boolean;
  /** The conversation is in front of its user. */
  visible: boolean;
  threadId?: string;
}

/** What the rest of the app has to know about the conversation in front. */
export function useThreadFocus(focus: ThreadFocus): void {
  const { botId, spaceId, readOnly, visible, threadId } = focus;
  useEffect(() => {
    if (!visible) return;
    if (!botId || readOnly) cancelFocusPrompt();
    else {
      focusPromptThreadActive(botId);
      saveLastBotId(botId, spaceId).catch(() => {});
    }
  }, [visible, botId, spaceId, readOnly]);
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
