/*
 * Tests trimming scenes and reverting the trim, and the retake marks and skipped sections that
 * also remove time. A revert passes the timeline from before the trim as the last argument, and
 * the hidden part is brought back from there. Most tests cut, sometimes change something in
 * between, and then expect the original timeline, with later changes kept. Many times are
 * fractions of a frame or a millisecond, since repeated steps have to add up to exactly the
 * original edges.
 */
import type { VideoTimeline } from '@wemblix/schema/video';
import { aScene, aTimeline, aWord } from '../../src/video/testing/aTimeline';
import {
  applyVideoGain,
  canSkipVideoRange,
  decideVideoRetake,
  markVideoRetake,
  moveVideoClip,
  trimVideoScene,
  videoSceneTrimLimits,
} from '.';

/**
 * Both scenes last 10 seconds. The explicit source range makes it easy to see how far a trim moves
 * into the file.
 */
const base = aTimeline({
  scenes: [
    aScene('a', 0, 10),
    aScene('b', 10, 20, { source: { file: 'take.mp4', in: 5, out: 15 } }),
  ],
});

test('keeps at least one frame of a scene', () => {
  const scene = aScene('s', 0, 5);
  // A frame lasts 0.04 seconds at 25 frames per second, so 4.96 of the 5 seconds can go.
  expect(videoSceneTrimLimits(scene, 'start', true, 25)).toEqual({ min: 0, max: 4.96 });
  expect(videoSceneTrimLimits(scene, 'end', true, 25)).toEqual({ min: -4.96, max: 0 });
  // This would remove all 10 seconds of the scene.
  expect(trimVideoScene(base, 'b', 'end', -10, true, 'r')).toBeNull();
  expect(trimVideoScene(base, 'b', 'end', 0.0001, true, 'r')).toBeNull();
});

test('a linked trim shortens the video and records the hidden length', () => {
  // The start of b moves 2 seconds into its source, but b stays at 10 because the cut is closed
  // from behind. Its end therefore goes from 20 to 18.
  const cut = trimVideoScene(base, 'b', 'start', 2, true, 'r')!;
  const record = { revision: 'r', sceneId: 'b', linked: true };
  expect(cut).toMatchObject({
    duration: 18,
    scenes: [
      {},
      { start: 10, end: 18, source: { in: 7 }, trim: { start: { ...record, hidden: 2 } } },
    ],
  });
  // Only one of the two hidden seconds comes back. The record still names the first revision, so
  // the rest can be restored from the same base.
  const back = trimVideoScene(cut, 'b', 'start', -1, true, 'r2', base)!;
  expect(back).toMatchObject({
    duration: 19,
    scenes: [
      {},
      { start: 10, end: 19, source: { in: 6 }, trim: { start: { ...record, hidden: 1 } } },
    ],
  });
  // Once nothing is hidden, the record has to disappear too, or the result would differ from the
  // base.
  expect(trimVideoScene(back, 'b', 'start', -1, true, 'r3', base)).toEqual(base);
  // Restoring requires the base revision and the same mode.
  expect(trimVideoScene(cut, 'b', 'start', -1, true, 'r2')).toBeNull();
  expect(trimVideoScene(cut, 'b', 'start', -1, false, 'r2', base)).toBeNull();
});

test('an unlinked trim leaves a blank scene, which shrinks when reverted', () => {
  const fade = { id: 't', at: 17, kind: 'crossfade' as const, duration: 0.5 };
  // The picture ends at 17, but the sound stays until 20 as a block in the voice lane. The blank
  // scene fills the time, so the duration doesn't change.
  const cut = trimVideoScene(base, 'b', 'end', -3, false, 'r')!;
  expect(cut.duration).toBe(20);
  expect(cut.voice).toMatchObject([{ id: 'b-voice-1', start: 10, end: 20 }]);
  expect(cut.scenes.slice(1)).toMatchObject([
    { end: 17, audio: false, trim: { end: { hidden: 3, gapId: 'b-part-1' } } },
    { id: 'b-part-1', name: 'b', start: 17, end: 20 },
  ]);
  // A transition to the blank scene moves with the edge, and is removed with that scene.
  const faded: VideoTimeline = { ...cut, transitions: [fade] };
  // Restoring one second moves the edge to 18, and the blank scene gives up that second.
  const back = trimVideoScene(faded, 'b', 'end', 1, false, 'r2', base)!;
  expect(back.scenes.slice(1)).toMatchObject([{ end: 18 }, { start: 18, end: 20 }]);
  expect(back.transitions).toEqual([{ ...fade, at: 18 }]);
  const whole = trimVideoScene(back, 'b', 'end', 2, false, 'r3', base);
  expect(whole).toMatchObject({ transitions: [], scenes: [{}, { end: 20 }] });
  expect(whole?.scenes).toHaveLength(2);
});

