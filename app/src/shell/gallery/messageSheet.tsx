import { chatUserBubbleColors } from '@wemblix/client/avatars';
import { resolveComposerSendPlan } from '@wemblix/client/composer';
import { THREAD_COLUMN_GUTTER } from '@wemblix/client/messages';
import { aMember, aMessage } from '@wemblix/client/testing';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { useState } from 'react';
import { View } from 'react-native';

import { FailedSendBubble } from '../../messages/failedSendBubble';
import { MessageMenuHost, SelectTextSheet } from '../../messages/messageMenuHost';
import type { MessageThread, ThreadRowActions } from '../../messages/messageProps';
import { MessageRow, type MessageRowProps } from '../../messages/messageRow';
import type { UnsentSend } from '../../outbox/unsentSend';
import { ThreadErrorNotice } from '../../runs/runErrorNotice';
import { RunErrorSheet } from '../../runs/runErrorSheet';
import { PausedBar } from '../../thread/writing/pausedBar';

const mira = aMember({ color: '#A97EFE' });
const otto = aMember({ id: 'bot-otto', name: 'Otto', color: '#00C972' });
const ines = aMember({ id: 'bot-ines', name: 'Ines', color: '#FFFFFF' });

type Row = Partial<Omit<MessageRowProps, 'message' | 'thread' | 'actions'>> & {
  message: Partial<ThreadMessage>;
};

const said = (text: string): MessageBlock[] => [{ kind: 'text', text }];
const byUser = (text: string, row: Partial<Row> = {}): Row => ({
  ...row,
  message: { blocks: said(text), ...row.message },
});
const byBot = (blocks: MessageBlock[] | string, row: Partial<Row> = {}): Row => ({
  ...row,
  message: {
    role: 'bot',
    botId: mira.botId,
    blocks: typeof blocks === 'string' ? said(blocks) : blocks,
    ...row.message,
  },
});

const ask = (own: Partial<Extract<MessageBlock, { kind: 'ask' }>>): MessageBlock[] => [
  { kind: 'ask', text: 'Which day suits you?', ...own },
];
const approval = {
  approvalEffectId: 'effect',
  text: 'Write to \\*everyone\\*?',
  detail: 'mail.send({ to: "team@example.com", subject: "Friday" })',
  actions: [
    { id: 'allow', label: 'Allow' },
    { id: 'always', label: 'Always' },
    { id: 'deny', label: 'Deny' },
  ],
};

const botRows: Row[] = [
  byUser('Hi', { separator: true }),
  byBot('Good morning! I have **moved** the meeting to Friday. Anything else?', {
    messageReactions: new Map([
      ['👍', 2],
      ['🎉', 1],
    ]),
  }),
  byUser(
    'Yes: look at https://www.example.com/a/long/path and tell me what Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft means.',
    { messageReactions: new Map([['❤️', 1]]) },
  ),
  byBot('Sure.', {
    unreadDivider: true,
    replyAuthor: 'You',
    message: {
      replyToMessageId: 'message-3',
      replyPreview: { role: 'user', text: 'Yes: look at https://www.example.com/a/long/path' },
    },
  }),
  byBot(
    'Here is the plan:\n\n1. Read the page\n2. Write it down\n\n| Day | Task | Who |\n|---|---|---|\n| Friday | Meeting | Ada |\n| Monday | Report | Mira |\n\n```ts\nexport const greet = (name: string): string => "Hello, " + name + "! This line is wide.";\n```',
  ),
  byUser('مرحبا، كيف حالك اليوم؟'),
  byBot('أنا بخير، شكرا! هذا نص أطول قليلا حتى يصل إلى نهاية السطر ويستمر في السطر التالي.'),
  byUser('This one was answered elsewhere.', {
    message: { replyQuote: 'gone', replyPreview: null },
  }),
  byBot(
    [
      {
        kind: 'file',
        artifactId: 'file',
        mimeType: 'application/pdf',
        name: 'Report.pdf',
        size: 48_200,
      },
      { kind: 'text', text: 'The report, as you asked.' },
    ],
    { highlighted: true },
  ),
  byUser('', {
    message: {
      blocks: [
        { kind: 'image', artifactId: 'image', mimeType: 'image/png', name: 'whiteboard.png' },
        { kind: 'text', text: 'What does this say?' },
      ],
    },
  }),
  byBot(ask({}), { canAnswer: true }),
  byBot(ask({ status: 'answered', answer: 'Friday' })),
  byBot(ask(approval), { canAnswer: true }),
  byBot(ask({ ...approval, status: 'answered', answer: 'allow' })),
  byBot(ask(approval)),
  byBot([
    ...said('One more thing:'),
    {
      kind: 'choice',
      question: 'What do you want me on first?',
      options: [
        { id: 'mail', letter: 'A', label: 'My mail' },
        { id: 'calendar', letter: 'B', label: 'My calendar' },
      ],
    },
    { kind: 'computer', state: 'Needs you', text: 'Please sign in to the shop.' },
  ]),
  byBot([
    ...said('I asked for help.'),
    { kind: 'subagent', agentId: 'a', name: 'Researcher', task: 'Find sources', status: 'running' },
    { kind: 'page', pageId: 'page', version: 1, title: 'Sources' },
  ]),
  byBot([
    {
      kind: 'app_connect',
      provider: 'mail',
      name: 'Mail',
      description: 'Read and write mail',
      logo: null,
      status: 'pending',
    },
  ]),
  byBot([{ kind: 'bot_message_sent', toBotId: 'bot-otto', toBotName: 'Otto', text: 'Hello' }], {
    peerExchange: { peerBotName: 'Otto', count: 5 },
  }),
  byBot([
    {
      kind: 'channel_message',
      provider: 'slack',
      channelId: 'c',
      fromAddress: 'ada',
      fromLabel: 'Ada',
      text: 'Is the bot there?',
    },
  ]),
  byBot([{ kind: 'progress', text: 'I am reading the second page and' }], {
    message: { id: 'progress:run-1' },
    activityBotId: mira.botId,
    activityColor: mira.color,
    activityStatus: 'running',
  }),
];

