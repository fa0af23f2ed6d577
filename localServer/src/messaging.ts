/*
 * Keeps the simulated chat app state in memory: linked identities, workspace installations,
 * channel memberships, bot connections and outside conversations. Linking takes two steps, as
 * startLink hands out a code and receive consumes it when a message contains it. Installing also
 * waits for the user, whose consent adds the record. The lists are exposed directly, which lets
 * fillMessaging push its samples into them, and the change and remove helpers work on the same
 * arrays.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { messagingProviderName } from '@wemblix/client/chatApps';
import type {
  MessagingAgentConnection,
  MessagingChannelMembership,
  MessagingInstallationSummary,
  MessagingLinkedIdentity,
} from '@wemblix/schema/integrations';
import type { ExternalConversation, ExternalConversationPolicy } from '@wemblix/schema/spaces';
import { openAllowPage } from './allowPages';
import { notFound } from './notFound';

/**
 * Ten minutes.
 */
const CODE_LIFETIME_MS = 10 * 60_000;

/** Updates and returns the record with the id. */
function change<Item extends { id: string }>(
  items: Item[],
  id: string,
  changes: Partial<Item>,
): Item {
  const item = items.find((other) => other.id === id);
  if (!item) throw notFound('This is gone');
  // Changes the stored object in place, so the list shows the update without being written back.
  // Fields missing from the changes keep their values.
  return Object.assign(item, changes);
}

function remove(items: { id: string }[], id: string) {
  const index = items.findIndex((other) => other.id === id);
  // The check must come before the splice, because an index of -1 would remove the last record
  // instead.
  if (index < 0) throw notFound('This is gone');
  items.splice(index, 1);
}

/** The chat apps that are linked to bots, and the conversations there. */
export function createMessaging() {
  const addresses: Record<string, string> = { whatsapp: '+1 555 0100', telegram: '@wemblix_bot' };
  const identities: MessagingLinkedIdentity[] = [];
  const installations: MessagingInstallationSummary[] = [];
  const memberships: MessagingChannelMembership[] = [];
  const connections: MessagingAgentConnection[] = [];
  const conversations: ExternalConversation[] = [];
  // One code is pending at a time for the whole server; a new startLink replaces the earlier one,
  // even if that was for another bot.
  let link: { code: string; botId: string; expires: number } | undefined;

  return {
    providers: ['whatsapp', 'telegram', 'slack'],
    addresses,
    identities,
    installations,
    memberships,
    connections,
    conversations,

    startLink(botId: string) {
      // The upper bound is exclusive, so codes run from 100000 to 999999 and have six digits
      // without padding.
      const code = String(randomInt(100_000, 1_000_000));
      const expires = Date.now() + CODE_LIFETIME_MS;
      link = { code, botId, expires };
      return { code, expiresAt: new Date(expires).toISOString() };
    },
    /**
     * Simulates a message in a chat app: the one that the text names beside the code, or else the
     * first one. Links the user only if the text contains the code.
     */
    receive(text: string) {
      // The code may stand anywhere in the text. At the very millisecond of expiry it no longer
      // counts.
      if (!link || link.expires <= Date.now() || !text.includes(link.code)) return;
      const { botId } = link;
      // Clearing the link makes the code work once; sending the same message again changes
      // nothing.
      link = undefined;
      const isNamed = (provider: string) =>
        text.toLowerCase().includes(messagingProviderName(provider).toLowerCase());
      // A text with the code and the name of the second provider links that one, while the bare
      // code falls back to whatsapp. If several are named, the order of the providers list
      // decides. Reading the list through this means that receive has to be called as a method.
      const provider = this.providers.find(isNamed) ?? this.providers[0]!;
      const address = provider === 'slack' ? 'ada' : '+1 555 0147';
      const known = identities.find((other) => other.provider === provider);
      // Each provider gets at most one identity here: linking again moves the existing one to the
      // new bot and keeps its id and address. The name stays empty in a new record, since
      // messagingProcedures fills it in when listing.
      if (known) known.botId = botId;
      else identities.push({ id: randomUUID(), provider, address, botId, botName: '' });
    },
    unlink: (id: string) => remove(identities, id),

    /** Installs the app in a workspace once the user agrees on a consent page of this server. */
    install(botId: string, address: string): string {
      const question = 'May Wemblix join the Slack workspace Harbour Café?';
      const workspaceName = 'Harbour Café';
      // The installation is recorded in the callback, so until the user agrees the list stays as
      // it was.
      const path = openAllowPage(question, () =>
        installations.push({ id: randomUUID(), provider: 'slack', workspaceName, botId }),
      );
      return address + path;
    },
    uninstall: (id: string) => remove(installations, id),

    changeMembership: (id: string, status: MessagingChannelMembership['status']) =>
      change(memberships, id, { status }),
    changeConnection: (id: string, status: MessagingAgentConnection['status']) =>
      change(connections, id, { status }),
    changePolicy: (id: string, policy: ExternalConversationPolicy) =>
      change(conversations, id, policy),
  };
}
export type Messaging = ReturnType<typeof createMessaging>;

/** Adds personal and team conversations, and a team channel with a bot. */
export function fillMessaging(messaging: Messaging, spaceId: string) {
  // The ids are fixed, not random, so they are the same on each start. Both memberships point to
  // the identity pushed here through identityId.
  const provider = 'whatsapp';
  const identityId = 'identity-whatsapp';
  const own = { address: '+1 555 0147', botId: 'bot-mira', botName: '' };
  messaging.identities.push({ id: identityId, provider, ...own });
  const aMembership = { identityId, provider, memberCount: 5 };
  messaging.memberships.push(
    { ...aMembership, id: 'member-1', channelId: 'flat', name: 'Flat share', status: 'invited' },
    { ...aMembership, id: 'member-2', channelId: 'choir', name: 'Choir', status: 'approved' },
  );
  messaging.connections.push(
    {
      id: 'peer-1',
      peerBotName: 'Atlas',
      peerOwnerLabel: 'Noor',
      status: 'pending',
      incoming: true,
    },
    { id: 'peer-2', peerBotName: 'Pip', peerOwnerLabel: 'Ben', status: 'approved', incoming: true },
    { id: 'peer-3', peerBotName: 'Dot', peerOwnerLabel: 'Lea', status: 'pending', incoming: false },
  );
  // One of the two senders has a policy, a rollup over 24 hours, and the other has none, so both
  // cases can be seen.
  messaging.conversations.push({
    id: 'conversation-events',
    spaceId,
    botId: 'bot-mira',
    provider: 'slack',
    displayName: '#events',
    participantNames: ['Noor', 'Ben'],
    teamChatAmbientEnabled: null,
    teamChatRules: null,
    automatedSenderPolicies: {
      'sender-tickets': { name: 'Ticket sales', mode: 'rollup', rollupHours: 24 },
    },
    automatedSenders: [
      { id: 'sender-tickets', name: 'Ticket sales' },
      { id: 'sender-calendar', name: 'Calendar' },
    ],
    threadId: 'thread-events',
    preview: 'The caterer has confirmed.',
    unread: false,
    updatedAt: new Date().toISOString(),
  });
}
