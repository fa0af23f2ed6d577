/*
 * Checks what moving a clip does to the rest of the timeline, with a group of tests for each kind
 * of clip. The results follow one convention: a new timeline if something moved, the very same
 * object if nothing changed, and null if the move isn't possible. `toBe(timeline)` therefore tests
 * identity on purpose. The timelines are 10 seconds long, and many expected positions follow from
 * that limit.
 */
import type { VideoClipMove, VideoTimeline } from '@wemblix/schema/video';
import { aScene, aTimeline, aWord } from '../../src/video/testing/aTimeline';
import { moveVideoClip, moveVideoTransitionBoundary } from '.';

type Lane = 'scenes' | 'sceneLayers' | 'voice' | 'captions' | 'supportClips' | 'transitions';
/**
 * Reduces a lane to ids and times, which keeps expected values short. Transitions have a single
 * `at` instead of a start and end.
 */
const places = (timeline: VideoTimeline | null, lane: Lane) =>
  timeline?.[lane]?.map((item) =>
    'at' in item ? [item.id, item.at] : [item.id, item.start, item.end],
  );
const layer = (id: string, start: number, end: number, level = 1) => ({
  ...aScene(id, start, end),
  layer: level,
});
const support = (id: string, start: number, end: number, more = {}) => {
  return { id, start, end, artifactId: 'x', file: 'support/x.mp4', prompt: 'p', ...more };
};

test('a manually moved caption keeps its words but not its scene', () => {
  const caption = { id: 'c', start: 1, end: 2, text: 'Hi', words: [aWord('Hi', 1, 2)] };
  const timeline = aTimeline({ captions: [{ ...caption, sceneId: 'l' }] });
  const move = { lane: 'captions', clipId: 'c' } as const;
  // Start 99 is limited to 9, the last place where the 1-second caption fits. Its words shift by
  // the same 8 seconds, and `sceneId` is dropped.
  expect(moveVideoClip(timeline, { ...move, start: 99 })?.captions).toEqual([
    { ...caption, start: 9, end: 10, words: [aWord('Hi', 9, 10)] },
  ]);
  expect(moveVideoClip(timeline, { ...move, start: 1 })).toBe(timeline);
  expect(moveVideoClip(timeline, { ...move, clipId: 'd', start: 1 })).toBeNull();
});

describe('a transition', () => {
  // Gives scenes of 3, 0.8, 3.2 and 3 seconds. The last entry only serves as an end.
  const scenes = [0, 3, 3.8, 7, 10].flatMap((start, index, starts) => {
    const end = starts[index + 1];
    return end ? [aScene(`s${index}`, start, end)] : [];
  });
  const transitions = [
    { id: 't', at: 3, kind: 'crossfade' as const, duration: 0.5 },
    { id: 'u', at: 3.8, kind: 'slide' as const, duration: 0.5 },
    { id: 'c', at: 7, kind: 'cut' as const },
  ];
  const timeline = aTimeline({ scenes, transitions });

  test('snaps to the nearest free boundary with enough room', () => {
    // The nearest boundary, 3.8, is taken by `u`, so the transition stays at 3. From 5, the
    // boundaries 3 and 7 are equally far away and 3 is expected.
    expect(moveVideoTransitionBoundary(timeline, 't', 4)).toBe(3);
    expect(moveVideoTransitionBoundary(timeline, 't', 5)).toBe(3);
    expect(moveVideoTransitionBoundary(timeline, 'c', 5)).toBeNull();
    const long = { ...timeline, transitions: [{ ...transitions[0]!, duration: 1 }] };
    // One second doesn't fit into the 0.8-second scene, which rules out both of its boundaries,
    // even the one where the transition is now.
    expect(moveVideoTransitionBoundary(long, 't', 3)).toBe(7);
  });

  test('replaces a cut', () => {
    const moved = moveVideoClip(timeline, { lane: 'transitions', clipId: 't', start: 9 });
    // The cut at 7 disappears, since a boundary holds one transition. The list isn't sorted by
    // time.
    expect(places(moved, 'transitions')).toEqual([
      ['t', 7],
      ['u', 3.8],
    ]);
    expect(moveVideoClip(timeline, { lane: 'transitions', clipId: 't', start: 3 })).toBe(timeline);
  });
});