const groupRows: Row[] = [
  byUser('@Otto and @everyone: who takes the report?', { separator: true }),
  byBot('I can, with Sprout.', {
    mentions: [{ kind: 'child_bot', botId: 'bot-otto', name: 'Sprout', status: 'created' }],
  }),
  byBot('Let me do the figures.', { message: { botId: otto.botId } }),
  byBot('And I will read it.', { message: { botId: ines.botId } }),
  byBot([
    { kind: 'handoff', fromBotId: mira.botId, toBotId: otto.botId, text: 'Take **the figures**.' },
  ]),
];

const unsent = (own: Partial<UnsentSend>, displayText = 'Are you there?'): UnsentSend => ({
  clientNonce: own.state ?? 'failed',
  state: 'failed',
  artifactIds: new Map(),
  apiBase: '',
  spaceId: null,
  userId: '',
  cacheSession: '',
  generation: 0,
  ...own,
  payload: {
    originThreadKey: mira.botId,
    displayText,
    replyPreview: null,
    reroutedToGroup: false,
    plan: resolveComposerSendPlan({ text: displayText, mentions: [], hasAttachments: false }),
    attachments: [],
    replyQuote: null,
  },
});

const ERROR = '429: {"error":{"message":"Your daily limit was reached.","code":429}}';
const later = () => new Promise((resolve) => setTimeout(resolve, 1000));
const nothing = () => {};

/** Conversations with messages of every kind. */
export function MessageSheet() {
  const [width, setWidth] = useState(0);
  const [selecting, setSelecting] = useState<string>();
  const [isErrorOpen, setErrorOpen] = useState(false);
  const columnWidth = width + 2 * THREAD_COLUMN_GUTTER;
  const thread: MessageThread = {
    botId: mira.botId,
    botName: mira.name,
    bots: [mira, otto, ines].map(({ botId, ...bot }) => ({ id: botId, ...bot })),
    userBubble: chatUserBubbleColors(mira.color, mira.botId),
    columnWidth,
  };
  const group: MessageThread = {
    groupId: 'group',
    botName: 'Launch',
    bots: [],
    members: [mira, otto, ines],
    showBotSenderName: true,
    columnWidth,
  };
  const actions: ThreadRowActions = { ...noActions, select: setSelecting };
  const draw = (rows: Row[], shown: MessageThread) =>
    rows.map(({ message, ...row }, index) => (
      <MessageRow
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes.
        key={index}
        {...row}
        thread={shown}
        actions={actions}
        message={aMessage({ seq: index, ...message })}
      />
    ));

  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && draw(botRows, thread)}
      {(['pending', 'failed', 'refused'] as const).map((state) => (
        <FailedSendBubble
          key={state}
          attempt={unsent({ state, error: 'The server is away' })}
          userBubble={thread.userBubble}
          onRetry={nothing}
          onDelete={nothing}
        />
      ))}
      <ThreadErrorNotice
        summary="OpenRouter reached its daily spending limit."
        resetAt={Date.now() + 86_400_000}
        action={{ label: 'Change model', onPress: nothing }}
        onDetails={() => setErrorOpen(true)}
      />
      {width > 0 && draw(groupRows, group)}
      <View style={{ height: 24 }} />
      <PausedBar onResume={later} />
      <MessageMenuHost />
      <SelectTextSheet text={selecting} onClose={() => setSelecting(undefined)} />
      <RunErrorSheet
        details={isErrorOpen ? ERROR : undefined}
        action={{ label: 'Change model', onPress: nothing }}
        onClose={() => setErrorOpen(false)}
      />
    </View>
  );
}

const noActions: ThreadRowActions = {
  reply: nothing,
  quote: nothing,
  select: nothing,
  speak: nothing,
  react: async () => {
    await later();
    return false;
  },
  markUnread: nothing,
  answer: async () => {},
  openBot: nothing,
  openComputer: nothing,
  previewFile: nothing,
  previewImage: nothing,
  openPeerChat: nothing,
  jump: nothing,
  dismissChoice: nothing,
  helperToggle: nothing,
  layout: nothing,
};
