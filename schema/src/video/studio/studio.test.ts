/*
 * Checks the studio's helpers and schemas with small made-up timelines and literal expected
 * values. The builders at the top create only the timeline fields that the tested functions read,
 * and a cast hides the rest, so a function that starts reading another field needs it added there.
 * Most cases sit on a boundary, such as a tolerance, a minimum length or a missing price, and
 * their numbers follow from the constants in the tested modules.
 */
import * as v from 'valibot';
import type { VideoTimeline } from '../timeline';
import { VideoAudioEditSchema } from './audioEdits';
import {
  isSupportVideoName,
  sharedStockPosterUrl,
  supportVideoUrl,
  videoPreviewUrl,
} from './mediaAddresses';
import type { RestyleOptions } from './restyle';
import {
  restyleCountChoices,
  restyleCutWindow,
  restyleSceneQuote,
  restyleStretches,
} from './restyleStretches';
import { normalizeAudioTitle, soundIdentity, soundNameAlternatives } from './soundNames';
import { studioVoiceDubLanguageLabel } from './studioVoice';
import {
  SupportAnalysis,
  type SupportCandidate,
  TimelineCustomClipOrderInput,
} from './supportClips';
import {
  selectSupportScenes,
  supportCueWindows,
  supportGaps,
  supportPaceCounts,
  supportSceneQuote,
} from './supportWindows';
import { supportTranscript } from './transcript';

/**
 * Pairs keep the tables short; `spans` turns them into the objects that the functions take.
 */
type Spans = [start: number, end: number][];

const spans = (list: Spans) => list.map(([start, end]) => ({ start, end }));
/**
 * The empty `source` matters: scenes without one are skipped when looking for footage to restyle.
 */
const footage = (list: Spans) => spans(list).map((span) => ({ ...span, source: {} }));

/** Creates the parts of a timeline that these functions use. */
const aTimeline = (duration: number, parts: object = {}) =>
  ({
    duration,
    scenes: footage([[0, duration]]),
    captions: [],
    ...parts,
  }) as unknown as VideoTimeline;

/** Creates a video with one spoken word per second. */
const spoken = (duration: number, parts: object = {}) =>
  aTimeline(duration, {
    captions: Array.from({ length: Math.ceil(duration) }, (_, second) => ({
      start: second,
      end: second + 1,
      text: `w${second}`,
    })),
    ...parts,
  });

// Each row targets one rule. 13 seconds exceeds the longest stretch of 12, so it is cut into
// ceil(13 / 8) = 2 pieces of 6.5. Six scenes of 2 seconds are merged up to 8, and the remaining 4
// form their own stretch. The final 3 seconds of the 14 are too short alone and join the 7 before
// them, as 10 is within 12.
test.each<[string, VideoTimeline, Spans]>([
  ['a usual scene', aTimeline(10), [[0, 10]]],
  [
    'a long scene',
    aTimeline(30),
    [
      [0, 7.5],
      [7.5, 15],
      [15, 22.5],
      [22.5, 30],
    ],
  ],
  [
    'a scene of 13 seconds',
    aTimeline(13),
    [
      [0, 6.5],
      [6.5, 13],
    ],
  ],
  [
    'short scenes in a row',
    aTimeline(12, {
      scenes: footage([
        [0, 2],
        [2, 4],
        [4, 6],
        [6, 8],
        [8, 10],
        [10, 12],
      ]),
    }),
    [
      [0, 8],
      [8, 12],
    ],
  ],
  [
    'two usual scenes',
    aTimeline(9, {
      scenes: footage([
        [0, 5],
        [5, 9],
      ]),
    }),
    [
      [0, 5],
      [5, 9],
    ],
  ],
  [
    'a short end',
    aTimeline(14, {
      scenes: footage([
        [0, 4],
        [4, 11],
        [11, 14],
      ]),
    }),
    [
      [0, 4],
      [4, 14],
    ],
  ],
  [
    'a clip in the middle',
    aTimeline(10, { supportClips: spans([[3, 5]]) }),
    [
      [0, 3],
      [5, 10],
    ],
  ],
  ['a clip at the very start', aTimeline(10, { supportClips: spans([[0, 0.001]]) }), [[0, 10]]],
  ['a rest of 1.4 seconds', aTimeline(10, { sceneLayers: spans([[0, 8.6]]) }), []],
  ['a video that is too short', aTimeline(3.9), []],
  [
    'generated footage in between',
    aTimeline(9, {
      scenes: [
        ...footage([[0, 3]]),
        { start: 3, end: 6, source: {}, generated: true },
        ...footage([[6, 9]]),
      ],
    }),
    [
      [0, 3],
      [6, 9],
    ],
  ],
])('the stretches of %s', (_, timeline, expected) => {
  // The empty results have two causes: a rest of 1.4 seconds is below the shortest stretch of 1.5,
  // while 3.9 seconds of video can't supply the 4 seconds that a generated clip needs. A clip of
  // 0.001 seconds falls within the tolerance and cuts nothing off.
  expect(restyleStretches(timeline).map(({ start, end }) => [start, end])).toEqual(expected);
});

