/*
 * Checks the order, grouping and defaults of the message menu, using the symbol names as labels.
 */
import { buildMessageContextMenu, messageMenuReaction, messageMenuSymbols } from './contextMenu';

test('builds a native context menu', () => {
  const labels = Object.fromEntries(messageMenuSymbols.map((key) => [key, key])) as Parameters<
    typeof buildMessageContextMenu
  >[0]['labels'];
  const menu = buildMessageContextMenu({
    labels,
    include: { unread: true, react: true, speak: true },
  });
  // The order is fixed by the builder, not by include. Reply and copy appear without being
  // requested.
  expect(menu.map(({ id }) => id)).toEqual(['reply', 'unread', 'copy', 'react', 'secondary']);
  expect(menu[4]).toMatchObject({ displayInline: true, subactions: [{ id: 'speak' }] });
  expect(messageMenuReaction(menu[3]!.subactions![0]!.id)).toBe('👍');
  expect(buildMessageContextMenu({ labels, include: { reply: false } })).toHaveLength(1);
});
