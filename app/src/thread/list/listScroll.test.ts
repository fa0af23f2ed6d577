import { latestThreadRowKey } from '@wemblix/client/thread';
import { createThreadHistory } from '../history/threadHistory';
import { createThreadListScroll } from './listScroll';

test('marks a reply as unread while scrolled up, even if it is as tall as its streamed text', () => {
  const scroll = createThreadListScroll(createThreadHistory({ botId: 'bot-mira' }));
  scroll.expect(latestThreadRowKey('progress:run'), false);
  scroll.listHandlers.onContentSizeChange(400, 5000);
  const away = { nativeEvent: { contentOffset: { x: 0, y: 900 } } };
  scroll.listHandlers.onScrollBeginDrag();
  scroll.listHandlers.onScroll(away as Parameters<typeof scroll.listHandlers.onScroll>[0]);
  expect(scroll.state()).toEqual({ detached: true, unread: false });

  scroll.expect(latestThreadRowKey('reply'), false);
  expect(scroll.state()).toEqual({ detached: true, unread: true });
  scroll.stop();
});
