/*
 * Runs `moveUnsentToDrafts` against an outbox and drafts on a test disk. Helpers build outbox
 * entries from a short text and read a draft back by user and thread. The first test interrupts
 * the move and repeats it, to show that no message is lost or appended twice. The second lets file
 * writes fail and expects the texts to be offered for copying instead.
 */
import { renderHook } from '@testing-library/react-native';
import { File } from 'expo-file-system';

import { offerCopy } from '../outbox/offerCopy';
import { outboxDisk } from '../outbox/outboxDisk';
import { clearUnsentSends } from '../outbox/outboxRunner';
import { aPayload, SCOPE } from '../outbox/testing/outboxStory';
import type { UnsentSend, UnsentSendPayload } from '../outbox/unsentSend';
import { emptyDisk, stopAtEveryWrite } from '../platform/testing/failingDisk';
import { readComposerDraft, writeComposerDraft } from './composerDrafts';
import { moveUnsentToDrafts, useOpenComposer } from './openComposers';
import type { ComposerHandle } from './threadComposer';

jest.mock('../outbox/offerCopy', () => ({ offerCopy: jest.fn() }));

/**
 * The text doubles as `clientNonce`, so the entries of one test need different texts. `own` is
 * spread last and wins over the defaults; the callers set `userId` there.
 */
const unsent = (text: string, own: Partial<UnsentSend>, payload?: Partial<UnsentSendPayload>) => ({
  ...SCOPE,
  clientNonce: text,
  spaceId: 'space-home',
  artifactIds: new Map(),
  state: 'queued' as const,
  payload: { ...aPayload({ text, files: [], routines: [] }), ...payload },
  ...own,
});
const storeUnsent = (...entries: UnsentSend[]) =>
  outboxDisk.save(entries.map((entry) => outboxDisk.admit(entry)!));
const scopeOf = (userId: string, threadKey: string) => ({
  apiBase: SCOPE.apiBase,
  userId,
  threadKey,
});
const draftOf = (userId: string, threadKey: string) =>
  readComposerDraft(scopeOf(userId, threadKey)).text;

test('moves unsent messages to the drafts of their authors, wherever the app is terminated', async () => {
  const toMira = { initialBotTarget: 'mira', originThreadKey: 'mira' };
  const toTeam = { originThreadKey: 'team' };
  const plan = { id: 'plan', name: 'plan.pdf', mimeType: '', contentBase64: '', threadKey: '' };
  await stopAtEveryWrite({
    before() {
      writeComposerDraft(scopeOf('ada', 'bot:mira'), 'Typed', []);
      storeUnsent(
        unsent('One', { userId: 'ada' }, toMira),
        unsent('Two', { userId: 'ada', state: 'refused' }, { ...toMira, attachments: [plan] }),
        unsent('Three', { userId: 'bob' }, toTeam),
      );
    },
    // Moving has to come before clearing: if the app stops in between, the sends are still in the
    // outbox and can be moved again.
    work() {
      moveUnsentToDrafts();
      clearUnsentSends();
    },
    check(finished) {
      // The token is still stored, so the next start is rejected again and repeats this.
      if (!finished) moveUnsentToDrafts();
      // If the first run stopped once "One" was saved, the repeated one finds that line in the
      // draft, skips it and only appends "Two" with its file name.
      expect(draftOf('ada', 'bot:mira')).toBe('Typed\nOne\nTwo\nplan.pdf');
      expect(draftOf('bob', 'group:team')).toBe('Three');
      expect(draftOf('ada', 'group:team')).toBe('');
    },
  });
});

test('offers to copy unsent messages if the device is full, even if their chat is open', async () => {
  emptyDisk();
  const toMira = { initialBotTarget: 'mira', originThreadKey: 'mira' };
  storeUnsent(
    unsent('One', { userId: 'ada' }, toMira),
    unsent('Two', { userId: 'ada' }, { originThreadKey: 'team' }),
  );
  // Does nothing with the text, so "One" reaches the open composer but no stored draft, and counts
  // as unsaved.
  const insert = jest.fn();
  const composer = { current: { insert } as unknown as ComposerHandle };
  await renderHook(() => useOpenComposer(composer, scopeOf('ada', 'bot:mira')));
  const write = jest.spyOn(File.prototype, 'write').mockImplementation(() => {
    throw new Error('The device is full');
  });
  moveUnsentToDrafts();
  write.mockRestore();
  // Only the first chat has an open composer. "Two" belongs to another one, yet both texts end up
  // in a single offer.
  expect(insert).toHaveBeenCalledTimes(1);
  expect(offerCopy).toHaveBeenLastCalledWith('One\nTwo', expect.anything());
});
