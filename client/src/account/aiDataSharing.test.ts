/*
 * Checks how AI recipients are grouped by use, how their privacy links are deduplicated and which
 * placeholder replaces the list. The recipients come from one factory that names them all alike,
 * so their links can differ by URL alone.
 */
import type { AiRecipient } from '@wemblix/schema/account';

import { aiDataSharingPlaceholder, aiPrivacyLinks, groupAiRecipients } from './aiDataSharing';

const aRecipient = (key: string, use: AiRecipient['use'], privacyUrl?: string): AiRecipient => ({
  key,
  use,
  privacyUrl,
  name: 'Acme',
  detail: '',
  allowed: true,
});

test('groups services by use and lists each privacy policy once', () => {
  const memory = aRecipient('1', 'memory', 'https://acme.example/a');
  const model = aRecipient('2', 'model', 'https://acme.example/b');
  const again = aRecipient('3', 'model', 'https://acme.example/a');
  // The cast lets in a use outside the client's type. Its group must still come out, last,
  // although the recipient stands first in the input.
  const unknown = aRecipient('5', 'search' as 'memory');
  const recipients = [unknown, memory, model, again, aRecipient('4', 'memory')];
  expect(groupAiRecipients(recipients)).toEqual([
    { use: 'model', recipients: [model, again] },
    { use: 'memory', recipients: [memory, recipients[4]] },
    { use: 'search', recipients: [unknown] },
  ]);
  expect(aiPrivacyLinks(recipients).map(({ url }) => url)).toEqual([
    'https://acme.example/a',
    'https://acme.example/b',
  ]);
});

// The third row shows that a loaded status outweighs the failure flag.
test.each([
  [undefined, false, 'loading'],
  [undefined, true, 'failed'],
  [{ recipients: [] }, true, 'empty'],
  [{ recipients: [aRecipient('1', 'model')] }, false, undefined],
])('placeholder for %j, failed %s: %s', (status, failed, placeholder) => {
  expect(aiDataSharingPlaceholder(status, failed)).toBe(placeholder);
});
