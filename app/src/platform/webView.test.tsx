/*
 * Drives `DocumentWebView` by calling the handlers in its rendered props, as the native view
 * would, and watches `onMessage`, `onFailure` and whether the view is replaced. A reload changes
 * the view's `key`, so a new instance behind the same label means that the document was loaded
 * again. Two of the tests mock `Date.now` to control how closely the reloads follow each other.
 */
import { act, render, screen } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { documentSays } from './testing/documentSays';
import { DocumentWebView } from './webView';

test('receives messages only through its frame, and reloads a document that navigates away', async () => {
  const onMessage = jest.fn();
  const onFailure = jest.fn();
  await render(
    <DocumentWebView html="<p>Hi</p>" label="Page" onMessage={onMessage} onFailure={onFailure} />,
  );
  const page = () => screen.getByLabelText('Page');
  const start = page();
  expect(start.props.onShouldStartLoadWithRequest({ url: 'tel:112' })).toBe(false);

  // The first two both reach `handleReport` as null, since `readReport` turns invalid JSON into
  // null. The third is well-formed but has the wrong frame key.
  for (const data of ['reply', 'null', '{"frame":"guessed","message":"reply"}'])
    await act(() => start.props.onMessage({ nativeEvent: { url: 'null', data } }));
  expect(onMessage).not.toHaveBeenCalled();
  const leave = { nativeEvent: { url: 'https://evil.example/' } };
  await act(() => start.props.onLoadStart(leave));
  expect(page()).not.toBe(start);
  await act(() => documentSays(page(), 'back'));
  expect(onMessage.mock.calls).toEqual([['back']]);

  // A page may navigate away repeatedly after user actions, but not in quick succession.
  const clock = jest.spyOn(Date, 'now');
  for (let times = 1; times < 6; times += 1) {
    clock.mockReturnValue(Date.parse('2030-01-01') + times * 3000);
    await act(() => page().props.onLoadStart(leave));
  }
  expect(onFailure).not.toHaveBeenCalled();
  // The clock still stands at 15 seconds, so these come at the same instant as the fifth one
  // above.
  for (let times = 0; times < 3; times += 1) await act(() => page().props.onLoadStart(leave));
  expect(onFailure).toHaveBeenCalledTimes(1);
  clock.mockRestore();
});

test('stops reading the messages of a document that sends too many', async () => {
  const onFailure = jest.fn();
  await render(<DocumentWebView html="<p>Hi</p>" label="Page" onFailure={onFailure} />);
  const { onMessage } = screen.getByLabelText('Page').props;
  const sendMessage = () => onMessage({ nativeEvent: { data: '1' } });
  for (let times = 0; times < 100; times += 1) sendMessage();
  expect(onFailure).not.toHaveBeenCalled();
  for (let times = 0; times < 900; times += 1) sendMessage();
  expect(onFailure).toHaveBeenCalled();
});

test('stops reloading a document that the system terminates repeatedly in the foreground', async () => {
  const onFailure = jest.fn();
  await render(<DocumentWebView html="<p>Hi</p>" label="Page" onFailure={onFailure} />);
  const page = () => screen.getByLabelText('Page');
  const clock = jest.spyOn(Date, 'now').mockReturnValue(0);
  const terminate = async (minutesLater: number) => {
    const terminated = page();
    // Reads the mocked clock, so the minutes add up from call to call.
    clock.mockReturnValue(Date.now() + minutesLater * 60_000);
    await act(() => terminated.props.onRenderProcessGone({ nativeEvent: { didCrash: false } }));
    return page() !== terminated;
  };
  AppState.currentState = 'background';
  // In the background, `reloadCrashed` passes 0 instead of `CRASH_LOOP_MS`, so even simultaneous
  // terminations reload.
  for (let times = 0; times < 5; times += 1) expect(await terminate(0)).toBe(true);
  AppState.currentState = 'active';
  // These happen at minutes 60, 120, 180, 240, 241 and 242. The next one, at 243, is the fourth
  // within five minutes and no longer reloads.
  for (const minutes of [60, 60, 60, 60, 1, 1]) expect(await terminate(minutes)).toBe(true);
  expect(onFailure).not.toHaveBeenCalled();
  expect(await terminate(1)).toBe(false);
  expect(onFailure).toHaveBeenCalledTimes(1);
  clock.mockRestore();
});
