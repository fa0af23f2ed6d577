import { act, render, screen } from '@testing-library/react-native';

import { documentSays } from './testing/documentSays';
import { DocumentWebView } from './webView';

test('a document is heard through its frame alone, and put back when it gets away', async () => {
  const heard = jest.fn();
  await render(<DocumentWebView html="<p>Hi</p>" label="Page" onMessage={heard} />);
  const page = () => screen.getByLabelText('Page');
  const start = page();
  expect(start.props.onShouldStartLoadWithRequest({ url: 'tel:112' })).toBe(false);

  for (const data of ['reply', 'null', '{"frame":"guessed","message":"reply"}'])
    await act(() => start.props.onMessage({ nativeEvent: { url: 'null', data } }));
  expect(heard).not.toHaveBeenCalled();
  const leave = { nativeEvent: { url: 'https://evil.example/' } };
  await act(() => start.props.onLoadStart(leave));
  expect(page()).not.toBe(start);
  await act(() => documentSays(page(), 'back'));
  expect(heard.mock.calls).toEqual([['back']]);

  // The system may end a page any number of times.
  for (let times = 0; times < 5; times += 1) {
    const lost = page();
    await act(() => lost.props.onRenderProcessGone({ nativeEvent: { didCrash: false } }));
    expect(page()).not.toBe(lost);
    expect(page().props.source.html).toContain('Hi');
  }
  for (let times = 0; times < 3; times += 1) await act(() => page().props.onLoadStart(leave));
  expect(page().props.source.html).not.toContain('Hi');
});
