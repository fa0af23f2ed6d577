/*
 * Tests the preview and picture edit functions through the folder's index: link format, time
 * conversion, reuse of a preview after an edit, framing, transitions and gain. Timelines come from
 * the aTimeline and aScene helpers, and the expected values are written out, so a change to the
 * link format or a default shows up here.
 */
import type { VideoTimeline } from '@wemblix/schema/video';
import { aScene, aTimeline } from '../../src/video/testing/aTimeline';
import {
  applyVideoGain,
  cutVideoPreviewSpans,
  deleteVideoScene,
  editVideoPicture,
  formatVideoPreviewLink,
  parseVideoPreviewLink,
  restoreVideoPreviewSpans,
  type VideoPreviewSpans,
  videoDraftAfter,
  videoDraftPosition,
  videoGainAmplitude,
  videoPreviewLayersForEdit,
  videoTimelineToDraftTime,
} from '.';

const live = { captions: true, soundEffects: false };

describe('a preview link', () => {
  test.each<[string, Parameters<typeof formatVideoPreviewLink>]>([
    ['video-preview:A', ['A', null]],
    [
      'video-preview:!cm!A@0-3h0,4mo-9ga',
      [
        'A',
        [
          [0, 4.5],
          [6, 12.25],
        ],
        { ...live, music: true },
      ],
    ],
    ['video-preview:A@0-cuyo', ['A', [[0, 600]]]],
  ])('formats and parses %s', (link, [artifactId, spans, liveLayers]) => {
    // Times are milliseconds in base 36: 4.5 seconds are 4500, or 3 × 1296 + 17 × 36, written as
    // 3h0. The last case, cuyo, is 600000 and still allowed.
    expect(formatVideoPreviewLink(artifactId, spans, liveLayers)).toBe(link);
    expect(parseVideoPreviewLink(link)).toEqual({
      artifactId,
      spans,
      ...(liveLayers && { liveLayers }),
    });
  });

  // Covers a reserved id, letters out of order or missing, a missing id, an uppercase digit, a
  // second @, an empty item, overlapping spans, an end one millisecond too late (cuyp), and a text
  // of 14 + 267 characters.
  test.each([
    'none',
    '',
    '!ec!A',
    '!!A',
    '!c!',
    'A@0-3H0',
    'A@0-1@2-3',
    'A@0-1,',
    'A@0-5,4-6',
    'A@0-cuyp',
    'A@',
    'x'.repeat(267),
  ])('rejects %j', (rest) => {
    expect(parseVideoPreviewLink(`video-preview:${rest}`)).toBeNull();
  });

  // Ids with @ or a leading ! would be misread when parsed, and an empty list of spans is not the
  // same as null, which means the whole preview.
  test.each<[string | null, VideoPreviewSpans | null]>([
    [null, null],
    ['none', null],
    ['a@b', null],
    ['!a', null],
    ['A', []],
    ['A', [[0, 600.001]]],
    [
      'A',
      [
        [2, 3],
        [1, 4],
      ],
    ],
    ['x'.repeat(267), null],
  ])('for %j with %j contains no preview', (artifactId, spans) => {
    expect(formatVideoPreviewLink(artifactId, spans)).toBe('video-preview:none');
  });

  test('ignores other texts', () => expect(parseVideoPreviewLink('A')).toBeUndefined());
});

