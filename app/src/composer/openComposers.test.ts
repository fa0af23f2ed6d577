import { outboxDisk } from '../outbox/outboxDisk';
import { clearUnsentSends } from '../outbox/outboxRunner';
import { aPayload, SCOPE } from '../outbox/testing/outboxStory';
import type { UnsentSend, UnsentSendPayload } from '../outbox/unsentSend';
import { stopAtEveryWrite } from '../platform/testing/failingDisk';
import { readComposerDraft, writeComposerDraft } from './composerDrafts';
import { moveUnsentToDrafts } from './openComposers';

const unsent = (text: string, own: Partial<UnsentSend>, payload?: Partial<UnsentSendPayload>) => ({
  ...SCOPE,
  clientNonce: text,
  artifactIds: new Map(),
  state: 'queued' as const,
  payload: { ...aPayload({ text, files: [], routines: [] }), ...payload },
  ...own,
});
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
      outboxDisk.save([
        unsent('One', { userId: 'ada' }, toMira),
        unsent('Two', { userId: 'ada', state: 'refused' }, { ...toMira, attachments: [plan] }),
        unsent('Three', { userId: 'bob' }, toTeam),
      ]);
    },
    work() {
      moveUnsentToDrafts();
      clearUnsentSends();
    },
    check(finished) {
      // The token is still stored, so the next start is rejected again and repeats this.
      if (!finished) moveUnsentToDrafts();
      expect(draftOf('ada', 'bot:mira')).toBe('Typed\nOne\nTwo\nplan.pdf');
      expect(draftOf('bob', 'group:team')).toBe('Three');
      expect(draftOf('ada', 'group:team')).toBe('');
    },
  });
});