test('the id of a stretch contains its times, and its quote the transcript', () => {
  // The clips leave 1.5 to 9.25 free, which is 7.75 seconds and therefore stays in one piece.
  const supportClips = spans([
    [0, 1.5],
    [9.25, 12],
  ]);
  // Words that are only partly inside count too: w1 lasts from 1 to 2 and w9 from 9 to 10.
  expect(restyleStretches(spoken(12, { supportClips }))[0]).toEqual({
    id: 'restyle-1500-9250',
    start: 1.5,
    end: 9.25,
    quote: 'w1 w2 w3 w4 w5 w6 w7 w8 w9',
  });
});

test('a restyled stretch is priced by whole seconds', () => {
  // The price for 11 seconds lies above `maxSeconds` on purpose, to show that a price alone isn't
  // enough.
  const options: RestyleOptions = {
    minSeconds: 4,
    maxSeconds: 10,
    defaultQuality: 'low',
    qualities: [{ quality: 'low', prices: { 4: 0.4, 5: 0.5, 11: 1.1 } }],
  };
  const price = (end: number) => restyleSceneQuote(options, 'low', { start: 0, end });
  // 2 is raised to the minimum of 4. 4.0005 stays at 4 because 0.001 is subtracted before rounding
  // up, while 4.002 becomes 5. 6 has no price, and 10.5 becomes 11, which is over the maximum.
  expect([2, 4.0005, 4.002, 6, 10.5].map(price)).toEqual([
    { seconds: 4, usd: 0.4 },
    { seconds: 4, usd: 0.4 },
    { seconds: 5, usd: 0.5 },
    null,
    null,
  ]);
  expect(restyleSceneQuote(options, 'high', { start: 0, end: 4 })).toBeNull();
  // The 2 seconds need a source of 4, but only 2 remain after 58, so the cut moves back to 60 - 4
  // = 56.
  expect(restyleCutWindow({ start: 58, end: 60 }, 60)).toEqual({ from: 56, seconds: 4 });
});

test.each([
  [20, { counts: [8, 16], all: 20, preselect: 8 }],
  [16, { counts: [8, 16], preselect: 8 }],
  [5, { counts: [], all: 5, preselect: 5 }],
  [0, { counts: [], preselect: 0 }],
])('the choices for %d stretches', (all, expected) => {
  // `all` appears only when it isn't already one of the round numbers, hence its absence for 16,
  // and it is omitted for 0.
  expect(restyleCountChoices(all)).toEqual(expected);
});

test('the transcript consists of single words if they have times', () => {
  const word = (start: number, end: number, text: string) => ({ start, end, text });
  // The captions are out of order on purpose, since the transcript has to be sorted by time. Words
  // without duration can't be placed singly, so their caption becomes one entry with the joined
  // text.
  const captions = [
    { ...word(4, 5, ' '), words: [word(4, 4, 'no'), word(4, 4, 'time')] },
    { ...word(1, 3, 'One two'), words: [word(1, 2, ' One '), word(2, 3, 'two')] },
    { ...word(3, 4, ' Three '), words: [] },
    word(5, 6, ' '),
  ];
  expect(supportTranscript(aTimeline(6, { captions })).map(({ text }) => text)).toEqual([
    'One',
    'two',
    'Three',
    'no time',
  ]);
});

