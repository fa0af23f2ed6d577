/*
 * Checks the rules for connecting chat apps and for handling automated senders in a shared
 * conversation. The first tests cover app names, connect options and the detection of a used link
 * code. The others follow a policy from its default through changes of mode and typed hours to the
 * limit on their number. The policy functions return their result, so tests can reuse the same
 * `policies` as a starting point.
 */
import type { AutomatedSenderPolicies } from '@wemblix/schema/spaces';
import {
  ambientValue,
  identityBots,
  isLinkUsed,
  listenMode,
  messagingConnectOptions,
  messagingProviderLabel,
  messagingProviderName,
  requireFewPolicies,
  roomAutomatedSenders,
  senderPolicy,
  withSenderMode,
  withTypedHours,
} from '.';

// A suffix needs at least one character, so "telegram-" stays as it is. "constructor" must not
// find the property that every plain object inherits.
test.each([
  ['telegram-eu', 'Telegram (eu)'],
  ['photon-work', 'iMessage (work)'],
  ['photon', 'iMessage (Photon)'],
  ['telegram-', 'telegram-'],
  ['constructor', 'constructor'],
])('names the provider %s %s', (provider, name) => {
  expect(messagingProviderName(provider)).toBe(name);
});

// "pigeon" is not one of the known networks, so the app's own name is used. Slack ignores the
// network altogether.
test("uses the network's name only for an app with several networks", () => {
  expect(messagingProviderLabel('sendblue', 'SMS')).toBe('SMS');
  expect(messagingProviderLabel('sendblue', 'pigeon')).toBe('iMessage');
  expect(messagingProviderLabel('slack', 'SMS')).toBe('Slack');
});

// Duplicates are dropped and the first position is kept. Slack is offered for installation even if
// it isn't among the providers, but only when installing is allowed; otherwise it is linked by a
// code.
test.each([
  [['whatsapp', 'slack', 'whatsapp'], false, 'whatsapp link, slack link'],
  [['slack', 'whatsapp'], true, 'slack install, whatsapp link'],
  [[], true, 'slack install'],
  [[], false, ''],
])('connect options for %j, can install %s: %s', (providers, canInstall, expected) => {
  const options = messagingConnectOptions(providers, canInstall);
  expect(options.map(({ provider, method }) => `${provider} ${method}`).join(', ')).toBe(expected);
});

test('a link code is used once its app is linked to the right bot', () => {
  const anIdentity = { id: 'old', provider: 'whatsapp', botId: 'mira', botName: '', address: '' };
  const before = [anIdentity, { ...anIdentity, id: 'other', botId: 'otto' }];
  const knownIdentityBots = identityBots(before);
  const own = { provider: 'whatsapp', botId: 'mira' };
  const link = { ...own, code: '1', expiresAt: '', knownIdentityBots };
  // The first identity stays unchanged and was already linked to the bot, so only the second one
  // can make the link count as used.
  const isUsed = (changes: Partial<typeof anIdentity>) =>
    isLinkUsed(link, [anIdentity, { ...anIdentity, ...changes }]);

  expect(isLinkUsed(link, before)).toBe(false);
  expect(isUsed({ id: 'new' })).toBe(true);
  // This identity was known before, but belonged to "otto". Its move to "mira" counts as use.
  expect(isUsed({ id: 'other' })).toBe(true);
  expect(isUsed({ id: 'new', provider: 'telegram' })).toBe(false);
  expect(isUsed({ id: 'new', botId: 'otto' })).toBe(false);
});

test('maps the listen mode of a conversation to the stored value and back', () => {
  const modes = [null, true, false].map(listenMode);
  expect(modes).toEqual(['inherit', 'listen', 'mentions']);
  expect(modes.map(ambientValue)).toEqual([null, true, false]);
});

const CI = { id: 'ci', name: 'Build server' };
const policies: AutomatedSenderPolicies = {
  ci: { name: 'Builds', mode: 'rollup', rollupHours: 24 },
  gone: { name: 'Alarm', mode: 'user' },
};

// The sender "ci" is stored as "Builds" but now called "Build server", and the current name wins.
// "gone" appears only in the policies and is still listed. The result is sorted by name, not by
// id.
test('lists each sender once, by its current name in the conversation', () => {
  const zoo = { id: 'zoo', name: 'Ape' };
  expect(roomAutomatedSenders(policies, [zoo, CI])).toEqual([
    { id: 'gone', name: 'Alarm' },
    zoo,
    CI,
  ]);
});

test('ignores senders by default, even one whose id is a built-in property', () => {
  const odd = { id: 'constructor', name: 'Odd' };
  expect(senderPolicy(policies, odd)).toEqual({ name: 'Odd', mode: 'ignore' });
  const hours = withSenderMode(policies, odd, 'rollup');
  expect(senderPolicy(hours, odd)).toEqual({ name: 'Odd', mode: 'rollup', rollupHours: 6 });
  // Choosing "rollup" again keeps the 24 hours already set instead of resetting them to the
  // default of 6.
  expect(senderPolicy(withSenderMode(policies, CI, 'rollup'), CI).rollupHours).toBe(24);
  // Any other mode drops the hours, and the stored name is updated to the current one.
  expect(withSenderMode(policies, CI, 'action')).toEqual({
    ...policies,
    ci: { name: 'Build server', mode: 'action' },
  });
});

// Hours are rounded, then limited to 1 through 720, which is 30 days. An empty text converts to 0
// and so becomes 1, while "soon" isn't a number and gets the default of 6.
test.each([
  ['0', 1],
  ['', 1],
  [' 12 ', 12],
  ['2.5', 3],
  ['1000', 720],
  ['soon', 6],
])('saves the typed hours "%s" as %i', (typed, rollupHours) => {
  const saved = withTypedHours(policies, [CI], new Map([['ci', typed]]));
  expect(saved.ci).toEqual({ name: 'Build server', mode: 'rollup', rollupHours });
});

// `toBe` requires the very same object: without a change, no copy is made.
test('discards typed hours if the sender has another mode', () => {
  const ignored = withSenderMode(policies, CI, 'ignore');
  expect(withTypedHours(ignored, [CI], new Map([['ci', '3']]))).toBe(ignored);
});

test('reports too many policies with a readable error', () => {
  const some = (count: number): AutomatedSenderPolicies =>
    Object.fromEntries(Array.from({ length: count }, (_, id) => [id, { name: 'A', mode: 'user' }]));
  // Exactly 50 policies are still accepted; the 51st causes the error.
  expect(() => requireFewPolicies(some(50))).not.toThrow();
  expect(() => requireFewPolicies(some(51))).toThrow('At most 50');
});
