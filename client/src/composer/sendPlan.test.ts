/*
 * Runs text through the whole path to a send plan. A helper finds the known names in it, binds
 * them as if they were picked from the list, turns the bindings into prompt mentions and resolves
 * the plan. The table compares just the fields that a row names, since `toMatchObject` ignores the
 * others. Token removal without ranges is tested directly.
 */
import {
  type ComposerMention,
  type ComposerMentionBinding,
  composerMentionsForPrompt,
} from './mentionBindings';
import { type ComposerSendPlan, resolveComposerSendPlan, stripMentionToken } from './sendPlan';

const known: ComposerMention[] = [
  { kind: 'bot', id: 'ana', name: 'Ana' },
  { kind: 'group', id: 'ops', name: 'Ops' },
  { kind: 'group', id: 'dev', name: 'Dev' },
  { kind: 'routine', id: 'nightly', name: 'Nightly' },
  {
    kind: 'connector',
    id: 'c1',
    name: 'Gmail',
    authStatus: 'connected',
    connectionId: 'c1',
  },
  { kind: 'connector', id: 'catalog:hub:notion', name: 'Notion', authStatus: 'needs_auth' },
  { kind: 'everyone', id: 'everyone', name: 'everyone' },
];

/** The plan for a text in which every known "@name" was picked from the list. */
function planOf(text: string, hasAttachments = false): ComposerSendPlan {
  const bindings = known
    .flatMap((mention) =>
      Array.from(text.matchAll(new RegExp(`@${mention.name}\\b`, 'g')), ({ index }) => ({
        start: index,
        end: index + mention.name.length + 1,
        mention,
      })),
    )
    .sort((a, b) => a.start - b.start) satisfies ComposerMentionBinding[];
  const mentions = composerMentionsForPrompt(text, null, bindings);
  return resolveComposerSendPlan({ text: text.trim(), mentions, hasAttachments });
}

const NEEDS_NOTION = 'Use these connectors if relevant: Notion.';
const gmail = { kind: 'connector', id: 'c1' };

test.each<[string, Partial<ComposerSendPlan>]>([
  [
    '@Ops ship it',
    { trimmed: 'ship it', rerouteGroupId: 'ops', rerouteGroupName: 'Ops', mentionPayload: [] },
  ],
  ['a  @Ops  b @Dev', { trimmed: 'a b', rerouteGroupId: 'ops' }],
  ['@Ops', { trimmed: '', shouldSend: false, shouldOpenGroup: true, isNoOp: false }],
  [
    '@Nightly @Nightly',
    { trimmed: '', routineIds: ['nightly'], shouldSend: false, shouldRunRoutines: true },
  ],
  ['@Ana hi', { trimmed: '@Ana hi', mentionPayload: [{ kind: 'bot', id: 'ana' }] }],
  ['@everyone hi', { trimmed: '@everyone hi', mentionPayload: [] }],
  ['@Gmail', { trimmed: '@Gmail', mentionPayload: [gmail as never] }],
  [
    '@Notion find\n  it @Gmail',
    { trimmed: `find\n it\n\n${NEEDS_NOTION}`, mentionPayload: [gmail as never] },
  ],
  ['@Notion', { trimmed: NEEDS_NOTION, mentionPayload: [], shouldSend: true }],
  ['keeps  its   spaces', { trimmed: 'keeps  its   spaces' }],
  ['  ', { trimmed: '', isNoOp: true, rerouteGroupId: null }],
])('the plan of %j', (text, plan) => expect(planOf(text)).toMatchObject(plan));

test('attachments can be sent without text', () => {
  expect(planOf('', true)).toMatchObject({ trimmed: '', shouldSend: true, isNoOp: false });
});

test('removes a name without known ranges, but not longer names', () => {
  const targets = [{ name: 'Ana' }, { name: 'Ana Bel' }];
  // Names match regardless of case, and the blanks before the line break go too.
  expect(stripMentionToken('@ana and @Ana Bel  \n go', 'Ana', targets)).toBe('and @Ana Bel\n go');
  expect(stripMentionToken(' as it is ', ' ')).toBe('as it is');
});
