/*
 * Renders `ChatMarkdown` and checks what a reader can see and do: open links, load images, tick
 * off tasks, scroll tables and view diagrams. Contexts supply what the surrounding screen would,
 * such as the link prompt, the long press handler and the diagram component. Alerts and opened
 * links are caught by spies that are cleared before each test. Diagrams draw in a WebView that
 * does nothing here, so the tests send its messages themselves and, for timeouts, move fake timers
 * forward.
 */
import { act, fireEvent, render, screen, userEvent, within } from '@testing-library/react-native';
import { DIAGRAM_TIMEOUT_MS } from '@wemblix/client/markdown';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';
import { Alert, Linking, Text } from 'react-native';

import { documentSays } from '../platform/testing/documentSays';
import { ChatMarkdown } from './chatMarkdown';
import { MermaidDiagram } from './diagramView';
import { MarkdownLinkPromptProvider } from './linkPrompt';
import {
  MarkdownLongPressContext,
  MermaidDiagramContext,
  RemoteImagesContext,
} from './markdownContexts';

/**
 * Jest lifts `jest.mock` above the other statements and lets its factory use outer variables only
 * if their names begin with `mock`. The factory reads them during rendering, when they have been
 * set.
 */
const mockNear = createObservableStore(true);
const mockUseNear = () => useSyncExternalStore(mockNear.subscribe, mockNear.getSnapshot);
jest.mock('../platform/nearWindow', () => ({ useNearWindow: () => [null, mockUseNear()] }));

const alert = jest.spyOn(Alert, 'alert').mockImplementation(() => {});
const opened = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
// Clearing removes the recorded calls but keeps the implementations, so nothing really opens.
beforeEach(() => {
  alert.mockClear();
  opened.mockClear();
});
/**
 * The timeout fires after the promise callbacks that are already waiting, and `act` applies the
 * updates they cause. It needs real timers, or it would never resolve.
 */
const flushPromises = () => act(() => new Promise((resolve) => setTimeout(resolve)));
const tap = async (text: string | RegExp) => {
  await fireEvent.press(screen.getByText(text));
  await flushPromises();
};

test('external links ask for confirmation, links to the own server open directly', async () => {
  const trustSite = jest.fn(async () => {});
  // The `trap` link lacks the slashes after its scheme, and `script` has a scheme that must not
  // open at all.
  const text = `[own](https://app.wemblix.example/a) [known](https://www.known.example)
[mail](mailto:a@b.example) [script](javascript:alert(1)) [trap](https:evil.example/x)`;
  await render(
    <MarkdownLinkPromptProvider
      appOrigin="https://app.wemblix.example"
      trustedSites={['known.example']}
      trustSite={trustSite}
    >
      <ChatMarkdown>{text}</ChatMarkdown>
    </MarkdownLinkPromptProvider>,
  );
  for (const link of ['own', 'known', 'mail', 'script']) await tap(link);
  expect(alert).not.toHaveBeenCalled();
  expect(opened.mock.calls.flat()).toEqual([
    'https://app.wemblix.example/a',
    'https://www.known.example/',
    'mailto:a@b.example',
  ]);

  // Like TalkBack, which clicks the text within the link.
  await fireEvent(screen.getByText('known'), 'clickCapture', { target: 1, currentTarget: 2 });
  await flushPromises();
  expect(opened).toHaveBeenLastCalledWith('https://www.known.example/');
  // Takes out the extra click, so that the count below remains at the three links opened first.
  opened.mock.calls.pop();

  // Resolved against the own server, this would be a relative path.
  await tap('trap');
  const [title, message, buttons] = alert.mock.lastCall!;
  expect([title, message]).toEqual([
    'Open external link?',
    'evil.example\n\nhttps://evil.example/x',
  ]);
  expect(buttons!.map(({ text }) => text)).toEqual(['Cancel', 'Always open evil.example', 'Open']);
  // Still three: the address must not open before a button is pressed.
  expect(opened).toHaveBeenCalledTimes(3);
  // The middle button does two things, which are both checked below: it opens the address and
  // remembers the site.
  buttons![1]!.onPress!();
  await flushPromises();
  expect(opened).toHaveBeenLastCalledWith('https://evil.example/x');
  expect(trustSite).toHaveBeenCalledWith('https://evil.example/x');
});

