/*
 * Tests the list of blocked senders against a mocked server and mocked alerts. List requests and
 * block or unblock calls share one mock, so the queued responses must be in the order in which the
 * code makes its calls. An alert without a queued answer returns undefined, which counts as
 * declining the undo.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { askInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { clearSessionCaches } from '../session/sessionHooks';
import {
  blockChannelSender,
  ensureBlockedSendersLoaded,
  useBlockedSenders,
  useSenderBlocked,
} from './blockedSenders';

jest.mock('../platform/alerts', () => ({ askInAlert: jest.fn(), showAlert: jest.fn() }));
jest.mock('../server/procedureCall', () => ({ rpc: jest.fn() }));
// rpcIn returns the same mock as rpc, whatever the space. It is looked up inside the function
// because jest.mock is hoisted above the imports.
jest.mock('../server/spaceCall', () => ({
  rpcIn: () => jest.requireMock('../server/procedureCall').rpc,
}));

const call = jest.mocked(rpc as (procedure: string) => Promise<unknown>);
const blocked = (...keys: string[]) => ({
  blocks: keys.map((targetKey) => ({ targetKind: 'sender', targetKey })),
});
beforeEach(() => {
  jest.clearAllMocks();
  // The blocked senders live in a module variable, which would otherwise carry over from one test
  // to the next.
  clearSessionCaches();
});

test('loads the list once, retries after an error, and keeps only senders', async () => {
  const { blocks } = blocked('sms:1');
  call.mockRejectedValueOnce(new Error('Away'));
  call.mockResolvedValueOnce({ blocks: [...blocks, { targetKind: 'user', targetKey: 'sms:2' }] });
  const { result } = await renderHook(() => {
    ensureBlockedSendersLoaded();
    return useBlockedSenders();
  });
  // The first render's request has failed by now and cleared its promise, so this call sends a
  // second one. The render that follows its success finds the promise still set, hence two calls
  // and not three.
  await act(async () => ensureBlockedSendersLoaded());
  await waitFor(() => expect([...result.current]).toEqual(['sms:1']));
  expect(call).toHaveBeenCalledTimes(2);
});

test('blocks a sender if the server has, even if the response was lost', async () => {
  const { result } = await renderHook(() => useSenderBlocked('sms', '1'));
  call.mockRejectedValueOnce(new Error('Away'));
  await act(() => blockChannelSender('sms', '1'));
  // Nothing is queued for the follow-up list request, so reading blocks from undefined throws;
  // load's error is swallowed and the key stays absent.
  expect(result.current).toBe(false);
  expect(showAlert).toHaveBeenCalledWith('Could not update the block');
  // The block call fails again, but now the list contains sms:1, so the sender counts as blocked
  // and the undo is offered.
  call.mockRejectedValueOnce(new Error('Away')).mockResolvedValueOnce(blocked('sms:1'));
  await act(() => blockChannelSender('sms', '1'));
  expect(askInAlert).toHaveBeenCalledWith(expect.objectContaining({ title: 'Blocked.' }));
  expect(result.current).toBe(true);
});

test('undoes a block, and offers it again after an error', async () => {
  const { result } = await renderHook(() => useSenderBlocked('sms', '1'));
  jest.mocked(askInAlert).mockResolvedValueOnce(true).mockResolvedValueOnce(true);
  // Calls in order: the block succeeds, the first undo fails and raises the alert, the second undo
  // succeeds. The loop asks again in between because the key is still in the set.
  call.mockResolvedValueOnce({ ok: true }).mockRejectedValueOnce(new Error('Away'));
  call.mockResolvedValueOnce({ ok: true });
  await act(() => blockChannelSender('sms', '1'));
  expect(showAlert).toHaveBeenCalledWith('Could not update the block');
  expect(call).toHaveBeenLastCalledWith('safety/unblock', {
    targetKind: 'sender',
    targetId: 'sms:1',
  });
  expect(result.current).toBe(false);
});

test('a block from an earlier session does not affect the next one', async () => {
  let answerLate = (_: unknown) => {};
  call.mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = resolve;
    }),
  );
  // Takes the pending promise from the queue at once, so the next queued response goes to the
  // block call.
  ensureBlockedSendersLoaded();
  call.mockResolvedValueOnce({ ok: true });
  await blockChannelSender('sms', '1');

  clearSessionCaches();
  call.mockResolvedValueOnce(blocked('sms:3'));
  const { result } = await renderHook(() => useBlockedSenders());
  await act(async () => ensureBlockedSendersLoaded());
  // The old list arrives after the session has changed and is added to the old record. Neither
  // sms:1 nor sms:2 may show up in the new one.
  await act(async () => answerLate(blocked('sms:2')));
  expect([...result.current]).toEqual(['sms:3']);
});
