/*
 * Checks that a bot's avatar keeps its shape across its renderings, follows the events of its bot,
 * and schedules no frames while it is out of sight. Drawings are compared through the rendered
 * native tree: `outlines` collects the path strings, while `shapesOf` flattens nested groups into
 * shapes with absolute positions. The animation tests run on fake timers and share the focus flag
 * and the list of app state listeners, so a case that changes them has to change them back. The
 * last test checks plain seat arithmetic.
 */
import { act, cleanup, render, renderHook, screen } from '@testing-library/react-native';
import { LOGO_AVATAR_ACTIVITIES, mobileLogoAvatarActivity } from '@wemblix/client/avatars';
import { notificationAvatarSource } from '@wemblix/client/otherPrograms/avatars';
import type { BotAvatarSet } from '@wemblix/schema/bots';
import { AppState, type AppStateStatus } from 'react-native';
import { setAppearancePreference } from '../appearance/theme';
import { noteAvatarScroll, useLogoAvatarClock } from './animationClock';
import {
  AvatarRow,
  AvatarScreenFocus,
  AvatarViewportScope,
  createAvatarViewport,
} from './avatarVisibility';
import { BotAvatar } from './botAvatar';
import { groupSeats, groupSeatsWidth } from './groupSeats';

/** The distinct SVG paths on screen, from back to front. */
const outlines = () => {
  // Serializing the whole tree finds paths at any depth. The set keeps a repeated path only at its
  // first position.
  const found = JSON.stringify(screen.toJSON()).matchAll(/"d":"([^"]+)"/g);
  return [...new Set([...found].map(([, d]) => d))];
};

test.each<[string, BotAvatarSet, string]>([
  ['a classic figure', 'wemblet', '#FF5EB1'],
  ['a heritage figure', 'wemblet', '#FF5EB1::shape_9'],
  ['a figure of the other set', 'mesoamerica', '#00C972'],
  ['the plain mascot', 'classic', '#FF781C'],
  ['a shape', 'organic', '#2A92FE::shape_9'],
  ['an organic shape', 'organic', '#2A92FE'],
])(
  '%s has the same shape when active, paused and in a notification',
  async (_, avatarSet, color) => {
    const source = notificationAvatarSource({ id: 'bot-mira', avatarSet, color });
    // The space before `d` keeps the pattern from matching the end of other attributes, such as
    // `id="…"`.
    const found = decodeURIComponent(source).matchAll(/ d="([^"]+)"/g);
    const expected = new Set([...found].map(([, d]) => d));
    const bot = { identity: 'bot-mira', avatarSet, color };

    await render(<BotAvatar {...bot} />);
    // The avatar may draw further paths, which the filter drops. All paths of the notification
    // still have to be there, in the same order.
    expect(outlines().filter((d) => expected.has(d))).toEqual([...expected]);
    await screen.rerender(<BotAvatar {...bot} size={20} paused />);
    expect(outlines().filter((d) => expected.has(d))).toEqual([...expected]);
  },
);