test('a remote image loads after a tap, not after a long press, and never within an unsafe link', async () => {
  // The three cases are an image on its own, one within a web link and one within a link whose
  // scheme is refused.
  const text = `![Cat](https://pics.example/cat.png)

[![Dog](https://pics.example/dog.png)](https://dogs.example)

[![Spy](https://pics.example/spy.png)](javascript:x)`;
  const longPress = jest.fn();
  const view = await render(
    <MarkdownLongPressContext value={longPress}>
      <ChatMarkdown>{text}</ChatMarkdown>
    </MarkdownLongPressContext>,
  );
  const placeholder = screen.getByRole('button', { name: 'Cat, pics.example' });
  // The long press must reach the handler from the context exactly once, and its release must not
  // count as the tap that loads the image.
  await userEvent.longPress(placeholder);
  expect(longPress).toHaveBeenCalledTimes(1);
  expect(screen.queryByLabelText('Cat')).toBeNull();
  expect(screen.getByText('dogs.example')).toBeOnTheScreen();
  await fireEvent.press(placeholder);
  expect(screen.getByLabelText('Cat')).toBeOnTheScreen();

  // With this context set, images load without a tap. `Spy` still appears as mere text, because of
  // the link around it.
  await view.rerender(
    <RemoteImagesContext value>
      <ChatMarkdown>{text}</ChatMarkdown>
    </RemoteImagesContext>,
  );
  expect(screen.getByLabelText('Dog')).toBeOnTheScreen();
  expect(screen.queryByLabelText('Spy')).toBeNull();
  expect(screen.getByText('Spy')).toBeOnTheScreen();
});

test('a link to a page opens it, also if its label contains an image', async () => {
  const openPage = jest.fn();
  // The labels are plain text, an image that isn't loaded, and an embedded image followed by text.
  // For `Plan`, the tap must open the page and not load the image.
  const text = `[Menu](page:menu) and

[![Plan](https://pics.example/plan.png)](page:plan)

[![Boat](data:image/png;base64,AA==) Trip](page:trip)`;
  await render(<ChatMarkdown onOpenPage={openPage}>{text}</ChatMarkdown>);
  for (const label of ['Menu', 'Plan', 'Trip']) await tap(label);
  expect(openPage.mock.calls).toEqual([['menu'], ['plan'], ['trip']]);
  expect(opened).not.toHaveBeenCalled();
});

test('renders mentions with the given function, and tasks as checkboxes', async () => {
  // Returning undefined leaves the mention to the default rendering, which is why `Bo` appears
  // below without an `@`.
  const renderMention = (id: string, name: string) =>
    id === 'ada' ? <Text>{`@${name}`}</Text> : undefined;
  const markdown = (text: string, streaming: boolean) => (
    <ChatMarkdown streaming={streaming} renderMention={renderMention}>
      {text}
    </ChatMarkdown>
  );
  // Starts with a text cut off in the middle of a task, as it is while streaming, and then
  // replaces it with the finished one.
  const view = await render(markdown('[Ada](wemblet-mention:ada)\n\n- [x] do', true));
  await view.rerender(
    markdown(
      '[Ada](wemblet-mention:ada)\n\n- [x] done\n- [ ] all\n  - part\n\n[Bo](wemblet-mention:bo)',
      false,
    ),
  );
  expect(screen.getByText('@Ada')).toBeOnTheScreen();
  expect(screen.getByText('Bo')).toBeOnTheScreen();
  expect(screen.getByRole('checkbox', { name: 'done' })).toBeChecked();
  // The nested list must stay accessible.
  const task = screen.getByRole('checkbox', { name: 'all' });
  expect(task).not.toBeChecked();
  // The nested item must lie outside the checkbox element, which would otherwise hide it from a
  // screen reader.
  expect(within(task).queryByText('part')).toBeNull();
});