// At 30 frames per second, frame 100 is at 3.3333… seconds. The voice and the caption run from
// frame 60 to 300 and so cross both edges of b.
describe('edges on frames, which are not whole milliseconds', () => {
  const framed = (fps: number) => {
    const at = (frame: number) => frame / fps;
    const word = (text: string, from: number, to: number) => aWord(text, at(from), at(to));
    return aTimeline({
      fps,
      scenes: [
        aScene('a', 0, at(100)),
        aScene('b', at(100), at(250)),
        aScene('c', at(250), at(400)),
      ],
      voice: [{ id: 'v', start: at(60), end: at(300), text: '', file: 'f', in: 0 }],
      captions: [
        {
          id: 'k',
          start: at(60),
          end: at(300),
          text: 'one two three',
          words: [word('one', 60, 120), word('two', 120, 230), word('three', 230, 300)],
        },
      ],
    });
  };

  test('an unlinked trim can be repeated after it was reverted frame by frame', () => {
    const before = framed(30);
    let timeline = trimVideoScene(before, 'b', 'start', 0.1, false, 'r')!;
    // Three steps of a thirtieth don't add up to exactly 0.1. The blank scene and the trim record
    // must vanish all the same, or the next trim would start from a leftover.
    for (let frame = 0; frame < 3; frame += 1)
      timeline = trimVideoScene(timeline, 'b', 'start', -1 / 30, false, 'r2', before)!;
    expect(timeline.scenes).toMatchObject([{ id: 'a' }, { source: { in: 5 } }, { id: 'c' }]);
    expect(timeline.scenes[1]).not.toHaveProperty('trim');
    expect(trimVideoScene(timeline, 'b', 'start', 0.1, false, 'r3')).not.toBeNull();
  });

  test('speech cut at both edges is rejoined', () => {
    const before = framed(29.97);
    // This is 21 frames, about 0.7007 seconds, so neither edge falls on a whole millisecond.
    const hidden = 21 / 29.97;
    const once = trimVideoScene(before, 'b', 'start', hidden, true, 'r')!;
    const twice = trimVideoScene(once, 'b', 'end', -hidden, true, 'r2')!;
    // The two cuts are reverted in both orders. Each revert gets the timeline from before its own
    // cut, which is the first one for the start and the trimmed one for the end.
    const backwards = trimVideoScene(twice, 'b', 'end', hidden, true, 'r3', once)!;
    expect(
      trimVideoScene(backwards, 'b', 'start', -hidden, true, 'r4', before)?.voice,
    ).toHaveLength(1);
    const forwards = trimVideoScene(twice, 'b', 'start', -hidden, true, 'r3', before)!;
    expect(trimVideoScene(forwards, 'b', 'end', hidden, true, 'r4', once)?.captions).toMatchObject([
      { text: 'one two three' },
    ]);
  });

  test('a word that starts just before a cut does not prevent its restoration', () => {
    const before = framed(30);
    // Scene b starts at 3.33333…, so the first word begins a tiny moment before the cut and ends
    // inside it.
    const words = [aWord('one', 3.3333, 3.3667), aWord('two', 3.3667, 10)];
    before.captions = [{ id: 'k', start: 2, end: 10, text: 'one two', words }];
    const cut = trimVideoScene(before, 'b', 'start', 2 / 30, true, 'r')!;
    expect(trimVideoScene(cut, 'b', 'start', -1 / 30, true, 'r2', before)).not.toBeNull();
  });
});

