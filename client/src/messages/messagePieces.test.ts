/*
 * Checks how the blocks of a message become the pieces that are rendered, and whether anything of
 * it is visible. The sample blocks are shared by the cases, which combine them in different orders
 * to show which kind wins. Pieces are compared as short strings, whose numbers are indexes in the
 * list of blocks and so reveal reordering.
 */
import type { AskBlock, BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { hasVisibleMessagePresentation, messagePieces } from './messagePieces';

const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
/**
 * Without a status the question counts as open, and without actions it takes precedence over
 * events.
 */
const ask = (own: Partial<AskBlock>): AskBlock => ({ kind: 'ask', text: 'Sure?', ...own });
const actions = [{ id: 'yes', label: 'Yes' }];
const page: MessageBlock = { kind: 'page', pageId: 'report', version: 1, title: 'Report' };
const image: MessageBlock = {
  kind: 'image',
  artifactId: 'cat',
  mimeType: 'image/png',
  name: 'cat.png',
};
const steps: MessageBlock = { kind: 'steps', steps: [{ label: 'Search', count: 1 }] };
const importSetup: MessageBlock = { kind: 'import_setup', items: [] };
const computer: MessageBlock = { kind: 'computer', state: 'Done', text: '' };
const choice: BlockOfKind<'choice'> = {
  kind: 'choice',
  question: 'First?',
  options: ['a', 'b'].map((id) => ({ id, letter: id, label: id })),
};
const app: MessageBlock = {
  kind: 'app_connect',
  provider: 'mail',
  name: 'Mail',
  description: '',
  logo: null,
  status: 'pending',
};
const mcp: MessageBlock = {
  kind: 'mcp_approval',
  name: 'Tools',
  serverId: 'tools',
  transport: 'sse',
  endpoint: null,
  needsOAuth: false,
};
const handoff: MessageBlock = { kind: 'handoff', fromBotId: 'a', toBotId: 'b', text: 'Go on' };
const channel: MessageBlock = {
  kind: 'channel_message',
  provider: 'slack',
  channelId: 'c',
  fromAddress: 'ada',
  fromLabel: 'Ada',
  text: 'Hi',
};
const sent: MessageBlock = { kind: 'bot_message_sent', toBotId: 'b', toBotName: 'B', text: 'Hi' };
/**
 * Empty `before` and `after` suffice: the mere presence of settingsUpdate makes the change
 * undoable.
 */
const change = ask({ settingsUpdate: { botId: 'a', before: {}, after: {} } });
const answered = ask({ status: 'answered' });

/** Each piece as its index and its content. */
const shown = (blocks: MessageBlock[], canAnswer = false) =>
  messagePieces(blocks, { canAnswer })
    .map((piece) => {
      if (piece.kind === 'card') return `${piece.at} ${piece.block.kind}`;
      if (piece.kind === 'text') return `${piece.at} "${piece.text}"`;
      // Only the number of attachments is shown, so these cases don't check which ones they are.
      return `${piece.at} "${piece.caption}" + ${piece.attachments.length}`;
    })
    .join(', ');

// The index of a text or of attachments is that of the first block in their run, not of their own:
// the image at 1 yields 0, and so does the text after a connection. Attachments also replace the
// choice beside them. Apps come before approvals whatever their order in the message, hence "3
// app_connect, 1 mcp_approval".
test.each<[string, MessageBlock[], string]>([
  ['separate cards split the text', [text('a'), page, text('b')], '0 "a", 1 page, 2 "b"'],
  ['consecutive texts are joined', [text('a'), steps, text('b')], '0 "a\n\nb"'],
  ['an undoable change hides other blocks', [text('a'), change, app], '1 ask'],
  [
    'a question hides text, not connections',
    [text('a'), mcp, ask({}), app],
    '2 ask, 3 app_connect, 1 mcp_approval',
  ],
  ['a question takes precedence over one with buttons', [ask({ actions }), ask({})], '1 ask'],
  [
    'an event takes precedence over a question with buttons',
    [channel, sent, handoff, ask({ actions })],
    '2 handoff',
  ],
  ['only connections', [mcp, app], '1 app_connect, 0 mcp_approval'],
  ['connections after text', [mcp, text('a')], '0 "a", 0 mcp_approval'],
  [
    'attachments use the text as their caption',
    [text('a'), image, choice, text('b')],
    '0 "a\n\nb" + 1',
  ],
  ['choices before computers', [computer, choice, text('a')], '0 "a", 1 choice, 0 computer'],
  ['nothing visible', [steps, importSetup], ''],
])('%s', (_, blocks, pieces) => expect(shown(blocks)).toBe(pieces));

test('shows the open question if it can be answered', () => {
  const withButtons = ask({ actions });
  expect(shown([answered, ask({})], true)).toBe('1 ask');
  // The open question has buttons, so it isn't picked as a plain one. It is still shown, because
  // the answered question was filtered out before and it is the first that remains.
  expect(shown([answered, withButtons], true)).toBe('1 ask');
  // Without `canAnswer` nothing is filtered, and the first plain question wins although it is
  // answered.
  expect(shown([answered, ask({})])).toBe('0 ask');
  // If no question is open, all of them are kept; otherwise the message would render nothing.
  expect(shown([answered, answered], true)).toBe('0 ask');
});

// One visible block is enough, as the computer beside the steps shows. Only blocks placed as text
// are tested for white space, so the end of a call counts even with an empty title and farewell. A
// choice is hidden by its answer, not by its kind.
test.each<[string, MessageBlock[], boolean]>([
  ['steps', [steps], false],
  ['activity', [{ kind: 'progress', text: 'Searching', activity: true }], false],
  ['an import', [importSetup], false],
  ['white space', [text(' \n')], false],
  ['a dismissed choice', [{ ...choice, answerId: '_dismissed' }], false],
  ['a computer', [steps, computer], true],
  ['a kind that phones do not render', [{ kind: 'card', lines: [{ k: 'To', v: 'Ada' }] }], false],
  ['the end of a call', [{ kind: 'voice_call', title: '', farewell: '' }], true],
])('visibility of a message with only %s', (_, blocks, isShown) =>
  expect(hasVisibleMessagePresentation(blocks)).toBe(isShown),
);
