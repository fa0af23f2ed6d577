/*
 * Draws the questions a bot can put into a chat, in their open, awaited, answered and dismissed
 * forms. Partial blocks for approvals, sign-ins and keys are merged into a basic question, wrapped
 * as bot messages and combined with row flags that say what the user may do. The component
 * measures its width first and then hands the fixed rows to the shared list.
 */
import type { AskBlock, MessageBlock } from '@wemblix/schema/thread';
import { useState } from 'react';
import { View } from 'react-native';

import { byBot, MessageRows, type Row } from './messageRows';

/**
 * `own` comes last, so a sample with its own text replaces the default question. The result is a
 * list because messages hold several blocks.
 */
const ask = (own: Partial<AskBlock> = {}): MessageBlock[] => [
  { kind: 'ask', text: 'Which day suits you?', ...own },
];
/**
 * The label is also the id, so an answered sample names its choice by the label, as in `answer:
 * 'Never'`.
 */
const options = ['Friday', 'Saturday, if the weather is good', 'Never'].map((label) => ({
  id: label,
  label,
}));
/**
 * The escaped asterisks should appear as plain characters, not as emphasis. U+202E in the detail
 * reverses the text after it: drawn raw, the file name would look like `listexe.pdf` although it
 * ends in `.exe`.
 */
const approval: Partial<AskBlock> = {
  approvalEffectId: 'effect',
  text: 'Write to \\*everyone\\*?',
  detail: 'mail.send({ to: "team@example.com", attach: "list\u202Efdp.exe" })',
  site: 'mail.example',
  actions: ['allow', 'always', 'deny'].map((id) => ({ id, label: id })),
};
const login: Partial<AskBlock> = {
  text: 'Sign in to Harbour Supplies',
  input: 'secret',
  credential: {
    name: 'harbour_login',
    origin: 'https://shop.harbour.example',
    auth: { type: 'login' },
  },
};
const key: Partial<AskBlock> = {
  text: 'What is the key for the weather service?',
  input: 'secret',
  purpose: 'api_key',
  credential: {
    name: 'weather',
    origin: 'https://api.weather.example',
    auth: { type: 'bearer' },
  },
};
/**
 * Thirty equal lines, to show how the card copes with a long text.
 */
const instructionUpdate = {
  botId: 'bot-mira',
  before: '',
  after: 'Send offers as a table.\n'.repeat(30),
  reason: 'Tables',
};
const yesOrNo = ['allow', 'deny'].map((id) => ({ id, label: id }));
const choice: MessageBlock = {
  kind: 'choice',
  question: 'What do you want me on first?',
  options: [
    { id: 'mail', letter: 'A', label: 'Inbox & email' },
    { id: 'calendar', letter: 'B', label: 'Day-to-day work' },
  ],
};

/**
 * Rows without these flags show the same question to someone for whom neither is set.
 */
const open = { canAnswer: true, canDismiss: true };
/**
 * Each kind appears open first and then settled. An `answer` or `answerId` has to match the id of
 * one of the options, as 'deny' and 'mail' do.
 */
const rows: Row[] = [
  byBot(ask(), open),
  byBot(ask(), { isAwaited: true }),
  byBot(ask()),
  byBot(ask({ status: 'answered', answer: 'Friday' })),
  byBot(ask({ actions: options }), open),
  byBot(ask({ actions: options, status: 'answered', answer: 'Never' })),
  byBot(ask(approval), open),
  byBot(ask(approval), { canAnswer: false }),
  byBot(ask({ ...approval, status: 'answered', answer: 'allow' })),
  byBot(ask({ ...approval, status: 'answered', answer: 'deny' })),
  byBot(ask({ instructionUpdate, actions: yesOrNo, detail: 'You like them.' }), open),
  byBot(ask(login), open),
  byBot(ask(login), { canAnswer: true }),
  byBot(ask(login), { canAnswer: false }),
  byBot(ask({ ...login, status: 'answered' })),
  byBot(ask({ ...login, status: 'answered', dismissed: true })),
  byBot(ask(key), open),
  byBot(ask({ ...key, status: 'answered' })),
  byBot(ask({ instructionUpdate: { ...instructionUpdate, undoVersionId: 'version' } })),
  byBot([choice]),
  byBot([{ ...choice, answerId: 'mail' }]),
  ...['Needs you', 'Skipped', 'Done', 'Starting'].map((state) =>
    byBot([{ kind: 'computer', state, text: 'Please **sign in** to the shop.' }]),
  ),
];

/** Questions of bots, open and answered. */
export function QuestionSheet() {
  // Stays 0 until the first layout event; the rows wait for it.
  const [width, setWidth] = useState(0);
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && <MessageRows rows={rows} width={width} />}
    </View>
  );
}