test('a video is divided into windows of different lengths', () => {
  const windows = supportCueWindows(spoken(60));
  expect(windows).toHaveLength(20);
  // w2 is spoken from 2 to 3, so its beat is moved to the start of the window at 2.5. The other
  // beats keep the start of their word.
  expect(windows[0]).toEqual({
    slot: 0,
    start: 2.5,
    limit: 3.009,
    quote: 'w2 w3 w4 w5',
    beats: [2.5, 3, 4, 5].map((at, index) => ({ at, text: `w${index + 2}` })),
  });
  // Short videos still get one window that reaches the end: 1 + 3 = 4 here, and 0 + 2 = 2 below.
  // At 0.8 seconds, or without any speech, there is none.
  expect(supportCueWindows(spoken(4))).toMatchObject([{ start: 1, limit: 3 }]);
  expect(supportCueWindows(spoken(2))).toMatchObject([{ start: 0, limit: 2 }]);
  expect(supportCueWindows(spoken(0.8))).toEqual([]);
  expect(supportCueWindows(aTimeline(60))).toEqual([]);
});

test('a window starts with the first word and excludes covered spans', () => {
  const captions = [{ start: 3, end: 20, text: 'late' }];
  expect(supportCueWindows(aTimeline(20, { captions }))[0]).toMatchObject({ slot: 0, start: 3 });

  const clip = { supportClips: spans([[30, 33]]) };
  const windows = supportCueWindows(spoken(60, clip), spans([[10, 12]]));
  // A window is free if it begins after a covered span or ends before it, with touching allowed.
  // The defaults of 0 only satisfy the type checker.
  const isFree = windows.every(({ start, limit }) =>
    [
      [30, 33],
      [10, 12],
    ].every(([from = 0, to = 0]) => start >= to || start + limit <= from),
  );
  expect(isFree).toBe(true);
  // Slots stay consecutive from 0, without holes where spans were excluded.
  expect(windows.map(({ slot }) => slot)).toEqual(windows.map((_, index) => index));

  const gaps = supportGaps(spoken(60, clip));
  // The clip at 30 splits the windows into two groups, and the first and last window of each group
  // lie on the same side of it.
  expect(gaps.map((gap) => [gap[0]!.start < 30, gap.at(-1)!.start < 30])).toEqual([
    [true, true],
    [false, false],
  ]);
});

test('a longer video has more clips', () => {
  expect(supportPaceCounts(60)).toEqual({ low: 5, medium: 9, high: 20 });
  expect(supportPaceCounts(2)).toEqual({ low: 1, medium: 1, high: 1 });
});

test('the most important clips are ordered, at the price of the shortest sufficient duration', () => {
  // The index serves as the start, so the ranks 5, 1, 3, 2 lie at 0, 1, 2, 3. Choosing three drops
  // rank 5 and returns the others by time, not by rank.
  const candidates = [5, 1, 3, 2].map((rank, start) => ({ rank, start }) as SupportCandidate);
  const ranks = (count: number) =>
    selectSupportScenes({ candidates }, count).map(({ rank }) => rank);
  expect([ranks(3), ranks(0), ranks(-1)]).toEqual([[1, 3, 2], [], []]);

  // The key `any` isn't a duration and must not be offered as one, although it is the cheapest.
  const prices = { 4: 0.4, 6: 0.6, 8: 0.8, any: 0 };
  const seconds = (end: number) => supportSceneQuote({ prices }, { start: 0, end })?.seconds;
  // 4.0005 is still within the tolerance of 4, 4.5 needs the next priced duration, and 9 exceeds
  // the longest.
  expect([4.0005, 4.5, 9].map(seconds)).toEqual([4, 6, undefined]);
});

/**
 * Incomplete by itself: replacing requires the ids to replace, so this object is among the refused
 * values below.
 */
const analysis = { strategy: 'replace', source: 'ai', count: 2 };
/**
 * Valid as it stands. Each refused variant changes a single field, so only that field can be the
 * reason.
 */
const order = {
  botId: 'b',
  artifactId: 'a',
  prompt: 'A cat',
  start: 0,
  duration: 4,
  modelId: 'm',
  quality: 'low',
  approvedUsd: 0,
  clientNonce: '3f0c1a52-9a55-4f0e-8c5b-0d8f6f1f2a11',
};

