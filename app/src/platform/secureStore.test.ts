/*
 * Checks what secureStore remembers of each record against a mocked device store. The tests change
 * the device directly with the synchronous `setItem`, which bypasses that memory, and then compare
 * both sides. Only the mocks' calls are cleared between tests, so remembered values carry over.
 */
import * as SecureStore from 'expo-secure-store';

import { deleteStored, readStored, writeStored } from './secureStore';

const device = jest.mocked(SecureStore);
const accesses = () =>
  [device.getItemAsync, device.setItemAsync, device.deleteItemAsync].map(
    ({ mock }) => mock.calls.length,
  );

beforeEach(() => jest.clearAllMocks());

test('decrypts a value once and writes only changes, but always deletes', async () => {
  SecureStore.setItem('token', 'old');
  expect(await Promise.all([readStored('token'), readStored('token')])).toEqual(['old', 'old']);
  await writeStored('token', 'old');
  // The second read runs after the first and finds the value known, and writing the known "old" is
  // skipped: one read, no write.
  expect(accesses()).toEqual([1, 0, 0]);
  for (const value of ['new', 'new']) await writeStored('token', value);
  expect([await readStored('token'), SecureStore.getItem('token')]).toEqual(['new', 'new']);
  for (let times = 0; times < 2; times += 1) await deleteStored('token');
  expect(await readStored('token')).toBeNull();
  expect(accesses()).toEqual([1, 1, 2]);
});

test('the last of several overlapping changes takes effect, even if its write is faster', async () => {
  SecureStore.setItem('space', 'first');
  const slow = () => new Promise((resolve) => setTimeout(resolve, 20));
  device.getItemAsync.mockImplementationOnce(async () => {
    await slow();
    return 'first';
  });
  device.setItemAsync.mockImplementationOnce(async (name, value) => {
    await slow();
    SecureStore.setItem(name, value);
  });
  const early = readStored('space');
  // The last value equals the stored one. Compared with "first" at the time of the call, its write
  // would be skipped and "second" would stay.
  const changes = [writeStored('space', 'second'), writeStored('space', 'first')];
  expect(await readStored('space')).toBe('first');
  await Promise.all([early, ...changes]);
  expect([await readStored('space'), SecureStore.getItem('space')]).toEqual(['first', 'first']);
});

test.each([
  ['write', () => writeStored('token', 'new'), device.setItemAsync],
  ['deletion', () => deleteStored('token'), device.deleteItemAsync],
])('after a failed %s, the value is unknown', async (_, change, access) => {
  await writeStored('token', 'old');
  // The record changes although the write or deletion fails, so neither the old nor the new value
  // can be assumed.
  access.mockImplementationOnce(async () => {
    SecureStore.setItem('token', 'half');
    throw new Error('full');
  });
  await expect(change()).rejects.toThrow('full');
  // Reaches the device only because the failure made "old" unknown again.
  await writeStored('token', 'old');
  expect(SecureStore.getItem('token')).toBe('old');

  access.mockRejectedValueOnce(new Error('full'));
  await expect(change()).rejects.toThrow('full');
  SecureStore.setItem('token', 'half');
  expect(await readStored('token')).toBe('half');
});
