/*
 * Draws sample conversations one below the other: a chat with one bot, unsent messages in three
 * states, a notice about a failed run, a group chat and a bar for a paused thread. The rows are
 * fixed data, built once when the module loads. The component keeps just three pieces of state:
 * the measured width that both lists wait for, the text being selected, and whether the error
 * details are open. Selecting text in a row of either list sets the state that the sheet at the
 * end reads, and closing that sheet clears it.
 */
import { resolveComposerSendPlan } from '@wemblix/client/composer';
import { useState } from 'react';
import { View } from 'react-native';

import { FailedSendBubble } from '../../messages/failedSendBubble';
import { MessageMenuHost, SelectTextSheet } from '../../messages/messageMenuHost';
import type { UnsentSend } from '../../outbox/unsentSend';
import { ThreadErrorNotice } from '../../runs/runErrorNotice';
import { RunErrorSheet } from '../../runs/runErrorSheet';
import { PausedBar } from '../../thread/writing/pausedBar';
import {
  byBot,
  byUser,
  ines,
  later,
  MessageRows,
  mira,
  nothing,
  otto,
  ownBubble,
  type Row,
  said,
} from './messageRows';

/**
 * Each row adds one feature to a plain message, such as reactions, a reply, a table with wide
 * code, right-to-left text, a file or a card. The very long word and the wide line of code test
 * wrapping and overflow. The order matters, because a row's index becomes its `seq`. Add new rows
 * at the end to leave the others unchanged.
 */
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

/**
 * The bot helper makes Mira the author, so rows by Otto or Ines override `botId` in the message.
 * Both ids are in the default `bots` list, which the group's overrides below leave in place.
 */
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

/**
 * `own` is spread before `payload`, so a payload in it has no effect; use `displayText` to change
 * the text. The state doubles as the nonce: `{ state: 'pending' }` gives the nonce 'pending', so
 * the three samples differ in it, while an omitted state gives 'failed' for both.
 */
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

/**
 * A status code followed by a JSON body, kept as one raw string. It goes to the details sheet as
 * it is, whereas the notice gets a readable summary of its own.
 */
const ERROR = '429: {"error":{"message":"Your daily limit was reached.","code":429}}';
/**
 * Spread over the conversation with Mira. `botId` has to be listed as undefined: if the key were
 * missing, Mira's id would remain and the thread would have both a bot and a group.
 */
const group = {
  botId: undefined,
  groupId: 'group',
  botName: 'Launch',
  members: [mira, otto, ines],
  showBotSenderName: true,
};

/** Conversations with all kinds of messages except questions. */
export function MessageSheet() {
  // 0 means not measured yet. Rows need their width in pixels, so both lists are left out until
  // the first layout event, and later events resize them.
  const [width, setWidth] = useState(0);
  // Undefined while no text is being selected.
  const [selecting, setSelecting] = useState<string>();
  const [isErrorOpen, setErrorOpen] = useState(false);
  // Only `select` does something here; the list fills in the other actions with ones that have no
  // effect.
  const actions = { select: setSelecting };

  // The state serves as the key of the unsent samples, so it must be unique among them. The reset
  // time is one day ahead (86,400,000 ms) and is computed again on each render, so it never passes
  // while the sheet is in use. The error details get undefined while closed, as the text sheet
  // does.
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && <MessageRows rows={botRows} width={width} actions={actions} />}
      {(['pending', 'failed', 'refused'] as const).map((state) => (
        <FailedSendBubble
          key={state}
          attempt={unsent({ state, error: 'The server is away' })}
          userBubble={ownBubble}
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
      {width > 0 && <MessageRows rows={groupRows} width={width} thread={group} actions={actions} />}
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
