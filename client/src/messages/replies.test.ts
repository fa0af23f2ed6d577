/*
 * Checks how a thread condenses its messages: reactions into counts, new-bot announcements into
 * mentions, replies into one-line previews, and @-names into target bots. The projections receive
 * whole lists, because whether a message stays visible depends on its neighbours or on the message
 * it answers. Ids describe the role of each message or repeat a bot's name, so the expected lists
 * can be read without looking anything up.
 */
import type { MessageBlock } from '@wemblix/schema/thread';
import { aMessage } from '../testing';
import {
  hasMentionToken,
  inferHandoffTargetBotId,
  inferHandoffTargetName,
  parseMentionNames,
  resolveGroupTargetBotIds,
} from './botMentions';
import { projectBotMentions } from './createdBots';
import { projectMessageReactions } from './reactionReplies';
import { previewMessageText, replyLabel, replyLineText, replyMetadata } from './replyPreviews';

const text = (words: string): MessageBlock => ({ kind: 'text', text: words });
const idsOf = (messages: readonly { id: string }[]) => messages.map(({ id }) => id).join(' ');

describe('reactions', () => {
  // Sets no role, so it relies on `aMessage` defaulting to the user: reactions of other roles
  // aren't counted.
  const reply = (id: string, words: string, replyToMessageId: string) =>
    aMessage({ id, replyToMessageId, blocks: [text(words)] });

  test('are counted on the message that they answer', () => {
    // `early` precedes its target and still counts, since targets are collected before anything is
    // counted. `heart` and `to-itself` are reactions and so can't be targets, which keeps replies
    // to them visible. The blank in `with-blank` prevents an exact match with an emoji.
    const messages = [
      reply('early', '👍', 'bot'),
      aMessage({ id: 'bot', role: 'bot' }),
      reply('heart', '❤️', 'bot'),
      reply('again', '👍', 'bot'),
      reply('to-reaction', '👍', 'heart'),
      reply('with-blank', '👍 ', 'bot'),
      reply('to-unloaded', '👍', 'gone'),
      reply('to-itself', '👍', 'to-itself'),
    ];
    const { visibleMessages, reactions } = projectMessageReactions(messages);
    expect(idsOf(visibleMessages)).toBe('bot to-reaction with-blank to-unloaded to-itself');
    // Map order is part of the result: 👍 comes first because `early` used it first, and `again`
    // only raises its count to 2.
    expect([...(reactions.get('bot') ?? [])]).toEqual([
      ['👍', 2],
      ['❤️', 1],
    ]);
  });

  test('return the same list if there are none', () => {
    const messages = [aMessage()];
    // `toBe` compares identity: without reactions the input array itself must come back, not an
    // equal copy.
    expect(projectMessageReactions(messages).visibleMessages).toBe(messages);
  });
});

describe('announcements of new bots', () => {
  const created = (name: string): MessageBlock => ({
    kind: 'child_bot',
    botId: name,
    name,
    status: 'created',
  });
  const said = (id: string, blocks: MessageBlock[], botId = 'mira') =>
    aMessage({ id, role: 'bot', botId, blocks });
  const steps: MessageBlock = { kind: 'steps', steps: [{ label: 'Spawn bot', count: 1 }] };

  test('are folded into the next message of the same bot', () => {
    // The steps and progress in `tools` don't separate `a` and `b` from `prose`. Eve and Kim stay
    // announced on their own, as a message of another bot or of the user comes next; `late`
    // doesn't pick up Kim.
    const messages = [
      said('a', [created('Ana')]),
      said('tools', [steps, { kind: 'progress', text: 'Working', activity: true }]),
      said('b', [created('Ben'), created('Bo')]),
      said('prose', [text('Meet them.')]),
      said('unheard', [created('Eve')]),
      said('other', [text('Hi')], 'otto'),
      said('interrupted', [created('Kim')]),
      aMessage({ id: 'user' }),
      said('late', [text('So')]),
    ];
    const { visibleMessages, mentions, foldedInto } = projectBotMentions(messages);
    expect(idsOf(visibleMessages)).toBe('tools prose unheard other interrupted user late');
    // The mentions of both folded messages add up in thread order, and each folded id leads to the
    // message that took it in.
    expect([...mentions]).toEqual([['prose', [created('Ana'), created('Ben'), created('Bo')]]]);
    expect(Object.fromEntries(foldedInto)).toEqual({ a: 'prose', b: 'prose' });
  });
});