test('extends a cut that ends just before the scene to its end', () => {
  // Rounded to milliseconds, the cut would end about 0.0003 seconds before the scene does. That
  // sliver must not survive as a third scene.
  const end = 4.233333333;
  const scenes = [aScene('a', 0, end), aScene('b', end, 10)];
  expect(trimVideoScene(aTimeline({ scenes }), 'a', 'end', -1, true, 'r')?.scenes).toHaveLength(2);
});

test('rejoins a layer scene and its speech', () => {
  const scenes = [aScene('a', 0, 3), aScene('b', 3, 8)];
  const before = aTimeline({
    scenes,
    sceneLayers: [{ ...aScene('l', 0, 8), layer: 1 }],
    voice: [
      { id: 'v', start: 1, end: 6, text: '', file: 'f', sceneId: 'l', peaks: [0.1, 0.2, 0.3] },
    ],
  });
  const cut = trimVideoScene(before, 'a', 'end', -1, true, 'r')!;
  expect(cut.sceneLayers).toHaveLength(2);
  expect(trimVideoScene(cut, 'a', 'end', 1, true, 'r2', before)).toMatchObject({
    sceneLayers: before.sceneLayers,
    voice: before.voice,
  });
});

describe('reverting a linked trim', () => {
  // The same word is said twice in a row and meets itself at 4, where scene a ends. If pieces were
  // joined by their text alone, the two could be taken for halves of one word.
  const words = [aWord('no', 2, 4), aWord('no', 4, 5), aWord('we', 5, 9), aWord('go', 9, 10)];
  const before = aTimeline({
    scenes: [aScene('a', 0, 4), aScene('b', 4, 7), aScene('c', 7, 12)],
    captions: [{ id: 'k', start: 2, end: 10, text: 'no no we go', words }],
    voice: [{ id: 'v', start: 2, end: 10, text: '', file: 'f' }],
    music: [{ id: 'm', name: 'm', start: 0, end: 12, preset: 'upbeat', duck: true }],
    soundEffects: [{ id: 'e', name: 'e', start: 2, end: 6, preset: 'pop' }],
  });
  // Removes 3–4, a section that each of the speech and audio clips above spans, and that ends
  // where the second word begins.
  const cut = trimVideoScene(before, 'a', 'end', -1, true, 'r')!;
  const texts = (timeline: VideoTimeline | null) => timeline?.captions.map(({ text }) => text);

  test('in steps keeps a word that is said twice in a row', () => {
    const half = trimVideoScene(cut, 'a', 'end', 0.5, true, 'r2', before)!;
    // After half the section is back, the first word is still shorter than before, but both must
    // be there.
    expect(texts(half)).toEqual(['no no we go']);
    expect(trimVideoScene(half, 'a', 'end', 0.5, true, 'r3', before)).toEqual(before);
  });

  test('rejoins a word that was cut from both sides', () => {
    // The third word lasts from 5 to 9. The first cut takes its part in c and the second its part
    // in b, so none of it is left until the reverts.
    const once = trimVideoScene(before, 'c', 'start', 2, true, 'r')!;
    const twice = trimVideoScene(once, 'b', 'end', -2, true, 'r2')!;
    const back = trimVideoScene(twice, 'c', 'start', -2, true, 'r3', before)!;
    expect(texts(trimVideoScene(back, 'b', 'end', 2, true, 'r4', once))).toEqual(['no no we go']);
  });

  test('keeps what was changed since', () => {
    // Changes text, volume and name and removes ducking after the trim. The revert may take only
    // the missing time from the base, and must not bring back the old values.
    const changed: VideoTimeline = {
      ...cut,
      captions: [{ id: 'k', start: 2, end: 9, text: 'Never!' }],
      voice: cut.voice.map((clip) => ({ ...clip, gainDb: -3 })),
      music: cut.music.map(({ duck, ...clip }) => ({ ...clip, name: 'Theme', gainDb: -6 })),
      soundEffects: cut.soundEffects?.map((clip) => ({ ...clip, gainDb: -9 })),
    };
    const back = trimVideoScene(changed, 'a', 'end', 1, true, 'r2', before);
    // The new text has no word times, so the caption is extended to its old end without being
    // divided.
    expect(back?.captions).toEqual([{ id: 'k', start: 2, end: 10, text: 'Never!' }]);
    expect(back?.voice).toEqual([{ ...before.voice[0], gainDb: -3 }]);
    const { duck, ...music } = before.music[0]!;
    expect(back?.music).toEqual([{ ...music, name: 'Theme', gainDb: -6 }]);
    expect(back?.soundEffects).toEqual([{ ...before.soundEffects?.[0], gainDb: -9 }]);
  });

  // Both cuts divide the voice clip, once by removing 3–4 and once by removing 4–5. Only the first
  // part is muted afterwards. The restored second joins the part on the side of the trimmed scene,
  // so the volume changes at 4 in both cases.
  test.each([
    ['end', 'a', -1],
    ['start', 'b', 1],
  ] as const)('at the %s of scene %s keeps the volume of each part', (edge, id, delta) => {
    const trimmed = trimVideoScene(before, id, edge, delta, true, 'r')!;
    const muted = applyVideoGain(trimmed, { lane: 'voice', clipId: 'v', gainDb: -100 })!;
    const back = trimVideoScene(muted, id, edge, -delta, true, 'r2', before);
    expect(back?.voice.map(({ start, end, gainDb }) => [start, end, gainDb])).toEqual([
      [2, 4, -100],
      [4, 10, undefined],
    ]);
  });

  test('keeps the volume of pieces that were separate before', () => {
    const original = aTimeline({
      scenes: [aScene('a', 0, 2), aScene('b', 2, 12)],
      voice: [
        { id: 'v', start: 1, end: 4, text: '', gainDb: -100 },
        { id: 'v-part-1', start: 4, end: 11, text: '' },
      ],
    });
    const shorter = trimVideoScene(original, 'b', 'start', 3, true, 'r')!;
    expect(trimVideoScene(shorter, 'b', 'start', -3, true, 'r2', original)).toEqual(original);
  });

  test('works after the scene was moved into other speech', () => {
    const gap = { id: 'g', name: 'g', start: 5, end: 10, gap: true as const };
    const said = [aWord('one', 1, 6), aWord('two', 6, 11)];
    const original = aTimeline({
      scenes: [aScene('a', 0, 5), gap, aScene('b', 10, 15)],
      captions: [{ id: 'k', start: 1, end: 11, text: 'one two', words: said }],
    });
    const shorter = trimVideoScene(original, 'b', 'start', 0.5, true, 'r')!;
    const move = { lane: 'scenes', mode: 'insert', clipId: 'b', linked: true } as const;
    // Puts b directly after a, at 5–9.5, in the middle of the second word. The base still has b at
    // 10, so the revert can't rely on old positions.
    const moved = moveVideoClip(shorter, { ...move, targetId: 'a', side: 'after' })!;
    const back = trimVideoScene(moved, 'b', 'start', -0.5, true, 'r2', original);
    // The second word reached into b before the trim, so it comes back there as a caption of its
    // own.
    expect(texts(back)).toEqual(['one two', 'two']);
  });

  test('works after a second trim nearby', () => {
    // The scenes meet between milliseconds and overlap by 0.0002 seconds. The voice clip lasts
    // only 0.03, and the first trim removes more than half of it.
    const end = 143 / 30;
    const original = aTimeline({
      scenes: [aScene('a', 0, end), aScene('b', end - 0.0002, 176 / 30)],
      voice: [{ id: 'v', start: 4.77, end: 4.8, text: '', file: 'f' }],
    });
    const once = trimVideoScene(original, 'b', 'start', 0.02, true, 'r')!;
    // The second trim shifts all that follows by 1.373 seconds, so the rest of the clip no longer
    // lies where the first trim left it.
    const twice = trimVideoScene(once, 'a', 'start', 1.373, true, 'r2')!;
    const back = trimVideoScene(twice, 'b', 'start', -0.02, true, 'r3', original);
    expect(back?.voice).toHaveLength(1);
  });
});