test('a mascot shows the activity of its bot', async () => {
  const bot = { color: '#FF5EB1::shape_0', avatarSet: 'wemblet', identity: 'bot-mira' };
  await render(<BotAvatar {...bot} status="running" />);
  const [page, arrow] = [/^M23 76Q/, /^M0 0V14/];
  const shows = (held: RegExp) => outlines().some((d) => held.test(d!));
  const isAtWork = () => screen.queryByLabelText('Working') !== null;
  // The status alone shows the dot for work. Neither path appears before an event has named a
  // tool.
  expect([shows(page), shows(arrow), isAtWork()]).toEqual([false, false, true]);

  let seq = 0;
  const applyEvent = (type: string, payload = {}) =>
    act(() => {
      seq += 1;
      const event = { threadId: 'thread', botId: 'bot-mira', runId: 'run', seq, type, payload };
      mobileLogoAvatarActivity.apply('feed', event);
    });
  await applyEvent('run.started', { trigger: 'user' });
  await applyEvent('agent.tool.called', { name: 'read_file', executionId: '1' });
  expect([shows(page), shows(arrow)]).toEqual([true, false]);
  // The first call is still open here, so this also checks that the later of two open calls
  // decides what is shown.
  await applyEvent('agent.tool.called', { name: 'browser_act', executionId: '2' });
  expect([shows(page), shows(arrow)]).toEqual([false, true]);

  // A streamed reply overrides the activity "working", but not a tool call.
  await screen.rerender(<BotAvatar {...bot} status="running" composing />);
  expect([shows(arrow), isAtWork()]).toEqual([true, true]);
  // Once both calls have ended, nothing outranks the streamed reply. The activity becomes
  // "writing", which also hides the dot.
  await applyEvent('agent.tool.completed', { executionId: '1' });
  await applyEvent('agent.tool.completed', { executionId: '2' });
  expect([shows(arrow), isAtWork()]).toEqual([false, false]);
  // The activity store belongs to the module and outlives the rendered tree, so the events of this
  // bot would otherwise remain for later tests.
  await act(() => mobileLogoAvatarActivity.clear());
});

type View = ReturnType<typeof screen.container.queryAll>[number];

type Point = readonly [x: number, y: number];
/** The groups around a shape: its position, and the props that it inherits. */
const PAGE = { place: (point: Point): Point => point, inherited: {} };

/** Returns the visible shapes of a drawing, from back to front. */
function shapesOf(view: View, around = PAGE): string[] {
  // A view without a matrix gets the identity. `children` is taken out because the child views are
  // visited separately below.
  const {
    matrix = [1, 0, 0, 1, 0, 0],
    opacity = 1,
    propList = [],
    children: _,
    ...props
  } = view.props;
  const [a, b, c, d, e, f] = matrix;
  // Applies the view's own matrix first, then those of the groups around it. For example, [2, 0,
  // 0, 2, 10, 0] moves the point (100, 0) to (210, 0) before the outer groups place it.
  const place = ([x, y]: Point) => around.place([a * x + c * y + e, b * x + d * y + f]);
  const children = view.children as View[];
  // Nothing below a fully transparent view can be seen, so a drawing with hidden parts equals one
  // that lacks them.
  if (opacity === 0) return [];
  // Definitions aren't drawn where they stand, so they are listed without the position and props
  // of the groups around them.
  if (view.type === 'RNSVGDefs') return children.flatMap((child) => shapesOf(child));
  if (view.type === 'RNSVGGroup' || view.type === 'RNSVGSvgViewAndroid') {
    // Only props named in `propList` are handed down, along with the clip path. Inner groups are
    // spread last and so override outer ones.
    const own = Object.fromEntries(propList.map((name: string) => [name, props[name]]));
    const clip = props.clipPath && { clipPath: props.clipPath };
    const inherited = { ...around.inherited, ...own, ...clip };
    return children.flatMap((child) => shapesOf(child, { place, inherited }));
  }
  // Three points that aren't on one line determine an affine matrix completely. Two drawings that
  // nest their groups differently thus compare as equal if their shapes end up in the same place,
  // and rounding absorbs tiny floating-point differences.
  const corners = (
    [
      [0, 0],
      [100, 0],
      [0, 100],
    ] as const
  ).map((corner) => {
    const [x, y] = place(corner);
    return `${x.toFixed(3)} ${y.toFixed(3)}`;
  });
  const { inherited } = around;
  const shape = { type: view.type, ...props, propList, opacity, inherited, corners };
  return [JSON.stringify(shape), ...children.flatMap((child) => shapesOf(child))];
}