describe('mentions in a group', () => {
  // The names are chosen to be awkward: one is the beginning of another, one has characters
  // special to regular expressions, one isn't ASCII and one is blank.
  const members = ['Ann', 'Ann Lee', 'C++ (beta)', 'Zoë', ' '].map((name) => ({ id: name, name }));
  const all = members.map(({ id }) => id);

  test.each([
    ['@everyone hello', all],
    ['hello', all],
    ['hi @ann!', ['Ann']],
    ['@ANN LEE, @zoë', ['Ann Lee', 'Zoë']],
    ['me@ann and @Annika', all],
    ['@c++ (beta) go', ['C++ (beta)']],
  ])('%j is answered by %j', (words, targets) => {
    expect(resolveGroupTargetBotIds({ members, text: words })).toEqual(targets);
  });

  test('start with explicit mentions', () => {
    // `stranger` is dropped as it is no member, and Zoë isn't repeated although the text mentions
    // her too.
    const explicitMentions = ['Zoë', 'stranger'];
    expect(resolveGroupTargetBotIds({ members, explicitMentions, text: '@Ann @Zoë' })).toEqual([
      'Zoë',
      'Ann',
    ]);
  });

  test.each([
    ['Please hand this to @Nova', 'Nova'],
    ['I hand off to nova-2.', 'nova-2'],
    ['@Nova take it', 'Nova'],
    ['@Nova, look', undefined],
  ])('%j hands off to %s', (words, name) => {
    expect(inferHandoffTargetName(words)).toBe(name);
  });

  test('determine the target of a handoff', () => {
    const target = (words: string) => inferHandoffTargetBotId(words, members);
    // The name after "to" wins over the mention of Zoë. In the next case, "into" doesn't count as
    // "to", so the mention decides.
    expect(target('Over to Ann Lee, with @Zoë')).toBe('Ann');
    expect(target('@zoë please, into Ann')).toBe('Zoë');
    expect(target('nobody')).toBeUndefined();
    expect(hasMentionToken('@x', ' ')).toBe(false);
    expect(parseMentionNames('@Ann, @bo-2 @ann @-x')).toEqual(['ann', 'bo-2']);
  });
});

describe('reply previews', () => {
  const labels = { photo: 'Photo', attachment: 'Attachment', message: 'Message' };
  const image = { kind: 'image', artifactId: 'a', mimeType: 'image/png', name: 'cat.png' } as const;
  const file = { ...image, kind: 'file', name: '' } as const;

  // A quote that merely repeats the image's name gives way to the photo label, but only if the
  // answered message has no text: with `Look`, `cat.png` stays. Quotes have white space collapsed
  // but not trimmed, hence the outer blanks in the first result.
  test.each([
    ['  two\n lines ', 'x', undefined, ' two lines '],
    ['cat.png', '', image, 'Photo'],
    ['[image: cat.png]', null, image, 'Photo'],
    ['cat.png', 'Look', image, 'cat.png'],
    ['', 'First\r\nsecond', image, 'First'],
    [undefined, '', file, 'Attachment'],
    [undefined, '', { ...file, name: 'a.pdf' }, 'a.pdf'],
    [undefined, '', undefined, 'Attachment'],
  ])('quote %j of %j', (quote, words, attachment, label) => {
    expect(replyLabel(quote, words, attachment, labels)).toBe(label);
  });

  test('a message is summarized by its text, else by its attachment', () => {
    const preview = (role: 'bot' | 'user', ...blocks: MessageBlock[]) =>
      previewMessageText({ role, blocks }, labels);
    expect(preview('bot', text('**Done**'), image, text('now'))).toBe('Done now');
    expect(preview('user', text('**Done**'))).toBe('**Done**');
    // The image wins although the file comes first, because `replyAttachment` looks for any image
    // before it looks for files.
    expect(preview('user', { ...file, size: 1 }, image)).toBe('Photo');
    expect(preview('bot')).toBe('Message');
    expect(replyLineText(null, '', 'fallback\nmore')).toBe('fallback');
  });

  test('an update keeps omitted fields', () => {
    const known = {
      replyToMessageId: 'm1',
      replyQuote: 'old',
      replyPreview: { role: 'bot', text: 'Hi' } as const,
    };
    // An empty quote is still a string and replaces `old`, whereas a preview that fails the schema
    // counts as omitted.
    expect(replyMetadata({ replyQuote: '', replyPreview: { text: 'no role' } }, known)).toEqual({
      ...known,
      replyQuote: '',
    });
    // Null is a value of its own: it clears the preview instead of falling back to the known one.
    expect(replyMetadata({ replyPreview: null }, known).replyPreview).toBeNull();
  });
});
