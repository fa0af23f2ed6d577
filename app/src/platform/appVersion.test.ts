/*
 * Checks the labels for the running update and the native version, mainly where parts are missing
 * or blank. Each update case overrides some fields of one complete over-the-air update.
 */
import { t } from '@wemblix/i18n';

import { formatNativeVersionLabel, formatUpdateLabel, resolveUpdateIdentity } from './appVersion';

/**
 * The time is 04:30 UTC on the next day, so labels show 2026-01-03. The spaces around the channel
 * must be trimmed.
 */
const running = {
  isEnabled: true,
  isEmbeddedLaunch: false,
  updateId: 'AB12CD34-0000-4000-8000-000000000000',
  channel: ' production ',
  createdAt: new Date('2026-01-02T23:30:00-05:00'),
};

test.each([
  [{}, 'production ab12cd34, 2026-01-03'],
  [{ createdAt: new Date('never') }, 'production ab12cd34'],
  [{ channel: ' ' }, 'OTA ab12cd34, 2026-01-03'],
  [{ channel: null, createdAt: null }, 'OTA ab12cd34'],
  [{ updateId: ' ' }, 'Embedded'],
  [{ isEmbeddedLaunch: true }, 'Embedded'],
  [{ isEnabled: false }, 'Embedded'],
])('the running update %j', (change, label) => {
  expect(formatUpdateLabel(resolveUpdateIdentity({ ...running, ...change }), t)).toBe(label);
});

test.each([
  ['1.0.91', '42', '1.0.91 (42)'],
  ['1.0.91', ' ', '1.0.91'],
  [null, '42', '42'],
  [null, null, null],
])('version %s, build %s', (version, build, label) => {
  expect(formatNativeVersionLabel(version, build)).toBe(label);
});