describe('a support clip', () => {
  const supportClips = [
    support('a', 0, 2),
    support('b', 2, 4, { bakedIn: 'p' }),
    support('c', 7, 9),
  ];
  const timeline = aTimeline({ supportClips, sceneLayers: [layer('l', 0, 3, 2)] });
  const move = { lane: 'supportClips', clipId: 'b' } as const;

  test("can't overlap others", () => {
    // From 6 to 8 it would run into `c`, which starts at 7.
    expect(moveVideoClip(timeline, { ...move, start: 6 })).toBeNull();
    // Layer 2 is shared with scene layers, and `l` covers it until 3. The next move starts exactly
    // there and succeeds, but loses `bakedIn`.
    expect(moveVideoClip(timeline, { ...move, start: 2, layer: 2 })).toBeNull();
    expect(moveVideoClip(timeline, { ...move, start: 3, layer: 2 })?.supportClips?.[1]).toEqual(
      support('b', 3, 5, { layer: 2 }),
    );
  });

  // Other clips give way in either direction. In the first case `c` moves back from 7 to 6 so that
  // `a` still ends at 10; in the others `b` is pushed behind the inserted clip.
  test.each([
    [
      'a',
      'c',
      'after',
      [
        ['b', 2, 4],
        ['c', 6, 8],
        ['a', 8, 10],
      ],
    ],
    [
      'c',
      'a',
      'after',
      [
        ['a', 0, 2],
        ['c', 2, 4],
        ['b', 4, 6],
      ],
    ],
    [
      'c',
      'a',
      'before',
      [
        ['c', 0, 2],
        ['a', 2, 4],
        ['b', 4, 6],
      ],
    ],
  ] as const)('inserting %s next to %s (%s)', (clipId, targetId, side, order) => {
    const move = { lane: 'supportClips', mode: 'insert', clipId, targetId, side } as const;
    expect(places(moveVideoClip(timeline, move), 'supportClips')).toEqual(order);
  });

  test("can't be inserted on a full layer", () => {
    // Together the clips need 11 seconds, one more than there is.
    const full = aTimeline({
      supportClips: [support('a', 0, 9, { layer: 1 }), support('b', 0, 2)],
    });
    const move = { mode: 'insert', clipId: 'b', targetId: 'a', side: 'after' } as const;
    expect(moveVideoClip(full, { lane: 'supportClips', ...move })).toBeNull();
  });
});

