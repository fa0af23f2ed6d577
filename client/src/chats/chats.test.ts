/*
 * Checks which chat a notification or link opens, how a chat's space is matched with the selected
 * one, and what the saved inbox keeps. The route tables pair raw input with the expected route, or
 * null where no chat may open. The space tests go from the request to the outcome of a switch, and
 * then to the reset when focus returns.
 */
import { SpaceBotSchema, SpaceGroupSchema } from '@wemblix/schema/spaces';
import { aMe, aSpace } from '../testing';
import {
  LISTED_BOT_FIELDS,
  LISTED_GROUP_FIELDS,
  notificationOpenTarget,
  notificationOpenTargetFromLink,
  savedInbox,
  threadRouteId,
  threadRouteSpaceOnFocus,
  threadSpaceRequest,
  threadSpaceSwitchResult,
} from '.';

const thread = (params: object) => ({ pathname: '/thread', params });
const group = (params: object) => ({ pathname: '/group-thread', params });

// A plain key wins over its "wemblet." twin. The number 7 falls back to the twin, but a blank
// string doesn't: ' ' with the twin b2 gives null. A group id wins over a bot id, and the empty
// spaceId is left out.
test.each([
  [{ botId: ' b1 ', 'wemblet.botId': 'b2' }, thread({ botId: 'b1' })],
  [
    { botId: 7, 'wemblet.botId': 'b2', 'wemblet.name': 'Otto' },
    thread({ botId: 'b2', name: 'Otto' }),
  ],
  [
    { botId: 'b1', groupId: 'g1', threadId: 't1', spaceId: '', name: 'Launch' },
    group({ groupId: 'g1', threadId: 't1', name: 'Launch' }),
  ],
  [{ botId: ' ', 'wemblet.botId': 'b2' }, null],
  [{ threadId: 't1' }, null],
  [[{ botId: 'b1' }], null],
  [undefined, null],
])('the chat of a notification with %j', (data, route) => {
  expect(notificationOpenTarget(data)).toEqual(route);
});

// Here the path picks the kind of chat, so /thread ignores groupId=g1, unlike notification data.
// Of a repeated parameter the last counts: g1, then g2, gives g2.
test.each([
  ['wemblet://thread?botId=b1&groupId=g1&spaceId=s1', thread({ botId: 'b1', spaceId: 's1' })],
  ['wemblet:///group-thread/?groupId=g1&botId=b1&groupId=g2', group({ groupId: 'g2' })],
  ['wemblet://thread?groupId=g1', null],
  ['wemblet://account?botId=b1', null],
  ['https://thread/?botId=b1', null],
  ['thread?botId=b1', null],
])('the chat of the link %s', (link, route) => {
  expect(notificationOpenTargetFromLink(link)).toEqual(route);
});

test('each chat has its own route id', () => {
  expect(threadRouteId('thread', { botId: 'b1', threadId: 't1' })).toBe('["thread","b1"]');
  expect(threadRouteId('group-thread', { groupId: 'b1' })).toBe('["group-thread","b1"]');
  // A repeated route parameter arrives as an array, which gives no id.
  expect(threadRouteId('thread', { botId: ['b1'] })).toBeUndefined();
});

test.each([
  [undefined, { action: 'show' }],
  ['home', { action: 'show' }],
  [[[' studio ']], { action: 'switch', spaceId: 'studio' }],
  [['home', 'studio'], { action: 'unavailable' }],
  ['  ', { action: 'unavailable' }],
])('opening a chat of the space %j while "home" is selected', (param, request) => {
  expect(threadSpaceRequest(param, 'home')).toEqual(request);
});

test('a space switch must end in the requested space, and is retried on focus', () => {
  expect(threadSpaceSwitchResult('studio', true, 'studio')).toBe('ready');
  expect(threadSpaceSwitchResult('studio', true, 'home')).toBe('failed');
  expect(threadSpaceSwitchResult('studio', false, 'studio')).toBe('failed');

  const failed = {
    focused: true,
    appliedFocus: true,
    activeSpaceId: 'home',
    liveSpaceId: 'studio',
    switchFailed: true,
  };
  // Without a change of focus, the very same object must come back, hence toBe instead of toEqual.
  expect(threadRouteSpaceOnFocus(failed)).toBe(failed);
  const left = threadRouteSpaceOnFocus({ ...failed, focused: false });
  expect(left).toMatchObject({ appliedFocus: false, activeSpaceId: 'home', switchFailed: true });
  expect(threadRouteSpaceOnFocus({ ...left, focused: true })).toMatchObject({
    activeSpaceId: 'studio',
    switchFailed: false,
  });
});

test.each([
  ['LISTED_BOT_FIELDS', LISTED_BOT_FIELDS, SpaceBotSchema],
  ['LISTED_GROUP_FIELDS', LISTED_GROUP_FIELDS, SpaceGroupSchema],
])('%s matches its schema', (_, fields, schema) => {
  // Saving copies just the listed fields, so a schema field missing from the list would be lost
  // offline. Sorting makes the order irrelevant.
  expect([...fields].sort()).toEqual(Object.keys(schema.entries).sort());
});

test('the saved inbox contains the selected space, even if there are too many', () => {
  const ids = Array.from({ length: 50 }, (_, index) => `space-${index}`);
  const { spaces } = savedInbox(
    ids.map((id) => aSpace({ id })),
    aMe(),
    undefined,
    'space-45',
  );
  // Places 0 to 39 fit the limit, and the selected space at place 45 is added as a 41st.
  expect(spaces.map(({ id }) => id)).toEqual([...ids.slice(0, 40), 'space-45']);
});
