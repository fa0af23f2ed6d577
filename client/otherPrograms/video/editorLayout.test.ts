/*
 * Checks the helpers that turn a timeline into what an editor shows: time labels and file names,
 * what plays at a time, pixel positions, ruler ticks, caption styles, and whether an edit affects
 * the rendered video. Expectations are exact values, so a change of rounding, limits or
 * tie-breaking shows up here. Timelines come from `aTimeline`, whose scenes span 0 to 4, 4 to 6
 * and 6 to 10 seconds.
 */
import {
  formatVideoTime,
  isVideoTimelineArtifactName,
  videoPreviewArtifactNameFor,
  videoSlug,
} from '../../src/video';
import { aScene, aTimeline } from '../../src/video/testing/aTimeline';
import {
  fitVideoZoom,
  styleCaptionTrack,
  videoCaptionWordIndexAt,
  videoClipBounds,
  videoClipIndexAt,
  videoClipRows,
  videoRenderUnchanged,
  videoRulerTicks,
  videoSceneIndexAt,
  videoTopSceneLayerAt,
  videoTransitionBounds,
  videoXToTime,
} from '.';

// Rounding has to come before the split into minutes: 59.96 becomes 60.0 and carries over to
// 1:00.0 instead of showing 0:60.0. Minutes don't roll over into hours, and negative or NaN input
// shows zero.
test.each([
  [65.25, 1, '1:05.3'],
  [59.96, 1, '1:00.0'],
  [3725, 0, '62:05'],
  [-3, 1, '0:00.0'],
  [Number.NaN, 1, '0:00.0'],
  [0.05, 1, '0:00.1'],
  [599.99, 2, '9:59.99'],
])('formats %d seconds with %d decimals as %s', (seconds, decimals, text) => {
  expect(formatVideoTime(seconds, decimals)).toBe(text);
});

// A title without usable characters falls back to `video`. The long title is cut behind its 79th
// letter, and the slug must not end in the hyphen that stands for the space.
test.each([
  ['Élan vital!', 'elan-vital'],
  ['?!', 'video'],
  [`${'x'.repeat(79)} more`, 'x'.repeat(79)],
])('converts %j to the file name %s', (title, slug) => {
  expect(videoSlug(title)).toBe(slug);
});

test('names a preview like its timeline', () => {
  expect(isVideoTimelineArtifactName('.timeline.json')).toBe(false);
  expect(videoPreviewArtifactNameFor('Élan.TIMELINE.JSON')).toBe('Élan.preview.mp4');
  expect(videoPreviewArtifactNameFor('notes.json')).toBeNull();
});

test('finds what plays at a time', () => {
  const { scenes } = aTimeline();
  expect([-1, 0, 4, 99].map((time) => videoSceneIndexAt(scenes, time))).toEqual([0, 0, 1, 2]);
  expect(videoSceneIndexAt([], 1)).toBe(-1);
  // All three layers span 8 to 10. `m` and `n` share the top level, and the first of them in the
  // list wins.
  const layer = (id: string, level: number) => ({ ...aScene(id, 8, 10), layer: level });
  const timeline = aTimeline({ sceneLayers: [layer('l', 1), layer('m', 2), layer('n', 2)] });
  // The last frame is still shown at the very end.
  expect([7, 9, 10].map((time) => videoTopSceneLayerAt(timeline, time)?.id)).toEqual([
    undefined,
    'm',
    'm',
  ]);
  const clips = [
    { start: 0, end: 5 },
    { start: 2, end: 3 },
    { start: 2, end: 4 },
  ];
  // Where clips overlap, the last of them in the list wins. Ends are exclusive, so nothing is
  // found at 5.
  expect([1, 2, 3.5, 5].map((time) => videoClipIndexAt(clips, time))).toEqual([0, 2, 2, -1]);
  expect([-1, 2.5].map((time) => videoCaptionWordIndexAt(clips, time))).toEqual([-1, 2]);
});