test.each<[string, v.GenericSchema, unknown[], unknown[]]>([
  [
    'a request for a plan',
    SupportAnalysis,
    [
      { ...analysis, replaceIds: ['a', 'b'] },
      { ...analysis, strategy: 'add' },
    ],
    [
      analysis,
      { ...analysis, replaceIds: ['a', 'a'] },
      { ...analysis, strategy: 'add', replaceIds: ['a'] },
    ],
  ],
  [
    'the order of a clip',
    TimelineCustomClipOrderInput,
    [order],
    [
      { ...order, duration: 5 },
      { ...order, prompt: ' cat ' },
      { ...order, clientNonce: 'n' },
    ],
  ],
  [
    'an edit of the sound',
    VideoAudioEditSchema,
    [
      { action: 'remove', lane: 'voice', id: 'a' },
      { action: 'setVolume', lane: 'music', gainDb: 24 },
      { action: 'addFile', lane: 'music', artifactId: 'a', start: 600, duration: 1 },
    ],
    [
      { action: 'clearLane', lane: 'voice' },
      { action: 'addMusic', preset: 'whoosh', name: 'Whoosh' },
      { action: 'setDucking', lane: 'music', enabled: true },
      { action: 'addFile', lane: 'music', artifactId: 'a', start: 0, duration: 0 },
    ],
  ],
])('%s is checked', (_, schema, taken, refused) => {
  const isTaken = (value: unknown) => v.is(schema, value);
  // Comparing filtered lists instead of booleans makes a failure show the offending values.
  expect(taken.filter((value) => !isTaken(value))).toEqual([]);
  // In the audio rows, `clearLane` excludes the voice, 'whoosh' isn't a music preset, ducking
  // takes no lane, and a duration must be above 0.
  expect(refused.filter(isTaken)).toEqual([]);
});

test('ids are escaped in addresses', () => {
  // The escaped slash keeps an id within one path segment.
  expect(videoPreviewUrl('a/b', 'ñ?', '')).toBe('/api/video-workspace/preview/a%2Fb/%C3%B1%3F');
  expect(supportVideoUrl('a', 'b')).toBe('/api/video-workspace/support/a/b?playback=faststart');
  // The space comes before the fixed parameter, and its ampersand is escaped so that it can't
  // begin another one.
  expect(supportVideoUrl('a', 'b', 's&')).toBe(
    '/api/video-workspace/support/a/b?spaceId=s%26&playback=faststart',
  );
  expect(sharedStockPosterUrl('a', 's')).toBe(
    '/api/video-workspace/shared-stock/a/poster?spaceId=s',
  );
  const names = [
    'generated-a_1.mp4',
    'STOCK-A.MP4',
    'stock-.mp4',
    'x/stock-a.mp4',
    'stock-a.b.mp4',
  ];
  // Case is ignored, but at least one character must follow the hyphen, and neither a folder nor a
  // second dot is allowed.
  expect(names.map(isSupportVideoName)).toEqual([true, true, false, false, false]);
});

test.each([
  ['Door Slam', 'portazo'],
  ['Golpe de una puerta', 'portazo'],
  ['Portazo fuerte', 'fuerte portazo'],
  ['Loud door slam', 'fuerte portazo'],
  ['Efecto de sonido: Notificación', 'notificacion'],
  ['Sound effect - soft bubble', 'burbuja suave'],
  ['Click then bell', 'clic then campana'],
  ['Campana antes del portazo', 'campana antes portazo'],
  ['Whoosh de aire', 'aire barrido'],
  ['Short wooden knock', 'corto knock madera'],
  ['Metálico doble', 'doble metalico'],
  ['Sonido de la', ''],
])('"%s" is the sound "%s"', (name, identity) => {
  // Synonyms are replaced first, then stop words are removed and the rest is sorted: 'Loud door
  // slam' becomes 'fuerte portazo'. Words such as 'then' or 'antes' keep the spoken order. A name
  // made only of fillers and stop words gives an empty key.
  expect(soundIdentity(name)).toBe(identity);
});

test('normalizes titles and finds synonyms of sounds', () => {
  expect(normalizeAudioTitle('Salón  de JAZZ_nocturno!')).toBe('salon de jazz nocturno');
  expect(soundNameAlternatives('click')).toEqual(['clic', 'click']);
  // The lookup is exact, so callers have to normalize the name first.
  expect(soundNameAlternatives('Click')).toEqual([]);
});

test.each([
  ['EN', undefined, 'Inglés'],
  ['en', 'es-MX', 'English'],
  ['xx', 'es', undefined],
  [undefined, 'es', undefined],
])('the name of the language %s in %s is %s', (code, locale, label) => {
  // The case of the code doesn't matter, and an unknown or absent code gives no label.
  expect(studioVoiceDubLanguageLabel(code, locale)).toBe(label);
});
