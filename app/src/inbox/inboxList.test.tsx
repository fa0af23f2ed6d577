/*
 * Checks that a record which fails to render costs only its own row or tile. It renders a broken
 * group in the pinned strip and again as a row, next to two intact bots, and expects buttons for
 * the bots alone.
 */
import { render, screen } from '@testing-library/react-native';
import type { InboxItem } from '@wemblix/client/inbox';
import { aBot, aGroup } from '@wemblix/client/testing';
import { View } from 'react-native';

import { InboxListItem } from './inboxList';

/**
 * The callbacks are empty because the test renders the rows but presses nothing.
 */
const context = {
  ...{ day: 0, sharing: false, spaceBusy: false, spaceUncertain: false },
  ...{ openChat() {}, organizeChat() {}, runRowAction() {}, toggleCollapsed() {} },
  ...{ chooseInboxSpace() {}, confirmDeleteSpace() {}, deleteSection() {} },
};

test('an incomplete record does not affect other rows, pinned or not', async () => {
  // React logs render errors even when a boundary catches them, so the expected ones are silenced.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const { members: _, ...odd } = aGroup({ name: 'Odd' });
  // The cast hides the missing `members` from the compiler, as it would be with bad data at
  // runtime.
  const group = odd as ReturnType<typeof aGroup>;
  const pinned = aBot({ id: 'bot-otto', name: 'Otto' });
  const items: InboxItem[] = [
    {
      type: 'pinned',
      chats: [
        { kind: 'group', group },
        { kind: 'bot', bot: pinned },
      ],
    },
    { type: 'group', group },
    { type: 'bot', bot: aBot() },
  ];
  const list = items.map((item) => <InboxListItem key={item.type} item={item} {...context} />);
  await render(<View>{list}</View>);
  const names = screen.getAllByRole('button').map(({ props }) => props.accessibilityLabel);
  expect(names).toEqual(['Otto', expect.stringMatching(/^Mira/)]);
});