test('restores the duration of a transition', () => {
  const fade = { id: 't', at: 10, kind: 'crossfade' as const, duration: 5 };
  const before = { ...base, transitions: [fade] };
  // Only 3 seconds of b remain, which limits the transition to 3. Restoring one second allows 4,
  // still less than the original 5.
  const cut = trimVideoScene(before, 'b', 'end', -7, true, 'r')!;
  expect(cut.transitions).toEqual([{ ...fade, duration: 3 }]);
  const back = trimVideoScene(cut, 'b', 'end', 1, true, 'r2', before)!;
  expect(back.transitions).toEqual([{ ...fade, duration: 4 }]);
});

describe('a retake', () => {
  const mark = (timeline: VideoTimeline, start: number, end: number, note = 'again') =>
    markVideoRetake(timeline, 'b', start, end, note);
  // Marks are set in timeline seconds but stored from the start of b at 10, so 12–13 becomes 2–3.
  const marked = mark(mark(base, 12, 13)!, 15, 16, 'blurred')!;

  test('can be marked once, within the scene', () => {
    expect(marked.scenes[1]?.review).toEqual({
      kind: 'retake',
      note: 'again',
      ranges: [
        { start: 2, end: 3, note: 'again' },
        { start: 5, end: 6, note: 'blurred' },
      ],
    });
    // The same section can't be marked again, not even with another note, and the timeline comes
    // back as the same object.
    expect(mark(marked, 12, 13, 'other')).toBe(marked);
    // These overlap an existing mark, leave the scene on either side, or are empty.
    for (const [start, end] of [
      [12.5, 14],
      [9, 11],
      [19, 21],
      [14, 14],
    ] as const)
      expect(mark(marked, start, end)).toBeNull();
    expect(mark(base, 12, 13, ' ')).toBeNull();
    // A mark over the whole scene is stored without ranges.
    expect(mark(base, 10, 20)?.scenes[1]?.review).toEqual({ kind: 'retake', note: 'again' });
  });

  test('can be cut out or kept', () => {
    // Sections are given from the start of the scene here. Cutting 2–3 divides b at 12, and the
    // mark at 5–6 moves to 2–3 because the second piece begins 3 seconds into the old scene.
    const cut = decideVideoRetake(marked, 'b', 2, 3, true);
    expect(cut?.duration).toBe(19);
    expect(cut?.scenes.slice(1)).toMatchObject([
      { id: 'b', start: 10, end: 12 },
      { id: 'b-part-2', start: 12, end: 19, review: { ranges: [{ start: 2, end: 3 }] } },
    ]);
    expect(cut?.scenes[1]).not.toHaveProperty('review');
    const kept = decideVideoRetake(decideVideoRetake(marked, 'b', 2, 3, false)!, 'b', 5, 6, false);
    expect(kept).toEqual(base);
    // The section must match a mark exactly, and 2–4 only contains one.
    expect(decideVideoRetake(marked, 'b', 2, 4, false)).toBeNull();
  });

  test('of a whole scene can only be cut or kept as a whole', () => {
    const whole = mark(base, 10, 20)!;
    expect(decideVideoRetake(whole, 'b', 0, 9, true)).toBeNull();
    expect(decideVideoRetake(whole, 'b', 0, 10, false)).toEqual(base);
    // Cutting the whole scene removes it, so only the first scene remains.
    expect(decideVideoRetake(whole, 'b', 0, 10, true)?.scenes).toEqual([base.scenes[0]]);
  });
});

test.each([
  [
    'across a transition',
    { transitions: [{ id: 't', at: 10, kind: 'slide', duration: 1 }] },
    false,
  ],
  ['across a cut', { transitions: [{ id: 't', at: 10, kind: 'cut' }] }, true],
  [
    'over a caption as in the base',
    { captions: [{ id: 'c', start: 8, end: 10, text: 'Hi' }] },
    true,
  ],
  ['over a changed caption', { captions: [{ id: 'c', start: 8, end: 10, text: 'Ho' }] }, false],
  ['over a new caption inside', { captions: [{ id: 'd', start: 9, end: 10, text: 'Ho' }] }, true],
])('a section %s can be skipped: %j: %p', (_, more, canSkip) => {
  // The skipped section is 9–11, across the boundary at 10. The base caption starts before it, so
  // part of that caption stays visible. That is accepted while its text is unchanged, whereas a
  // new caption may lie entirely inside.
  const captions = [{ id: 'c', start: 8, end: 10, text: 'Hi' }];
  const timeline = { ...base, ...more } as VideoTimeline;
  expect(canSkipVideoRange(timeline, { captions }, 9, 11)).toBe(canSkip);
});
