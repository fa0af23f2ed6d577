/*
 * Renders a chat with three cards to check their notes, their presses and the number of page
 * requests. Two cards show different versions of the same page, and the third shows a page that
 * the server no longer has. Only the server call, the router and the window check are mocked, so
 * the cards run with the real cache. The steps build on each other: the request counts add up from
 * the first render to the return of focus.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import type { PageDetail } from '@wemblix/schema/artifacts';
import { router, useIsFocused } from 'expo-router';
import { useChatOnScreen } from '../chats/chatOnScreen';
import { rpc } from '../server/procedureCall';
import { NewestPageCards, PageCard } from './pageCard';

jest.mock('expo-router', () => ({ router: { navigate: jest.fn() }, useIsFocused: jest.fn() }));
jest.mock('../server/procedureCall');
// Reports each card as near the window, so that it may load its page.
jest.mock('../platform/nearWindow', () => ({ useNearWindow: () => [null, true] }));

const page: PageDetail = {
  id: 'plan',
  title: 'Plan B',
  botId: 'bot-mira',
  groupId: null,
  visibility: 'private',
  currentVersion: 2,
  pinned: false,
  createdAt: '2026-01-01T00:00:00.000Z',
  updatedAt: '2026-01-01T00:00:00.000Z',
  version: 2,
  code: '',
  owner: { name: 'Ada', image: null },
  shareUrl: null,
};
/**
 * Knows a single page. For other IDs it fails with the code that makes a card show "Deleted".
 */
const read = (rpc as jest.Mock).mockImplementation(async (_name, { pageId }) => {
  if (pageId !== page.id) throw Object.assign(new Error('Gone'), { code: 'NOT_FOUND' });
  return page;
});

/**
 * The title differs from that of the loaded page, which shows whether a card uses its block or the
 * response.
 */
const block = (pageId: string, version: number) =>
  ({ kind: 'page', pageId, version, title: 'Plan A' }) as const;

/**
 * The newest card of `plan` is the one in message `m2` with version 2, so the card in `m1` is
 * outdated.
 */
const newest = new Map([['plan', 'm2:2']]);

function Chat({ isFocused }: { isFocused: boolean }) {
  (useIsFocused as jest.Mock).mockReturnValue(isFocused);
  useChatOnScreen();
  return (
    <NewestPageCards value={newest}>
      <PageCard block={block('plan', 1)} messageId="m1" />
      <PageCard block={block('plan', 2)} messageId="m2" />
      <PageCard block={block('lost', 1)} messageId="m3" />
    </NewestPageCards>
  );
}

test('cards show which of them is the latest, and refetch their page when the chat gains focus', async () => {
  const { rerender } = await render(<Chat isFocused />);
  await act(async () => {});
  const notes = () =>
    screen.getAllByText(/^(?:Page|Updated below|Deleted)$/).map(({ children }) => children[0]);
  expect(notes()).toEqual(['Updated below', 'Page', 'Deleted']);
  // Three cards need two requests, because both cards of `plan` share one.
  expect(read).toHaveBeenCalledTimes(2);

  await fireEvent.press(screen.getAllByRole('button', { name: 'Open Plan B' })[0]!);
  expect(router.navigate).toHaveBeenCalledWith({ pathname: '/page', params: { pageId: 'plan' } });
  // The deleted card keeps the title of its block and is disabled, so the count of navigations
  // stays at 1.
  await fireEvent.press(screen.getByRole('button', { name: 'Open Plan A' }));
  expect(router.navigate).toHaveBeenCalledTimes(1);

  await rerender(<Chat isFocused={false} />);
  expect(read).toHaveBeenCalledTimes(2);
  await rerender(<Chat isFocused />);
  await act(async () => {});
  // Losing focus sent nothing. The return adds one request for each of the two pages: 2 + 2 = 4.
  expect(read).toHaveBeenCalledTimes(4);
});
