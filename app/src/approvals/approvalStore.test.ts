/** @jest-environment node */
import type { LocalServer } from '../../../localServer/src';
import { presentAlert } from '../platform/alertDialog';
import { signedInServer } from '../server/testing/realServer';
import { createApprovalStore } from './approvalStore';

jest.mock('../platform/alertDialog', () => ({ presentAlert: jest.fn(async () => 0) }));

let server: LocalServer;
let approvals: ReturnType<typeof createApprovalStore>;
beforeEach(async () => {
  server = await signedInServer();
  approvals = createApprovalStore({ scope: 'account' });
  await approvals.load();
});
afterEach(() => server.stop());

const mode = () => approvals.getSnapshot().settings?.mode;
/**
 * Counts reads of the mode since the server started, so the load in `beforeEach` is already one of
 * them.
 */
const loads = () => server.requests.filter(({ path }) => path === 'autoReview/get').length;

test('no load takes a chosen mode back, whether it began before or while it was saved', async () => {
  expect(approvals.getSnapshot()).toMatchObject({ ruleCount: 4, settings: { mode: 'ask' } });
  const answers = ['autoReview/get', 'autoReview/set'].map(server.holdAnswers);
  const earlier = approvals.load();
  const saved = approvals.setMode('never');
  // A save is pending, so this sends no request and just notes that a reload is wanted.
  await approvals.load();
  // Ignored because of the pending save, which is why the mode ends as "never".
  await approvals.setMode('auto');
  for (const answer of answers) answer();
  await Promise.all([earlier, saved]);
  expect(mode()).toBe('never');
  // The load in `beforeEach`, the earlier one, and the reload that follows the save.
  expect(loads()).toBe(3);
});

test('a mode that could not be saved goes back, with a word about it and a look at the server', async () => {
  // The server saves the mode but its answer is lost. The store then reads the mode, finds "auto",
  // and counts the change as saved.
  server.failNext('autoReview/set', 'cutAfter');
  await approvals.setMode('auto');
  expect(mode()).toBe('auto');
  expect(presentAlert).not.toHaveBeenCalled();
  await approvals.setMode('ask');

  server.failNext('autoReview/set', { status: 400 });
  await approvals.setMode('never');
  expect(mode()).toBe('ask');
  // The load in `beforeEach`, the check after the lost answer, and the reload after the refused
  // save.
  expect(loads()).toBe(3);
  expect(presentAlert).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Could not save that preference' }),
  );
});

test('settings that are no longer in use stay away', async () => {
  const answer = server.holdAnswers('autoReview/set');
  const saved = approvals.setMode('never');
  // Clearing raises the epoch, so the answer released next can end the pending state but can't
  // bring settings back.
  approvals.clear();
  answer();
  await saved;
  expect(approvals.getSnapshot()).toMatchObject({ ruleCount: 0, pending: false });
  expect(mode()).toBeUndefined();
});