test('converts times of a preview with skipped sections', () => {
  // The spans last 3 and 2 seconds, so they fill 0 to 3 and 3 to 5 on the timeline.
  const spans: VideoPreviewSpans = [
    [2, 5],
    [8, 10],
  ];
  // Timeline second 4 is one second into the second span, hence 8 + 1 = 9. Second 9 is past the
  // end and gives the end of the last span.
  expect([4, 9].map((time) => videoTimelineToDraftTime(spans, time))).toEqual([9, 10]);
  // Second 6 lies in the skipped section and moves to 8, second 1 moves to the first start, and 11
  // is held at the end.
  expect([6, 1, 11].map((time) => videoDraftPosition(spans, time))).toEqual([
    { index: 1, draftTime: 8, timelineTime: 3 },
    { index: 0, draftTime: 2, timelineTime: 0 },
    { index: 1, draftTime: 10, timelineTime: 5 },
  ]);
  const cut = cutVideoPreviewSpans([[0, 10]], 2, 3);
  expect(cut).toEqual([
    [0, 2],
    [3, 10],
  ]);
  // The pieces 0 to 2, 2 to 3 and 3 to 10 touch, so they are merged back into one span.
  expect(restoreVideoPreviewSpans(cut, 2, [[0, 10]], 2, 3)).toEqual([[0, 10]]);
});

describe('a preview after an edit', () => {
  const captions = [{ id: 'c', start: 0, end: 1, text: 'Hi' }];
  // Scenes end on frames at 30 fps.
  const scenes = [aScene('a', 0, 3.7), aScene('b', 3.7, 121 / 30), aScene('c', 121 / 30, 10)];
  const before = aTimeline({ captions, scenes });
  const edited: VideoTimeline = { ...before, captions: [{ ...captions[0]!, text: 'Ho' }] };

  test('skips deleted scenes', () => {
    const after = deleteVideoScene(before, 'b', true)!;
    // The cut at 121 / 30 = 4.0333… is rounded to whole milliseconds, which gives 4.033.
    expect(videoDraftAfter(before, null, after)).toEqual([
      [0, 3.7],
      [4.033, 10],
    ]);
    // With the caption changed too, deleting the scene no longer explains the whole difference.
    expect(videoDraftAfter(before, null, { ...after, captions: edited.captions })).toBe(false);
  });

  test('is reused if the change is played live', () => {
    // The same caption edit needs a new render while captions are baked in, but none once they are
    // live.
    expect(videoDraftAfter(before, null, edited)).toBe(false);
    expect(videoDraftAfter(before, null, edited, live)).toBeNull();
    expect(videoDraftAfter(before, [[0, 10]], edited, live)).toEqual([[0, 10]]);
  });

  test('keeps layers live that it does not contain', () => {
    const music = [{ id: 'm', name: 'm', start: 0, end: 1, preset: 'upbeat' as const }];
    const preview = { previewArtifactId: 'p' };
    const layersFor = (after: object, more = {}) =>
      videoPreviewLayersForEdit(before, { ...before, ...after }, { ...preview, ...more });
    expect(layersFor({ music })).toEqual({ captions: false, soundEffects: false, music: true });
    // The earlier timeline already shows a caption, so the preview contains it and captions can't
    // become live.
    expect(layersFor({ captions: edited.captions })).toBeUndefined();
    // A preview with spans, even an empty list, doesn't gain a live music layer.
    expect(layersFor({ music }, { spans: [] })).toBeUndefined();
    // The second id equals the preview's id 'p', without which the studio voice would not be used.
    const voiceClean = { level: 'ai', studioArtifactId: 's', studioPreviewArtifactId: 'p' };
    expect(layersFor({ voiceClean }, { liveLayers: live, legacy: true })).toEqual({
      ...live,
      voice: true,
    });
    // Scenes without audio can't collide with voice blocks, and music and effects are both live,
    // as live voice gain requires.
    const silent = { ...before, scenes: scenes.map((scene) => ({ ...scene, audio: false })) };
    const liveLayers = { captions: false, soundEffects: true, music: true };
    const louder = { ...silent, mix: { voiceGainDb: 3 } };
    expect(videoPreviewLayersForEdit(silent, louder, { ...preview, liveLayers })).toEqual({
      ...liveLayers,
      voiceGain: true,
    });
  });
});