describe('animations', () => {
  const viewport = createAvatarViewport();
  // The spy still calls the real method, but records the listeners so that `turnTo` can call them.
  const appState = jest.spyOn(AppState, 'addEventListener');
  const listeners = new Set<() => void>();
  let isFocused = true;
  const navigation = {
    isFocused: () => isFocused,
    addListener: (_: string, listener: () => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  const turnTo = (state: AppStateStatus) => {
    // The state is set before the listeners run, so code that reads `currentState` sees the same
    // value as code that uses the argument.
    AppState.currentState = state;
    for (const [event, listener] of appState.mock.calls) if (event === 'change') listener(state);
  };
  const focus = (focused: boolean) => {
    // The flag has to change first, because a listener makes the component read `isFocused()`
    // again at once.
    isFocused = focused;
    for (const listener of listeners) listener();
  };

  // Reanimated runs its first tasks one frame after it was loaded, in real time.
  beforeAll(() => new Promise((done) => setTimeout(done, 50)));
  beforeEach(() => jest.useFakeTimers());
  afterEach(async () => {
    // Animations of unmounted avatars end one frame later.
    await cleanup();
    await jest.advanceTimersByTimeAsync(100);
    jest.useRealTimers();
  });

  /** Counts scheduled frames. Shapes use `requestAnimationFrame`, and mascots use `setTimeout`. */
  const framesIn = async (ms: number) => {
    // Spying on a function that is already spied on returns the same spy. Clearing it limits the
    // count to the period that follows.
    const frames = jest.spyOn(globalThis, 'requestAnimationFrame').mockClear();
    const steps = jest.spyOn(globalThis, 'setTimeout').mockClear();
    await act(() => jest.advanceTimersByTime(ms));
    return frames.mock.calls.length + steps.mock.calls.length;
  };

  // Each entry changes just one of the conditions for being visible, and undoes the change when
  // called with false.
  const away = {
    'scrolled out of view': (isAway: boolean) => viewport.update(isAway ? [] : ['row']),
    'behind another screen': (isAway: boolean) => focus(!isAway),
    'in the background': (isAway: boolean) => turnTo(isAway ? 'background' : 'active'),
  };
  const bots = {
    mascot: <BotAvatar color="#FF5EB1" avatarSet="wemblet" />,
    shape: <BotAvatar color="#FF5EB1" status="running" motion="lazy" />,
  };

  test.each(
    Object.entries(away).flatMap(([place, setAway]) =>
      Object.entries(bots).map(([kind, bot]) => ({ kind, place, bot, setAway })),
    ),
  )('$place, a $kind schedules no frames', async ({ bot, setAway }) => {
    // The row has to be reported before rendering, since an empty viewport counts it as out of
    // view.
    viewport.update(['row']);
    await render(
      <AvatarScreenFocus navigation={navigation}>
        <AvatarViewportScope viewport={viewport}>
          <AvatarRow id="row">{bot}</AvatarRow>
        </AvatarViewportScope>
      </AvatarScreenFocus>,
    );
    // In a list, a mascot doesn't move at once.
    await framesIn(100);
    expect(await framesIn(1000)).toBeGreaterThan(15);
    await act(() => setAway(true));
    // Animations get a second to come to rest. Only after that must ten whole seconds pass without
    // a frame.
    await framesIn(1000);
    expect(await framesIn(10_000)).toBe(0);
    await act(() => setAway(false));
    expect(await framesIn(1000)).toBeGreaterThan(15);
  });

  test('the avatar of an idle bot schedules no frames', async () => {
    const shape = (status: string) => <BotAvatar color="#FF5EB1" status={status} motion="lazy" />;
    await render(shape('running'));
    await screen.rerender(shape('completed'));
    // The animation goes on for a moment, and then fades out.
    expect(await framesIn(1000)).toBeGreaterThan(30);
    // Two more seconds let the fade-out end before the count has to be zero.
    await framesIn(1000);
    await framesIn(1000);
    expect(await framesIn(10_000)).toBe(0);
  });

  test('pauses in its pose, and resumes from there', async () => {
    const seen = (isSeen: boolean) => useLogoAvatarClock(isSeen);
    const clock = await renderHook(seen, { initialProps: true });
    const secondsAfter = async (ms: number, isSeen: boolean) => {
      await clock.rerender(isSeen);
      await act(() => jest.advanceTimersByTime(ms));
      // Converts milliseconds to seconds with one decimal, so that a clock which is a few
      // milliseconds off still matches: 30,016 gives 300 tenths, which is 30.
      return Math.round(clock.result.current.value / 100) / 10;
    };
    expect(await secondsAfter(30_000, true)).toBe(30);
    // The minute out of sight must not count. The next visible second leads to 31, not to 91.
    expect(await secondsAfter(60_000, false)).toBe(30);
    expect(await secondsAfter(1000, true)).toBe(31);
  });

  test.each(['light', 'dark'] as const)(
    'in a %s list, moving mascots replace still ones without a visible change',
    async (appearance) => {
      await act(() => setAppearancePreference(appearance));
      const viewport = createAvatarViewport();
      viewport.update(['row']);
      const figures: [BotAvatarSet, string][] = [
        ['wemblet', '#FF5EB1::shape_0'],
        ['wemblet', '#2A92FE::shape_9'],
        ['mesoamerica', '#00C972'],
        ['classic', '#FF781C'],
        ['organic', '#2A92FE'],
      ];
      const bots = figures.flatMap(([avatarSet, color]) =>
        LOGO_AVATAR_ACTIVITIES.map((activity) => ({ avatarSet, color, activity })),
      );
      await render(
        <AvatarViewportScope viewport={viewport}>
          <AvatarRow id="row">
            {bots.map((bot, at) => (
              <BotAvatar
                key={`${bot.avatarSet} ${bot.color} ${bot.activity}`}
                identity={`bot-${at}`}
                size={at % 2 ? 33 : 62}
                motion="live"
                muted={at % 3 === 0}
                status={at % 5 === 0 ? 'running' : undefined}
                {...bot}
              />
            ))}
          </AvatarRow>
        </AvatarViewportScope>,
      );
      const drawings = () => screen.container.queryAll(({ type }) => /^RNSVGSvg/.test(type));
      const still = drawings();
      const stillShapes = still.map((drawing) => shapesOf(drawing));
      // Compares the root views by identity. A still drawing that was replaced by a moving one no
      // longer counts, even if both look the same.
      const remaining = () => drawings().filter((drawing) => still.includes(drawing)).length;

      // Scrolling holds the replacements back: after 450 ms every still drawing is left. From then
      // on they are replaced one at a time, 50 ms apart, which the comparison with `left` checks
      // without relying on when the first one went.
      noteAvatarScroll();
      await act(() => jest.advanceTimersByTime(450));
      expect(remaining()).toBe(bots.length);
      await act(() => jest.advanceTimersByTime(100));
      const left = remaining();
      await act(() => jest.advanceTimersByTime(50));
      expect(remaining()).toBe(left - 1);
      await act(() => jest.advanceTimersByTime(50 * bots.length));
      expect(remaining()).toBe(0);
      // By now every drawing is a new one, yet each must list the same shapes in the same places
      // as its still predecessor.
      expect(drawings().map((drawing) => shapesOf(drawing))).toEqual(stillShapes);
    },
  );
});

// A lone member takes two seats because the group symbol is added, which makes 28 + 17.5 = 45.5.
// Six members take four seats, the last of which counts the three that don't fit.
test.each([
  [0, ['group'], 28],
  [1, ['member', 'group'], 45.5],
  [4, ['member', 'member', 'member', 'member'], 80.5],
  [6, ['member', 'member', 'member', 3], 80.5],
])('shows the right avatars for a group of %d', (count, kinds, width) => {
  const seats = groupSeats(Array(count).fill({ color: '#FF5EB1' }));
  expect(seats.map((seat) => (seat.kind === 'more' ? seat.count : seat.kind))).toEqual(kinds);
  expect(groupSeatsWidth(seats.length)).toBe(width);
});
