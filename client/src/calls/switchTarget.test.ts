/*
 * Checks which bot a spoken or typed request to switch chats selects, and that other sentences
 * select none.
 */
import { findSwitchTarget } from './switchTarget';

/**
 * "Twin" and "twin!" both become "twin" without punctuation, so asking for either is ambiguous.
 */
const bots = ['Writer', 'Anna Lee', 'The Clerk', 'Twin', 'twin!'].map((name) => ({ name }));

test.each([
  ['please switch me to the Writer', 'Writer'],
  ['Hey, could you put me through to anna lee?', 'Anna Lee'],
  ['connect me with anna please!', 'Anna Lee'],
  ['OK transfer the chat over to The Clerk.', 'The Clerk'],
  ['switch to Twin', undefined],
  ['switch to somebody else', undefined],
  ['I switched to Writer', undefined],
  ['switch the light on', undefined],
])('"%s" asks for %s', (text, name) => {
  expect(findSwitchTarget(text, bots)?.name).toBe(name);
});