describe('a picture edit', () => {
  // Scene c lasts just 0.2 seconds, which limits the transitions on both of its sides, and g is a
  // gap that framing must skip.
  const scenes = [
    aScene('a', 0, 2),
    aScene('b', 2, 5),
    aScene('c', 5, 5.2),
    { ...aScene('g', 5.2, 8), gap: true as const },
  ];
  const timeline = aTimeline({
    scenes,
    sceneLayers: [{ ...aScene('l', 0, 2), layer: 1 }],
    voice: [{ id: 'v', start: 0, end: 1, text: '', sceneId: 'l' }],
  });
  const joins = { lane: 'transitions' } as const;

  test('changes the framing of all scenes or of a single one', () => {
    const framed = editVideoPicture(timeline, { lane: 'scenes', zoom: 1.2 });
    expect(framed?.scenes.map(({ zoom }) => zoom)).toEqual([1.2, 1.2, 1.2, undefined]);
    expect(framed?.sceneLayers).toEqual(timeline.sceneLayers);
    expect(editVideoPicture(timeline, { lane: 'scenes', id: 'g', zoom: 1.2 })).toBeNull();
  });

  test('removes only scenes on layers and keeps their speech', () => {
    // The layer scene was the last one, so the property itself disappears.
    const removed = editVideoPicture(timeline, { lane: 'scenes', id: 'l', remove: true });
    expect(removed).not.toHaveProperty('sceneLayers');
    expect(removed?.voice).toEqual([{ id: 'v', start: 0, end: 1, text: '' }]);
    expect(editVideoPicture(timeline, { lane: 'scenes', id: 'a', remove: true })).toBeNull();
  });

  test('limits transitions to the shorter scene', () => {
    const faded = editVideoPicture(timeline, { ...joins, kind: 'crossfade' })!;
    expect(faded.transitions.map(({ id, at }) => [id, at])).toEqual([
      ['join-1', 2],
      ['join-2', 5],
      ['join-3', 5.2],
    ]);
    // The first boundary has scenes of 2 and 3 seconds, so 0.35 fits. closeTo allows for the
    // rounding error in 5.2 - 5.
    expect(faded.transitions.map(({ duration }) => duration)).toEqual([
      0.35,
      expect.closeTo(0.2),
      expect.closeTo(0.2),
    ]);
    // The requested 10 seconds shrink to 2, the length of scene a.
    const one = editVideoPicture(faded, { ...joins, id: 'join-1', kind: 'slide', duration: 10 })!;
    expect(one.transitions[0]).toEqual({ id: 'join-1', at: 2, kind: 'slide', duration: 2 });
    // Found through its incoming scene, the transition keeps its id but loses its duration.
    const cut = editVideoPicture(one, { ...joins, incomingSceneId: 'b', kind: 'cut' })!;
    expect(cut.transitions[0]).toEqual({ id: 'join-1', at: 2, kind: 'cut' });
    expect(
      editVideoPicture(cut, { ...joins, id: 'join-1', remove: true })?.transitions,
    ).toHaveLength(2);
    const single = aTimeline({ scenes: [aScene('a', 0, 2)] });
    expect(editVideoPicture(single, { ...joins, kind: 'crossfade' })).toBeNull();
  });
});

test('sets the gain of a clip or lane', () => {
  const timeline = aTimeline();
  const gainDb = -6;
  expect(applyVideoGain(timeline, { lane: 'voice', gainDb })?.mix).toEqual({
    manualGain: true,
    voiceGainDb: -6,
  });
  expect(applyVideoGain(timeline, { lane: 'soundEffects', gainDb })).toEqual({
    ...timeline,
    mix: { manualGain: true },
    soundEffects: [],
  });
  expect(applyVideoGain(timeline, { lane: 'music', clipId: 'x', gainDb })).toBeNull();
  // -20 dB is 10^(-20 / 20) = 0.1, while -100 dB is expected to be exactly 0 instead of 0.00001.
  expect([0, -20, -100].map(videoGainAmplitude)).toEqual([1, 0.1, 0]);
});
