/*
 * Checks the deletion of a main scene, with and without closing the gap. Several tests share
 * `closeB`, which removes scene `b` from 4 to 6, so later times are expected 2 earlier. Where
 * `toMatchObject` is used, fields that aren't listed are not compared, but arrays must have the
 * same length, so a clip left over by mistake still fails the test.
 */
import type { VideoTimeline } from '@wemblix/schema/video';
import { aScene, aTimeline, aWord } from '../../src/video/testing/aTimeline';
import { deleteVideoScene } from '.';

const span = (id: string, start: number, end: number, more = {}) => ({ id, start, end, ...more });
const closeB = (more: Partial<VideoTimeline>) => deleteVideoScene(aTimeline(more), 'b', true);

test('deleting the only scene leaves an empty timeline', () => {
  const timeline = aTimeline({ scenes: [aScene('a', 0, 4)], focus: { at: 2 } });
  expect(deleteVideoScene(timeline, 'a', true)).toMatchObject({ scenes: [], duration: 0 });
  expect(deleteVideoScene(timeline, 'x', true)).toBeNull();
});

test('closes the gap in every lane', () => {
  const cut = (id: string, at: number) => ({ id, at, kind: 'cut' as const });
  const scenes = [
    aScene('z', 0, 2),
    aScene('a', 2, 4),
    aScene('b', 4, 6),
    aScene('c', 6, 9),
    aScene('d', 9, 10),
  ];
  // `own`, `k` and `e` overshoot the deleted scene by fractions of a millisecond. They must vanish
  // entirely instead of leaving slivers.
  const prompt = { artifactId: 'x', file: 'support/x.mp4', prompt: 'p' };
  const closed = closeB({
    scenes,
    transitions: [cut('t', 2), cut('u', 4), cut('v', 6), cut('w', 9)],
    music: [span('m', 0, 10, { name: 'm', preset: 'upbeat' })],
    voice: [
      span('own', 3.9998, 6.0003, { text: 'own', file: 'f' }),
      span('late', 5, 8, { text: 'late', file: 'f', peaks: [0.1, 0.2, 0.3] }),
    ],
    supportClips: [span('s', 3, 8, prompt), span('t', 8, 9, prompt)],
    sceneLayers: [
      { ...aScene('l', 5, 7), layer: 1 },
      { ...aScene('k', 4, 6.0003), layer: 2 },
    ],
    soundEffects: [span('e', 4, 6.0003, { name: 'e', preset: 'pop' })],
    focus: { at: 5 },
  } as Partial<VideoTimeline>);
  // The music continues at source time 6 after the cut. `late` began at 5, so it loses one second
  // and the first of its three peaks. The second part of `s` starts 3 into its source, because 6
  // is 3 after the clip's start. The transitions at 4 and 6 go with the scene, and the focus
  // inside it moves to its start.
  expect(closed).toMatchObject({
    duration: 8,
    transitions: [cut('t', 2), cut('w', 7)],
    music: [span('m', 0, 4), span('m-part-1', 4, 8, { in: 6 })],
    voice: [span('late', 4, 6, { in: 1, peaks: [0.2, 0.3] })],
    supportClips: [span('s', 3, 4), span('s-part-1', 4, 6, { sourceIn: 3 }), span('t', 6, 7)],
    sceneLayers: [span('l', 4, 5, { source: { in: 6, out: 7 } })],
    soundEffects: [],
    focus: { at: 4 },
  });
});

test.each([
  [false, 'one', 3.8],
  [true, 'one two', 4],
])(
  'words that overlap the deleted scene, with keepPartialWords %p',
  (keepPartialWords, text, end) => {
    // The middle of `two` is 4.1, inside the deleted scene, so by default the word goes and the
    // caption ends at 3.8. With `keepPartialWords` its part before 4 remains.
    const words = [aWord('one', 3.5, 3.8), aWord('two', 3.8, 4.4)];
    const captions = [
      { id: 'c', start: 3.5, end: 4.4, text: 'one two', words },
      // A caption without words must be kept.
      { id: 'd', start: 6, end: 7, text: 'three', words: [] },
    ];
    const closed = deleteVideoScene(aTimeline({ captions }), 'b', true, { keepPartialWords });
    expect(closed?.captions).toMatchObject([
      { text, end },
      { text: 'three', start: 4 },
    ]);
  },
);

test('the speech of a split layer scene is assigned to its parts', () => {
  // The layer scene loses 4 to 6 and falls into two parts. The second half of the speech must name
  // the new part as its owner.
  const voice = [span('v', 3, 9, { text: '', file: 'f', sceneId: 'l' })];
  const closed = closeB({
    voice: voice as VideoTimeline['voice'],
    sceneLayers: [{ ...aScene('l', 3, 9), layer: 1 }],
  });
  expect(closed?.voice.map(({ sceneId, start, end }) => [sceneId, start, end])).toEqual([
    ['l', 3, 4],
    ['l-part-1', 4, 7],
  ]);
});

test('without closeUp, time and audio are kept', () => {
  const blanked = deleteVideoScene(aTimeline(), 'b', false);
  expect(blanked?.scenes[1]).toEqual({ id: 'b', name: 'b', start: 4, end: 6 });
  expect(blanked?.voice).toMatchObject([span('b-voice-1', 4, 6)]);
  // The lane already holds 400 blocks, so the one detached from the scene no longer fits and the
  // deletion is refused.
  const voice = Array.from({ length: 400 }, (_, index) => span(`v${index}`, 0, 1, { text: '' }));
  const full = aTimeline({ voice: voice as VideoTimeline['voice'] });
  expect(deleteVideoScene(full, 'b', false)).toBeNull();
});

test('rejects an edit that exceeds a limit', () => {
  // Each clip spans the deleted scene and would be split, which turns 20 clips into 40.
  const music = Array.from({ length: 20 }, (_, index) => {
    return span(`m${index}`, 0, 10, { name: 'm', preset: 'upbeat' });
  });
  expect(closeB({ music: music as VideoTimeline['music'] })).toBeNull();
});
