/*
 * Checks that a preference changes in memory at once and that its record follows in the mocked
 * secure store. Each `aPreference` call creates separate state, like a new start of the app, while
 * the values remembered by secureStore are shared.
 */
import * as SecureStore from 'expo-secure-store';

import { deleteStored } from './secureStore';
import { createStoredPreference } from './storedPreference';

const store = jest.mocked(SecureStore);

const aPreference = (name = 'wemblet.call-sounds') =>
  createStoredPreference({
    name,
    // On is the default and is stored as no record, so only "0" reads as off.
    read: (stored) => stored !== '0',
    write: (on) => (on ? null : '0'),
  });

// Deleting through secureStore also resets its remembered value, which a deletion directly on the
// device would leave.
beforeEach(() => deleteStored('wemblet.call-sounds'));

test('applies a choice at once and restores it at the next start', async () => {
  const sounds = aPreference();
  const listener = jest.fn();
  sounds.subscribe(listener);
  const saved = sounds.save(false);
  expect(sounds.getSnapshot()).toBe(false);
  expect(listener).toHaveBeenCalledTimes(1);
  expect(await saved).toBe(true);

  const nextStart = aPreference();
  // Still the default: the read only starts with the subscription below.
  expect(nextStart.getSnapshot()).toBe(true);
  await new Promise<void>((resolve) => nextStart.subscribe(resolve));
  expect(nextStart.getSnapshot()).toBe(false);
  expect(await nextStart.save(true)).toBe(true);
  expect(await SecureStore.getItemAsync('wemblet.call-sounds')).toBeNull();
});

test('a choice made while the stored one is being read takes precedence', async () => {
  await aPreference().save(false);
  const sounds = aPreference();
  // This read would give false from the stored "0", but the save marks the value as chosen before
  // the read ends.
  const loading = sounds.load();
  await sounds.save(true);
  expect(await loading).toBe(true);
  expect(sounds.getSnapshot()).toBe(true);
});

test('stores the last of two quick choices, even if its write is faster', async () => {
  // If the deletion for `true` overtook this slow write, "0" would remain and the next load would
  // give false.
  store.setItemAsync.mockImplementationOnce(async (name, value) => {
    await new Promise((resolve) => setTimeout(resolve, 20));
    SecureStore.setItem(name, value);
  });
  const sounds = aPreference();
  await Promise.all([sounds.save(false), sounds.save(true)]);
  expect(await aPreference().load()).toBe(true);
});

test('applies a choice even if the device fails to store it', async () => {
  await SecureStore.setItemAsync('wemblet.other-sounds', '0');
  const sounds = aPreference('wemblet.other-sounds');
  const read = store.getItemAsync.getMockImplementation();
  // Rejects repeatedly, because secureStore tries a read three times before it gives up.
  store.getItemAsync.mockRejectedValue(new Error('locked'));
  expect(await sounds.load()).toBe(true);
  store.getItemAsync.mockImplementation(read);
  // The failed load isn't kept, so this one reads again and finds "0".
  expect(await sounds.load()).toBe(false);

  // A failed deletion writes an empty text instead, which reads as nothing stored.
  store.deleteItemAsync.mockRejectedValueOnce(new Error('locked'));
  expect(await sounds.save(true)).toBe(true);
  expect(await aPreference('wemblet.other-sounds').load()).toBe(true);

  store.setItemAsync.mockRejectedValueOnce(new Error('full'));
  // The result only tells whether the choice was stored; the snapshot changes regardless.
  expect(await sounds.save(false)).toBe(false);
  expect(sounds.getSnapshot()).toBe(false);
});