test('lays out clips inside the lane, with gaps', () => {
  expect([fitVideoZoom(10, 300), fitVideoZoom(0, 300), fitVideoZoom(1000, 100)]).toEqual([
    29, 24, 4,
  ]);
  expect([videoXToTime(5, 0, 10), videoXToTime(-10, 24, 10), videoXToTime(1e4, 24, 10)]).toEqual([
    0, 0, 10,
  ]);
  expect(videoClipBounds(10, 100)).toEqual({ left: 11, width: 98 });
  expect(videoClipBounds(100, 4)).toEqual({ left: 100.5, width: 3 });
  expect(videoClipBounds(190, 30, 200)).toEqual({ left: 191, width: 8 });
  expect(videoTransitionBounds([{ left: 240 }, { left: 120 }, { left: 150 }])).toEqual([
    { left: 209, width: 62 },
    { left: 106, width: 28 },
    { left: 136, width: 28 },
  ]);
});

// An overlap of 0.0004 seconds still shares a row, one of 0.001 doesn't. In the last case the
// clips only touch, but the first has no length, so both would sit at the same spot.
test.each([
  [
    [0, 2],
    [2, 4],
    [0, 0],
  ],
  [
    [0, 2],
    [1.9996, 4],
    [0, 0],
  ],
  [
    [0, 2],
    [1.999, 4],
    [0, 1],
  ],
  [
    [2, 2],
    [2, 4],
    [0, 1],
  ],
])('places clips %j and %j in rows %j', (first, second, rows) => {
  const clips = [first, second].map(([start = 0, end = 0]) => ({ start, end }));
  expect(videoClipRows(clips)).toEqual({ rows, count: Math.max(...rows) + 1 });
});

test('labels the ruler where there is room', () => {
  const ticks = videoRulerTicks(10.5, 24);
  expect(ticks).toHaveLength(11);
  expect(ticks.filter(({ label }) => label).map(({ time }) => time)).toEqual([0, 2, 4, 6, 8, 10]);
  expect(ticks.filter(({ labelAtEnd }) => labelAtEnd)).toEqual([
    { time: 10, x: 240, label: '0:10', labelAtEnd: true },
  ]);
  expect(videoRulerTicks(0, 24)).toEqual([]);
});

describe('videoRenderUnchanged', () => {
  const caption = { id: 'c', start: 0, end: 1, text: 'Hi' };
  const timeline = aTimeline({
    captions: [caption],
    voice: [{ id: 'v', start: 0, end: 1, text: '', file: 'voice.wav' }],
    supportClips: [
      { id: 's', start: 0, end: 1, artifactId: 'x', file: 'support/x.mp4', prompt: 'p' },
    ],
  });
  // Clean-up that is off changes nothing while its source is the file that `voice` already plays.
  // With `raw.wav` as the source the two differ, which counts as a change.
  test.each([
    ['title', { title: 'Other', focus: { at: 1 } }, true],
    ['names', { scenes: timeline.scenes.map((scene) => ({ ...scene, name: 'Other' })) }, true],
    ['owner', { captions: [{ ...caption, sceneId: 'a' }] }, true],
    ['caption', { captions: [{ ...caption, text: 'Ho' }] }, false],
    ['gain', { mix: { voiceGainDb: 1 } }, false],
    ['clean-up turned off', { voiceClean: { level: 'off', source: 'voice.wav' } }, true],
    [
      'clean-up turned off, its file playing',
      { voiceClean: { level: 'off', source: 'raw.wav' } },
      false,
    ],
  ] as const)('after a change of %s: %j: %s', (_, change, isUnchanged) => {
    expect(videoRenderUnchanged(timeline, { ...timeline, ...change } as typeof timeline)).toBe(
      isUnchanged,
    );
  });
});

test('a style for all captions overrides the styles of single captions', () => {
  const caption = (style?: object) => ({
    id: 'c',
    start: 0,
    end: 1,
    text: '',
    ...(style && { style }),
  });
  // `position` replaces `y` everywhere, while `x` and `color` stay. A style left without entries
  // must go entirely, because `toEqual` ignores undefined properties but not an empty object.
  const captions = [caption(), caption({ y: 0.3 }), caption({ y: 0.3, color: '#000000' })];
  expect(
    styleCaptionTrack({ captionStyle: { y: 0.5, x: 0.1 }, captions }, { position: 'top' }),
  ).toEqual({
    captionStyle: { x: 0.1, position: 'top' },
    captions: [caption(), caption(), caption({ color: '#000000' })],
  });
});
