import { act, render, screen } from '@testing-library/react-native';

import { documentSays } from './testing/documentSays';
import { DocumentWebView } from './webView';

test('a document is heard through its frame alone, and put back when it gets away', async () => {
  const heard = jest.fn();
  const fail = jest.fn();
  await render(
    <DocumentWebView html="<p>Hi</p>" label="Page" onMessage={heard} onFailure={fail} />,
  );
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
  // A page may leave again and again in answer to presses, but not by itself.
  const clock = jest.spyOn(Date, 'now');
  for (let times = 1; times < 6; times += 1) {
    clock.mockReturnValue(Date.parse('2030-01-01') + times * 3000);
    await act(() => page().props.onLoadStart(leave));
  }
  expect(fail).not.toHaveBeenCalled();
  for (let times = 0; times < 3; times += 1) await act(() => page().props.onLoadStart(leave));
  expect(fail).toHaveBeenCalledTimes(1);
  clock.mockRestore();
});

test('a document that talks without end is heard no more', async () => {
  const fail = jest.fn();
  await render(<DocumentWebView html="<p>Hi</p>" label="Page" onFailure={fail} />);
  const { onMessage } = screen.getByLabelText('Page').props;
  const say = () => onMessage({ nativeEvent: { data: '1' } });
  for (let times = 0; times < 100; times += 1) say();
  expect(fail).not.toHaveBeenCalled();
  for (let times = 0; times < 900; times += 1) say();
  expect(fail).toHaveBeenCalled();
});
