import { act, render, screen } from '@testing-library/react-native';

import { DocumentWebView } from './webView';

test('a document that gets away is put back, and unheard meanwhile', async () => {
  const heard = jest.fn();
  await render(<DocumentWebView html="<p>Hi</p>" label="Page" onMessage={heard} />);
  const page = () => screen.getByLabelText('Page');
  const start = page();
  expect(start.props.onShouldStartLoadWithRequest({ url: 'tel:112' })).toBe(false);

  const elsewhere = { url: 'https://evil.example/', data: '{"type":"reply"}' };
  start.props.onMessage({ nativeEvent: elsewhere });
  expect(heard).not.toHaveBeenCalled();
  await act(() => start.props.onLoadStart({ nativeEvent: elsewhere }));
  expect(page()).not.toBe(start);

  page().props.onMessage({ nativeEvent: { url: 'about:blank', data: 'back' } });
  expect(heard.mock.calls).toEqual([['back']]);

  for (let times = 0; times < 3; times += 1) {
    await act(() => page().props.onLoadStart({ nativeEvent: elsewhere }));
  }
  expect(screen.queryByLabelText('Page')).toBeNull();
});
