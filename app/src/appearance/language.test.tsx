/*
 * Checks which language the app starts in, and what a switch does to the stored choice, to
 * components and to the layout direction. The device's languages and the app reload are mocked,
 * while choices go through the same store functions that the app uses.
 */
import { act, render, screen } from '@testing-library/react-native';
import { getActiveUiLocale } from '@wemblix/i18n';
import { reloadAppAsync } from 'expo';
import { getLocales, type Locale } from 'expo-localization';
import { I18nManager, Text } from 'react-native';

import { deleteStored, readStored, writeStored } from '../platform/secureStore';
import { bootstrapI18n, setUiLocale, useI18n } from './language';

const KEY = 'wemblet.uiLocale';
jest.mock('expo-localization', () => ({ getLocales: jest.fn() }));
jest.mock('expo', () => ({ ...jest.requireActual('expo'), reloadAppAsync: jest.fn() }));
/**
 * An empty tag gives an empty list, so the code under test has to do without a language from
 * `getLocales`.
 */
const deviceSpeaks = (languageTag: string) =>
  jest.mocked(getLocales).mockReturnValue((languageTag ? [{ languageTag }] : []) as [Locale]);

// A stored choice wins over the device. An unsupported one, such as `fr`, leads to English and not
// to the device's German.
test.each([
  ['pl', 'de-DE', 'pl'],
  [null, 'zh-Hant-HK', 'zh-TW'],
  [null, 'pt-BR', 'en'],
  ['fr', 'de-DE', 'en'],
  // Some devices report no language.
  ['pl', '', 'pl'],
])(
  'with the stored choice %s on a device in %s, the app starts in %s',
  async (stored, device, locale) => {
    // Without a stored choice, the key is deleted, since the row before may have left one.
    await (stored ? writeStored(KEY, stored) : deleteStored(KEY));
    deviceSpeaks(device);
    expect(await bootstrapI18n()).toBe(locale);
    expect(getActiveUiLocale()).toBe(locale);
    // Starting must not write: even the unsupported `fr` stays stored.
    expect(await readStored(KEY)).toBe(stored);
  },
);

/**
 * Collects the distinct `t` functions by identity.
 */
const translators = new Set();
function Language() {
  const { locale, t } = useI18n();
  translators.add(t);
  return <Text>{locale}</Text>;
}

test('applies and stores the last of two quick choices', async () => {
  await render(<Language />);
  // Both calls start before either is done. They run one after the other, so `ja` is applied and
  // stored last.
  await act(() => Promise.all([setUiLocale('de'), setUiLocale('ja')]));
  screen.getByText('ja');
  expect(await readStored(KEY)).toBe('ja');
  // A compiled component caches its texts until this function changes.
  expect(translators.size).toBeGreaterThan(1);
});

test('switches a right-to-left layout to left-to-right with a single reload', async () => {
  // Stays true for the whole test, so both switches below find the wrong direction and could ask
  // for a reload.
  jest.replaceProperty(I18nManager, 'isRTL', true);
  const allowed = jest.spyOn(I18nManager, 'allowRTL');
  const forced = jest.spyOn(I18nManager, 'forceRTL');
  // A rejected reload would permit another one.
  jest.mocked(reloadAppAsync).mockResolvedValue();
  await setUiLocale('en');
  await setUiLocale('de');
  // Both are needed: with only one, a right-to-left device ignores it, and the app reloads forever.
  expect(allowed).toHaveBeenLastCalledWith(false);
  expect(forced).toHaveBeenLastCalledWith(false);
  expect(reloadAppAsync).toHaveBeenCalledTimes(1);
});