test('reports a long press on a scrollable table', async () => {
  jest.useFakeTimers();
  const longPress = jest.fn();
  // Nine repetitions make a cell of 45 characters, wide enough to fit into 400 points but not into
  // 200.
  const table = `| ${'long '.repeat(9)} | b |\n|-|-|\n| c | d |`;
  await render(
    <MarkdownLongPressContext value={longPress}>
      <ChatMarkdown>{table}</ChatMarkdown>
    </MarkdownLongPressContext>,
  );
  // A function, because each layout changes the props and the element has to be looked up again.
  const scroller = () => screen.root!.queryAll(({ props }) => 'scrollEnabled' in props)[0]!;
  // No real layout takes place in a test, so the width is reported by hand to the element around
  // the scroller.
  const layout = (width: number) =>
    fireEvent(scroller().parent!, 'layout', { nativeEvent: { layout: { width } } });
  const touch = (event: string, pageX: number) =>
    fireEvent(screen.getByText('c'), event, { nativeEvent: { pageX, pageY: 0 } });

  await layout(400);
  expect(scroller().props.scrollEnabled).toBe(false);
  await layout(200);
  expect(scroller().props.scrollEnabled).toBe(true);
  await touch('responderGrant', 0);
  // The limit lies between these two gestures: moving by 6 points cancels the long press, moving
  // by 5 doesn't. Both then wait 600 ms, which is long enough for it to fire.
  await touch('responderMove', 6);
  jest.advanceTimersByTime(600);
  expect(longPress).not.toHaveBeenCalled();
  await touch('responderGrant', 0);
  await touch('responderMove', 5);
  jest.advanceTimersByTime(600);
  expect(longPress).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

const pages = () => screen.root!.queryAll(({ type }) => (type as string) === 'WebView');
/**
 * The default page is looked up at each call, so it is the first WebView that exists at that
 * moment.
 */
const sendMessage = (message: object, page = pages()[0]!) =>
  act(() => documentSays(page, JSON.stringify(message)));
const withDiagrams = (text: string, streaming = false) => (
  <MermaidDiagramContext value={MermaidDiagram}>
    <ChatMarkdown streaming={streaming}>{text}</ChatMarkdown>
  </MermaidDiagramContext>
);

test('shows a diagram as code while streaming and after an error', async () => {
  const text = '```mermaid\ngraph LR; a --> b\n```';
  const view = await render(withDiagrams(text, true));
  // An unfinished diagram couldn't be drawn, so no WebView may exist yet.
  expect(pages()).toEqual([]);
  await view.rerender(withDiagrams(text));
  expect(screen.getByText('mermaid')).toBeOnTheScreen();
  await sendMessage({ type: 'drawn', height: 120 });
  expect(screen.getByLabelText('Diagram')).toBeOnTheScreen();
  expect(screen.queryByText('mermaid')).toBeNull();
  // A failure after a successful drawing must also bring back the code and remove the page.
  await sendMessage({ type: 'failed' });
  expect(pages()).toEqual([]);
  expect(screen.getByText('mermaid')).toBeOnTheScreen();
});

test('renders three diagrams at a time, and none that is far out of view', async () => {
  jest.useFakeTimers();
  const text = Array.from({ length: 5 }, (_, at) => `\`\`\`mermaid\ngraph LR; a --> ${at}\n\`\`\``);
  await render(withDiagrams(text.join('\n\n')));
  expect(pages()).toHaveLength(3);
  await act(() => jest.advanceTimersByTime(DIAGRAM_TIMEOUT_MS - 1000));
  await sendMessage({ type: 'drawn', height: 120 });
  // A drawn diagram keeps its page but no longer counts towards the limit: one is drawn, and the
  // fourth joins the two still drawing.
  expect(pages()).toHaveLength(4);
  // The two oldest ones time out, the latest one continues.
  await act(() => jest.advanceTimersByTime(1000));
  // The second and third are gone and the fifth has started, which leaves the first, fourth and
  // fifth. The fourth has used only 1000 ms of its own time.
  expect(pages()).toHaveLength(3);

  await act(() => mockNear.set(false));
  expect(pages()).toEqual([]);
  const [placeholder] = screen.getByLabelText('Diagram').children;
  // The placeholder keeps the drawn height, so the text around it doesn't move when the page is
  // removed.
  expect(placeholder).toMatchObject({ props: { style: { height: 120 } } });
  await act(() => mockNear.set(true));
  expect(pages()).toHaveLength(3);
  jest.useRealTimers();
});

test('renders texts of any length and nesting depth', async () => {
  // The array becomes a single line of 168,891 characters.
  const code = JSON.stringify(Array.from({ length: 30_000 }, (_, index) => index));
  // Opens 2200 emphases before closing the first, so they nest 2200 levels deep. Code that calls
  // itself once per level could exhaust the stack here.
  const emphasis = `${'*a '.repeat(2200)}${'a* '.repeat(2200)}`;
  const text = `Numbers:\n\`\`\`json\n${code}\n\`\`\`\n${emphasis}`;
  const view = await render(<ChatMarkdown>{text}</ChatMarkdown>);
  expect(screen.getByText('Numbers:')).toBeOnTheScreen();
  expect(screen.getByText(code)).toBeOnTheScreen();

  const paragraphs = 'a\n\n'.repeat(30_000);
  await view.rerender(<ChatMarkdown>{paragraphs}</ChatMarkdown>);
  // By default, the query trims the text and collapses its white space. `String` leaves it as it
  // is, so this finds all 30,000 paragraphs as one unformatted text with its blank lines.
  expect(screen.getByText(paragraphs, { normalizer: String })).toBeOnTheScreen();
});

test('shows the plain text if rendering fails', async () => {
  // React logs errors thrown while rendering, which would clutter the output of a test that
  // expects one.
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const renderMention = () => {
    throw new Error('Broken');
  };
  const markdown = (text: string) => (
    <ChatMarkdown renderMention={renderMention}>{text}</ChatMarkdown>
  );
  const view = await render(markdown('Ask [Ada](wemblet-mention:ada)'));
  expect(screen.getByText('Ask [Ada](wemblet-mention:ada)')).toBeOnTheScreen();
  // A new text must be rendered afresh and not stay plain after the earlier error. It has no
  // mention, so the throwing function isn't called, and `her` is found without its asterisks.
  await view.rerender(markdown('Ask **her**'));
  expect(screen.getByText('her')).toBeOnTheScreen();
});
