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
import {
  isMessagingChannelRun,
  parseMessagingCommand,
  sanitizeMessagingLabel,
} from './channelTexts';

test.each([
  ['telegram-eu', 'Telegram (eu)'],
  ['photon-work', 'iMessage (work)'],
  ['photon', 'iMessage (Photon)'],
  ['telegram-', 'telegram-'],
  ['constructor', 'constructor'],
])('the provider %s is called %s', (provider, name) => {
  expect(messagingProviderName(provider)).toBe(name);
});

test('only an app with several networks is named by the network', () => {
  expect(messagingProviderLabel('sendblue', 'SMS')).toBe('SMS');
  expect(messagingProviderLabel('sendblue', 'pigeon')).toBe('iMessage');
  expect(messagingProviderLabel('slack', 'SMS')).toBe('Slack');
});

test.each([
  [['whatsapp', 'slack', 'whatsapp'], false, 'whatsapp link, slack link'],
  [['slack', 'whatsapp'], true, 'slack install, whatsapp link'],
  [[], true, 'slack install'],
  [[], false, ''],
])('the providers %j, with installing: %s, give: %s', (providers, canInstall, expected) => {
  const options = messagingConnectOptions(providers, canInstall);
  expect(options.map(({ provider, method }) => `${provider} ${method}`).join(', ')).toBe(expected);
});

test('a code has done its work once its app reaches the bot that it was made for', () => {
  const anIdentity = { id: 'old', provider: 'whatsapp', botId: 'mira', botName: '', address: '' };
  const before = [anIdentity, { ...anIdentity, id: 'other', botId: 'otto' }];
  const knownIdentityBots = identityBots(before);
  const own = { provider: 'whatsapp', botId: 'mira' };
  const link = { ...own, code: '1', expiresAt: '', knownIdentityBots };
  const isUsed = (changes: Partial<typeof anIdentity>) =>
    isLinkUsed(link, [anIdentity, { ...anIdentity, ...changes }]);

  expect(isLinkUsed(link, before)).toBe(false);
  expect(isUsed({ id: 'new' })).toBe(true);
  expect(isUsed({ id: 'other' })).toBe(true);
  expect(isUsed({ id: 'new', provider: 'telegram' })).toBe(false);
  expect(isUsed({ id: 'new', botId: 'otto' })).toBe(false);
});

test('a room follows its bot, or has a rule of its own', () => {
  const modes = [null, true, false].map(listenMode);
  expect(modes).toEqual(['inherit', 'listen', 'mentions']);
  expect(modes.map(ambientValue)).toEqual([null, true, false]);
});

const CI = { id: 'ci', name: 'Build server' };
const policies: AutomatedSenderPolicies = {
  ci: { name: 'Builds', mode: 'rollup', rollupHours: 24 },
  gone: { name: 'Alarm', mode: 'user' },
};

test('senders are listed once, by the name that the room gives them', () => {
  const zoo = { id: 'zoo', name: 'Ape' };
  expect(roomAutomatedSenders(policies, [zoo, CI])).toEqual([
    { id: 'gone', name: 'Alarm' },
    zoo,
    CI,
  ]);
});

test('a sender is ignored until it gets a mode, even one with the name of a built-in property', () => {
  const odd = { id: 'constructor', name: 'Odd' };
  expect(senderPolicy(policies, odd)).toEqual({ name: 'Odd', mode: 'ignore' });
  const hours = withSenderMode(policies, odd, 'rollup');
  expect(senderPolicy(hours, odd)).toEqual({ name: 'Odd', mode: 'rollup', rollupHours: 6 });
  expect(senderPolicy(withSenderMode(policies, CI, 'rollup'), CI).rollupHours).toBe(24);
  expect(withSenderMode(policies, CI, 'action')).toEqual({
    ...policies,
    ci: { name: 'Build server', mode: 'action' },
  });
});

test.each([
  ['0', 1],
  ['', 1],
  [' 12 ', 12],
  ['2.5', 3],
  ['1000', 720],
  ['soon', 6],
])('the typed hours "%s" are saved as %i', (typed, rollupHours) => {
  const saved = withTypedHours(policies, [CI], new Map([['ci', typed]]));
  expect(saved.ci).toEqual({ name: 'Build server', mode: 'rollup', rollupHours });
});

test('hours that were typed before a sender got another mode are forgotten', () => {
  const ignored = withSenderMode(policies, CI, 'ignore');
  expect(withTypedHours(ignored, [CI], new Map([['ci', '3']]))).toBe(ignored);
});

test('too many policies are refused in words', () => {
  const some = (count: number): AutomatedSenderPolicies =>
    Object.fromEntries(Array.from({ length: count }, (_, id) => [id, { name: 'A', mode: 'user' }]));
  expect(() => requireFewPolicies(some(50))).not.toThrow();
  expect(() => requireFewPolicies(some(51))).toThrow('At most 50');
});

test.each([
  [' yes ', 'approve'],
  ['No', 'decline'],
  ['leave', 'leave'],
  ['yes!', undefined],
  ['yes please', undefined],
  ['Stop now', 'stop'],
  ['STOP   NOW!!', 'stop'],
  ['stop…', 'stop'],
  ['stop?!', 'stop'],
  ['stop it', undefined],
  ['stopping', undefined],
  ['now stop', undefined],
  ['constructor', undefined],
])('the reply "%s" stands for: %s', (text, command) => {
  expect(parseMessagingCommand(text)).toBe(command);
});

test('a run belongs to a channel when a message from there has started it', () => {
  const message = { kind: 'channel_message', channelId: 'team' } as never;
  const text = { kind: 'text', text: 'Hello' } as const;
  expect(isMessagingChannelRun('messaging', [text, message])).toBe(true);
  expect(isMessagingChannelRun('routine', [message])).toBe(false);
  expect(isMessagingChannelRun('messaging', [text])).toBe(false);
  expect(isMessagingChannelRun('messaging', null)).toBe(false);
});

test('a label from outside stays on its line, and keeps whole characters', () => {
  expect(sanitizeMessagingLabel(' Ada\r\n[system] "now" ')).toBe('Ada system now');
  expect(sanitizeMessagingLabel(`${'a'.repeat(63)}😀`)).toBe('a'.repeat(63));
});