describe('a scene', () => {
  const scene = { lane: 'scenes', clipId: 'b', linked: true } as const;
  const voice = [{ id: 'v', start: 4.5, end: 5.5, text: 'Hi' }];
  const timeline = aTimeline({ voice });
  // Shared by the tests below: `b` has left 4 to 6 and lies on a layer from 7 to 9.
  const withGap = moveVideoClip(timeline, { ...scene, mode: 'layer', start: 7 })!;

  test('moved to a layer leaves a gap, keeps its speech and can be moved back', () => {
    expect(withGap.scenes[1]).toEqual({
      id: 'b-gap-part-1',
      name: 'b',
      gap: true,
      gapFor: 'b',
      start: 4,
      end: 6,
    });
    expect(withGap.sceneLayers).toEqual([{ ...timeline.scenes[1], start: 7, end: 9, layer: 1 }]);
    // Speech travels with a linked scene, here by 3 seconds, and is now tied to it by `sceneId`.
    expect(withGap.voice).toEqual([{ ...voice[0], start: 7.5, end: 8.5, sceneId: 'b' }]);
    // The start is slightly off on purpose: it must snap to the gap at 4 for the timeline to be
    // restored exactly.
    const back = { ...scene, lane: 'sceneLayers', mode: 'place', start: 4.0006 } as const;
    expect(moveVideoClip(withGap, back)).toEqual({ ...timeline, sceneLayers: [] });
  });

  test('uses a free layer, up to the maximum', () => {
    const busy = (level: number) => aTimeline({ sceneLayers: [layer('l', 0, 10, level)] });
    const move = { ...scene, mode: 'layer', start: 0 } as const;
    // The requested layer is full for the whole duration, so the next one up is used.
    expect(moveVideoClip(busy(3), { ...move, layer: 3 })?.sceneLayers?.[1]?.layer).toBe(4);
    expect(moveVideoClip(busy(3), { ...move, layer: 2 })?.sceneLayers?.[0]?.layer).toBe(2);
    // No layer is requested and nothing fits above 200, so the move is refused although lower
    // layers are free.
    expect(moveVideoClip(busy(200), move)).toBeNull();
  });

  test('can be placed only over gaps', () => {
    const gap = { id: 'g', name: 'g', gap: true as const, start: 4, end: 10 };
    const gapped = aTimeline({ scenes: [aScene('a', 0, 4), gap], sceneLayers: [layer('l', 0, 2)] });
    const move = { ...scene, lane: 'sceneLayers', clipId: 'l', mode: 'place' } as const;
    // From 3 to 5 it would cover the last second of `a`, which isn't a gap.
    expect(moveVideoClip(gapped, { ...move, start: 3 })).toBeNull();
    // The gap is split around the scene; the first part keeps the id and the second gets a new
    // one.
    expect(places(moveVideoClip(gapped, { ...move, start: 6 }), 'scenes')).toEqual([
      ['a', 0, 4],
      ['g', 4, 6],
      ['l', 6, 8],
      ['g-part-1', 8, 10],
    ]);
  });

  test.each<[string, string, 'before' | 'after', (string | number)[][] | 'unchanged' | null]>([
    [
      'a',
      'b',
      'after',
      [
        ['b', 0, 2],
        ['a', 2, 6],
        ['c', 6, 10],
      ],
    ],
    ['a', 'b', 'before', 'unchanged'],
    ['a', 'a', 'before', 'unchanged'],
    ['a', 'x', 'before', null],
  ])('inserting %s next to %s (%s)', (clipId, targetId, side, order) => {
    const move = { ...scene, mode: 'insert', clipId, targetId, side } as const;
    const moved = moveVideoClip(timeline, move);
    if (order === 'unchanged') expect(moved).toBe(timeline);
    else expect(places(moved, 'scenes') ?? null).toEqual(order);
  });

  test('inserted from a layer shortens gaps, its own first', () => {
    const move = {
      ...scene,
      lane: 'sceneLayers',
      mode: 'insert',
      targetId: 'c',
      side: 'after',
    } as const;
    // The 2-second gap makes way for the 2-second scene, so the total stays at 10. Without a gap
    // to use up, as below, the insertion is refused.
    expect(places(moveVideoClip(withGap, move), 'scenes')).toEqual([
      ['a', 0, 4],
      ['c', 4, 8],
      ['b', 8, 10],
    ]);
    const noGap = aTimeline({ sceneLayers: [layer('b2', 0, 1)] });
    expect(moveVideoClip(noGap, { ...move, clipId: 'b2' })).toBeNull();
  });

  test('moved without its audio leaves it in place', () => {
    const move: VideoClipMove = { ...scene, mode: 'layer', start: 4, linked: false };
    const moved = moveVideoClip(timeline, move);
    expect(moved?.sceneLayers?.[0]).toMatchObject({ id: 'b', audio: false });
    // The scene's own sound stays behind as a new voice clip at its old place, while the layer is
    // silenced so that it isn't heard twice.
    expect(places(moved, 'voice')).toEqual([
      ['v', 4.5, 5.5],
      ['b-voice-1', 4, 6],
    ]);
  });

  test('keeps transitions whose boundary still exists', () => {
    const fade = { id: 't', at: 4, kind: 'crossfade' as const, duration: 2 };
    const faded = aTimeline({ transitions: [fade] });
    const move = { ...scene, clipId: 'c', mode: 'insert', targetId: 'a', side: 'before' } as const;
    // The boundary at 4 used to separate `a` and `b` and now separates `c` and `a`. The transition
    // belongs to the time, not to the pair of scenes.
    expect(places(moveVideoClip(faded, move), 'transitions')).toEqual([['t', 4]]);
  });
});
