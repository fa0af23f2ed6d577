/*
 * Checks when a change may be sent again after its response was lost. Each row tracks a request,
 * optionally tracks a newer one, moves the clock and then asks the function returned for the first
 * request. The record of latest requests is shared by all rows and isn't cleared: a row's request
 * replaces an entry with the same key, and entries are compared by identity.
 */
import type { ProcedureName } from '@wemblix/schema/contract';

import { trackIdempotent } from '.';

type Request = [procedure: ProcedureName, input: object];

const allow: Request = ['approvalRules/set', { matchValue: 'mail', effect: 'allow' }];
const removeRule: Request = ['approvalRules/remove', { id: 'rule-1' }];
/**
 * One input has a URL and the other a site, so the two can't be matched by record. Either request
 * therefore undoes the other for all sites, while a second removal of another site leaves the
 * first one repeatable.
 */
const trust: Request = ['trustedLinkSites/trust', { url: 'https://shop.example/tea' }];
const distrust: Request = ['trustedLinkSites/remove', { site: 'shop.example' }];
const markUnread: Request = ['threads/markUnread', { botId: 'bot-otto', messageId: 'm1' }];
/**
 * The key consists of the procedure, conversation, record and field names, not the new value.
 * Making page-1 private thus replaces this request, but renaming it doesn't.
 */
const publish: Request = ['pages/setVisibility', { pageId: 'page-1', visibility: 'public' }];

const seconds = (count: number) => count * 1000;
/**
 * Starting at one hour lets the clock go back by an hour without a negative time: 3,600,000 -
 * 3,600,000 = 0, an age below zero.
 */
const hour = seconds(3600);

test.each<[isRetried: boolean, request: Request, newer?: Request, elapsed?: number]>([
  [true, allow],
  [false, allow, removeRule],
  [false, removeRule, allow],
  [true, allow, ['approvalRules/list', {}]],
  [false, trust, distrust],
  [false, distrust, trust],
  [true, distrust, ['trustedLinkSites/remove', { site: 'farm.example' }]],
  [false, ['aiConsent/revoke', { key: null }], ['aiConsent/allow', { keys: ['models'] }]],
  [true, ['aiConsent/revoke', { key: null }], ['aiConsent/status', {}]],
  [false, ['models/disconnect', { credentialId: 'c1' }], ['models/connect', { provider: 'tea' }]],
  [false, ['vault/remove', { name: 'key' }], ['vault/put', { destination: { name: 'key' } }]],
  [false, markUnread, ['threads/markRead', { botId: 'bot-otto' }]],
  [true, markUnread, ['threads/markRead', { botId: 'bot-mira' }]],
  [true, markUnread, ['threads/react', { botId: 'bot-otto', clientNonce: 'n' }]],
  // It would also mark messages as read that have arrived since.
  [false, ['threads/markRead', { botId: 'bot-otto' }]],
  [false, publish, ['pages/setVisibility', { pageId: 'page-1', visibility: 'private' }]],
  [true, publish, ['pages/setVisibility', { pageId: 'page-2', visibility: 'private' }]],
  [true, publish, ['pages/rename', { pageId: 'page-1', title: 'Tea' }]],
  [true, publish, undefined, seconds(14)],
  [false, publish, undefined, seconds(16)],
  // The clock may be adjusted while the device sleeps.
  [false, publish, undefined, -hour],
])('retries after a lost response: %s, for %j, then %j, %d ms later', (...story) => {
  const [isRetried, request, newer, elapsed = 0] = story;
  const now = jest.spyOn(Date, 'now').mockReturnValue(hour);
  const isRepeatable = trackIdempotent(...request);
  // Only the side effect matters here. Even a procedure that can't be retried itself, such as
  // vault/put, first deletes the opposite requests of the same conversation.
  if (newer) trackIdempotent(...newer);
  now.mockReturnValue(hour + elapsed);
  expect(isRepeatable()).toBe(isRetried);
  now.mockRestore();
});
