/*
 * Runs share events through the reducer, starting from a page shared by link, and checks the link
 * handed out as well as the state after success, failure and late answers.
 */
import { type PageShareEvent, pageShareLink, pageShareState, reducePageShare } from './shareState';

const shareUrl = 'https://server.example/p/plan';
const shared = pageShareState({ visibility: 'link', shareUrl });
const after = (...events: PageShareEvent[]) => events.reduce(reducePageShare, shared);
const hide: PageShareEvent = { type: 'choose', visibility: 'private' };

test('the link is gone as soon as the page is to be private', () => {
  expect(pageShareLink(shared)).toBe(shareUrl);
  expect(pageShareLink(after(hide))).toBeNull();
  // Choosing what already applies returns the very same state object.
  expect(after({ type: 'choose', visibility: 'link' })).toBe(shared);
  const hidden = after(hide, { type: 'saved', visibility: 'private', shareUrl: null });
  expect(hidden).toEqual(pageShareState({ visibility: 'private', shareUrl: null }));
});

test('a change that failed leaves what the server has', () => {
  const actual = { visibility: 'link', shareUrl } as const;
  expect(after(hide, { type: 'failed', visibility: 'private', actual })).toEqual({
    ...shared,
    error: true,
  });
  // When the page could not be read again, its visibility is unknown, so null replaces the earlier
  // value.
  const unknown = after(hide, { type: 'failed', visibility: 'private', actual: null });
  expect(unknown).toMatchObject({ visibility: null, error: true });
  // Either choice can still be made.
  expect(reducePageShare(unknown, hide).pending).toBe('private');
});

test('an answer to an earlier change counts for nothing', () => {
  // The pending choice is private, so answers about "link" do not match it and must leave the
  // state object untouched.
  const pending = after(hide);
  for (const type of ['saved', 'failed'] as const)
    expect(reducePageShare(pending, { type, visibility: 'link', shareUrl, actual: null })).toBe(
      pending,
    );
});
