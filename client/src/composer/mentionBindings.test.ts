/*
 * Runs the binding functions on short literal texts and compares their results, without a text
 * field. Bindings are built from a start index alone, so a valid one needs its "@" at exactly that
 * index. No test passes selections, so edits are located from the two texts only.
 */
import {
  type ComposerMention,
  type ComposerMentionBinding,
  composerMentionSegments,
  composerMentionsForPrompt,
  resolveComposerMentionEdit,
  updateComposerMentionBindings,
  validateComposerMentionBindings,
} from './mentionBindings';
import { serializeComposerPrompt } from './slashActions';

/**
 * The added 1 is the "@": Ana at 3 covers 3 to 7, end exclusive.
 */
const bind = (start: number, mention: ComposerMention): ComposerMentionBinding => ({
  start,
  end: start + mention.name.length + 1,
  mention,
});
const ana: ComposerMention = { kind: 'bot', id: 'a', name: 'Ana' };
const ops: ComposerMention = { kind: 'group', id: 'o', name: 'Ops' };
const nightly: ComposerMention = { kind: 'routine', id: 'n', name: 'Nightly', botId: 'a' };

test('without a selection, an edit is located by the texts alone', () => {
  const bo = { ...ana, name: 'Bo' };
  expect(updateComposerMentionBindings('@Bo', '@Bo @Bo', [bind(0, bo)])).toEqual([bind(0, bo)]);
  expect(resolveComposerMentionEdit('hi @Ana!', 'hi @An!', [bind(3, ana)])).toEqual({
    text: 'hi !',
    bindings: [],
    caret: 3,
  });
  // The deleted range, 3 to 7, already equals the mention, so nothing is extended and no caret is
  // returned.
  expect(resolveComposerMentionEdit('hi @Ana!', 'hi !', [bind(3, ana)])).toEqual({
    text: 'hi !',
    bindings: [],
  });
});

test('restores only valid bindings of a draft', () => {
  const stored = [
    bind(5, ops),
    { ...bind(0, ana), mention: { ...ana, avatarSet: 'classic', authStatus: 'odd', more: 1 } },
    bind(1, ana),
    { ...bind(0, ana), mention: { ...ana, kind: 'person' } },
    { ...bind(0, ana), start: '0' },
    null,
  ];
  expect(validateComposerMentionBindings('@Ana @Ops', stored)).toEqual([
    bind(0, ana),
    bind(5, ops),
  ]);
  expect(validateComposerMentionBindings('@Anan @Ops', stored)).toEqual([]);
  expect(validateComposerMentionBindings('@Ana', { length: 1 })).toEqual([]);
});

test('returns the ranges of mentions that are removed from the prompt', () => {
  const text = '  hi @Ops @Nightly @Ana @Nightly';
  const bindings = [bind(5, ops), bind(10, nightly), bind(19, ana), bind(24, nightly)];
  const skill = { name: 'deploy' };
  // The skill line adds 8 characters and trimming removes 2, so ranges shift by 6: Ops moves from
  // 5 to 11.
  const prompt = serializeComposerPrompt(text, skill);
  const mentions = composerMentionsForPrompt(text, skill, bindings);
  const named = mentions.map(({ ranges }) =>
    ranges?.map(({ start, end }) => prompt.slice(start, end)),
  );
  expect(mentions.map(({ id }) => id)).toEqual(['o', 'n', 'a']);
  expect(named).toEqual([['@Ops'], ['@Nightly', '@Nightly'], undefined]);
});

test('splits the text into mentions and other text', () => {
  const bindings = [bind(3, ana)];
  expect(composerMentionSegments('hi @Ana!', bindings)).toEqual([
    { text: 'hi ' },
    { text: '@Ana', binding: bindings[0] },
    { text: '!' },
  ]);
  expect(composerMentionSegments('', [])).toEqual([]);
});
