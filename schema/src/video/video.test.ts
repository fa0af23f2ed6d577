/*
 * Tests the video schemas and their helpers through public functions, mostly with tables of small
 * changes to a valid input. The timeline tests spread overrides over one minimal document and
 * compare the complete list of issues, so wording, paths and order are all fixed. The later groups
 * cover caption templates and styles, the state of the voice enhancement, the workspace and the
 * edit commands, where only acceptance is checked. Many rows come in pairs just inside and just
 * outside a limit, so a changed limit or tolerance shows up as a failing row.
 */
import * as v from 'valibot';

import {
  getVideoCaptionTemplate,
  VIDEO_CAPTION_TEMPLATES,
  videoCaptionTemplateName,
  videoCaptionTemplatePatch,
} from './captionTemplates';
import {
  VideoClipMoveSchema,
  VideoPictureEditSchema,
  VideoSceneEditSchema,
  VideoSettingsSchema,
} from './editCommands';
import { VIDEO_CAPTION_TEMPLATE_IDS, VIDEO_TIMELINE_LIMITS } from './limits';
import { VideoCaptionStyleSchema } from './soundTrack';
import {
  formatVideoTimelineIssues,
  parseVideoTimeline,
  parseVideoTimelineJson,
  type VideoTimeline,
} from './timeline';
import {
  resolveVideoCaptionStyle,
  VideoWorkspaceSchema,
  videoCaptionCenter,
  videoVoiceEnhancementState,
} from './workspace';

/**
 * Uses the id as the name too. The last argument can add members or replace earlier ones, as the
 * row with the end "2" does to give a time the wrong type.
 */
const scene = (id: string, start: number, end: number, more = {}) => ({
  id,
  name: id,
  start,
  end,
  ...more,
});
/**
 * Lies within the five seconds of the default document, so a row needs to override only the member
 * it is about.
 */
const clip = (more: object) => ({ id: 'a', name: 'a', start: 1, end: 2, ...more });
/**
 * The smallest valid timeline: two adjacent scenes, 0–2 and 2–5, fill a duration of 5 with a
 * single boundary at 2. Overrides replace whole members, so a row that passes scenes must again
 * fill the video or expect further issues.
 */
const document = (more: object = {}) => ({
  version: 1,
  title: 'Launch',
  width: 1080,
  height: 1920,
  fps: 30,
  duration: 5,
  scenes: [scene('s1', 0, 2), scene('s2', 2, 5)],
  ...more,
});
/**
 * An accepted document gives an empty list, which lets valid and invalid rows share one table.
 */
const issuesOf = (value: unknown) => {
  const result = parseVideoTimeline(value);
  return result.ok ? [] : result.issues;
};
/**
 * The default items are empty objects. They would be invalid as scenes or words, so rows that
 * expect only a size issue also prove that the items were never validated.
 */
const many = (count: number, item: (index: number) => unknown = () => ({})) =>
  Array.from({ length: count }, (_, index) => item(index));
/**
 * The text is empty and the caption spans 1 to 3, so the rows can place words just before its
 * start or after its end.
 */
const caption = (words: object[]) => ({ id: 'c', start: 1, end: 3, text: '', words });
const word = (start: number, end: number) => ({ start, end, text: 'w' });
/**
 * The spaces around the prompt are deliberate: the first test expects them to be trimmed.
 */
const support = { artifactId: 'clip7', prompt: ' a sea ', start: 0, end: 2 };
/**
 * Sits on the only boundary of the default document and, at 1 second, stays below the limit of 2
 * set by the shorter scene.
 */
const fade = { id: 't', at: 2, kind: 'crossfade', duration: 1 };

describe('a timeline document', () => {
  test('is parsed without nulls and unknown members, and with default lists', () => {
    const read = parseVideoTimeline(
      document({
        look: null,
        colour: 'red',
        supportClips: [{ ...support, id: 'b', file: 'support/clip7.mp4', layer: null }],
      }),
    );
    // The two nulls and the unknown colour are gone, and the prompt is trimmed. Five lists appear
    // as empty defaults, while sceneLayers and soundEffects have no default and stay absent.
    expect(read).toEqual({
      ok: true,
      timeline: {
        ...document(),
        supportClips: [{ ...support, id: 'b', file: 'support/clip7.mp4', prompt: 'a sea' }],
        transitions: [],
        voice: [],
        captions: [],
        music: [],
        steps: [],
      },
    });
  });

  // Each row holds overrides for the document and the exact issues expected. The title of 200
  // musical symbols is accepted although each takes two UTF-16 units, so a limit based on string
  // length would wrongly refuse it. The word times 0.9996 and 0.9994 lie on either side of the
  // tolerance before a caption that starts at 1.
  test.each<[object, string[]]>([
    // Single members
    [{ version: 2 }, ['version: must be 1, got 2']],
    [{ version: undefined }, ['version: must be 1, got nothing']],
    [{ title: '𝄞'.repeat(200) }, []],
    [{ title: 'x'.repeat(201) }, ['title: must be at most 200 characters, got 201']],
    [{ title: '   ' }, ['title: must not be empty']],
    [{ title: null }, ['title: is required']],
    [{ width: 1080.5 }, ['width: must be an integer from 16 to 8192, got 1080.5']],
    [{ fps: '30' }, ['fps: must be a number from 1 to 120, got "30"']],
    [{ look: 'x'.repeat(40) }, [expect.stringMatching(/^look: .* or "mono", got "x{40}"$/)]],
    [{ look: 'x'.repeat(41) }, [expect.stringMatching(/, got "x{38}\.\.\."$/)]],
    [{ focus: 9 }, ['focus: must be an object like {"at": 9.0}, got 9']],
    [
      { scenes: [scene('s1', 0, 2), scene('s1', 2, 5)] },
      ['scenes[1].id: must be unique, "s1" is already used by scenes[0]'],
    ],
    [{ scenes: [null] }, ['scenes[0]: must be an object, got null']],
    // An invalid value still allows the other rules to run, a wrong type doesn't.
    [
      { scenes: [scene('s1', 0, 2), scene('s2', 2, 2)] },
      [
        'scenes[1].end: must be greater than start (2.0), got 2',
        'duration: must equal scenes[1].end (2.0), got 5',
      ],
    ],
    [
      { scenes: [scene('s1', 0, 2, { end: '2' })], transitions: [fade] },
      ['scenes[0].end: must be a number, got "2"'],
    ],
    // Ranges to record again
    ...[2.0004, 2.0006].map((end): [object, string[]] => {
      // The range may exceed its scene, which ends at 2, by no more than the tolerance: 2.0004 is
      // accepted and 2.0006 is refused. The comparison with 2.0005 below only picks the expected
      // result for each.
      const review = { kind: 'retake', note: 'n', ranges: [{ start: 1, end, note: 'n' }] };
      const refusal =
        'scenes[0].review.ranges[0]: must be ordered, non-overlapping and inside the scene';
      return [
        { scenes: [scene('s1', 0, 2, { review }), scene('s2', 2, 5)] },
        end > 2.0005 ? [refusal] : [],
      ];
    }),
    // Sizes are checked first.
    [{ scenes: many(201), title: 3 }, ['scenes: must have at most 200 items, got 201']],
    [
      { captions: [{ words: many(251) }] },
      ['captions[0].words: must have at most 250 items, got 251'],
    ],
    [
      { captions: many(21, () => ({ words: many(240) })) },
      ['captions: must have at most 5000 words in all, got 5040'],
    ],
    // Scenes must fill the video.
    [{ scenes: [scene('s1', 0, 2), scene('s2', 2.0004, 5)] }, []],
    [
      { scenes: [scene('s1', 0, 2), scene('s2', 2.5, 5)] },
      ['scenes[0].end: must equal scenes[1].start (2.5), got 2'],
    ],
    [{ duration: 6 }, ['duration: must equal scenes[1].end (5.0), got 6']],
    [{ scenes: [], duration: 3 }, ['duration: must be 0 when there are no scenes, got 3']],
    // Transitions
    [
      { transitions: [fade, { ...fade, id: 'u' }] },
      ['transitions[1].at: only one transition per boundary; transitions[0] is already at 2.0'],
    ],
    [
      { transitions: [{ ...fade, duration: 3 }] },
      ['transitions[0].duration: must be at most 2.0 (the shorter neighbouring scene), got 3'],
    ],
    [
      { transitions: [{ id: 't', at: 2, kind: 'crossfade' }] },
      ['transitions[0].duration: is required for crossfade (seconds, greater than 0)'],
    ],
    [
      { transitions: [{ id: 't', at: 3, kind: 'cut' }] },
      ['transitions[0].at: must be the time of a boundary between two scenes (2.0), got 3'],
    ],
    // Layers and support clips
    [
      { sceneLayers: [scene('s1', 0, 2, { layer: 1 })] },
      ['sceneLayers[0].id: must be unique across scene tracks'],
    ],
    ...[1.9996, 1.999].map((start): [object, string[]] => [
      {
        sceneLayers: [scene('l', start, 3, { layer: 2 })],
        supportClips: [{ ...support, id: 'b', file: 'support/clip7.mp4', layer: 2 }],
      },
      start < 1.9995 ? ['supportClips[0].start: must not overlap a scene on its layer'] : [],
    ]),
    [
      {
        supportClips: [{ ...support, id: 'b', mediaType: 'image/png', file: 'support/clip7.mp4' }],
      },
      ['supportClips[0].file: must match the support artifact'],
    ],
    // Audio and captions
    [{ captions: [caption([word(0.9996, 1.5), word(1.5, 2)])] }, []],
    [
      { captions: [caption([word(0.9994, 1.5), word(1.4, 3.1)])] },
      [
        "captions[0].words[0].start: must be at least the caption's start (1.0), got 0.9994",
        "captions[0].words[1].end: must be at most the caption's end (3.0), got 3.1",
        'captions[0].words[1].start: must not start before the previous word ends (1.5), got 1.4',
      ],
    ],
    [{ soundEffects: [clip({})] }, ['soundEffects[0].preset: choose a preset or an audio file']],
    [{ music: [clip({})] }, []],
    [{ music: [clip({ artifactId: 'm' })] }, ['music[0].file: must match the audio artifact']],
    [
      { music: [clip({ peaks: [0.5, 2, 3, 4, 5, '6'] })] },
      [
        ...[1, 2, 3].map(
          (index) => `music[0].peaks[${index}]: must be a number from 0 to 1, got ${index + 1}`,
        ),
        'music[0].peaks: 2 more values are not numbers from 0 to 1',
      ],
    ],
    [
      { music: [clip({ end: 6 })] },
      ['music[0].end: must be at most the video duration (5.0), got 6'],
    ],
    [
      {
        voiceClean: {
          level: 'ai',
          studioSpans: [
            [0, 5],
            [4, 8],
          ],
        },
      },
      ['voiceClean.studioSpans: Studio voice ranges must be ordered and non-overlapping'],
    ],
    [{ captionStyle: { color: '#ffd700', wordsPerGroup: 1 } }, []],
    [
      { captionStyle: { color: '#FFD70', wordsPerGroup: 2.5 } },
      [
        'captionStyle.color: must be a #RRGGBB color',
        'captionStyle.wordsPerGroup: must be an integer from 1 to 5, got 2.5',
      ],
    ],
  ])('%j is refused with %j', (more, issues) => {
    // Compares the whole list in order, so an additional or missing issue fails too. In the row
    // with peaks, five of the six values are wrong, but only the first three are named and the
    // other two are summed up in one issue.
    expect(issuesOf(document(more))).toEqual(issues);
  });

  test('lists at most eight boundaries in an error', () => {
    // Eleven scenes of one second have ten boundaries, at 1 to 10. That is two more than an error
    // names, so the list must end with dots after 8.0.
    const scenes = many(11, (index) => scene(`s${index}`, index, index + 1));
    // A cut needs no duration, so its position at 1.5, in the middle of a scene, is the only thing
    // to refuse.
    const [issue] = issuesOf(
      document({ scenes, duration: 11, transitions: [{ id: 't', at: 1.5, kind: 'cut' }] }),
    );
    expect(issue).toContain('(1.0, 2.0, 3.0, 4.0, 5.0, 6.0, 7.0, 8.0, ...), got 1.5');
  });

  test('is parsed from a string or bytes of limited size', () => {
    const text = JSON.stringify(document());
    // The text is plain ASCII, so its length equals its size in bytes. JSON permits trailing
    // spaces, which makes this a valid document of exactly the maximum size.
    const padded = text.padEnd(VIDEO_TIMELINE_LIMITS.bytes);
    expect(parseVideoTimelineJson(padded).ok).toBe(true);
    expect(parseVideoTimelineJson(new TextEncoder().encode(text)).ok).toBe(true);
    // One input for each way to fail, in the order of the checks: a single byte too many,
    // malformed UTF-8, broken JSON, and valid JSON that isn't an object. The padded case also
    // shows that the original text is measured, since the parsed value alone would be small
    // enough.
    expect([
      parseVideoTimelineJson(`${padded} `),
      parseVideoTimelineJson(Uint8Array.of(0x22, 0xc3, 0x22)),
      parseVideoTimelineJson('{'),
      parseVideoTimelineJson('null'),
      parseVideoTimelineJson('[]'),
    ]).toEqual(
      [
        'document: must be at most 524288 bytes (512 KiB), got 524289',
        'document: is not UTF-8 text',
        expect.stringMatching(/^document: is not valid JSON: ./),
        'document: must be a JSON object, got null',
        'document: must be a JSON object, got a list of 0 items',
      ].map((issue) => ({ ok: false, issues: [issue] })),
    );
  });

  test('only the first issues are listed', () => {
    // String turns each index into text, giving 52 issues. With the default maximum of 50 that
    // makes 50 lines and a last one for the remaining 2.
    const lines = formatVideoTimelineIssues(many(52, String) as string[]).split('\n');
    expect(lines).toHaveLength(51);
    expect(lines.at(-1)).toBe('  ... and 2 more');
  });
});

describe('caption templates', () => {
  test('templates contain valid styles and are in the order of their ids', () => {
    // The order is part of the comparison, so a template added or moved in one list must be added
    // or moved in the other.
    expect(VIDEO_CAPTION_TEMPLATES.map(({ id }) => id)).toEqual(VIDEO_CAPTION_TEMPLATE_IDS);
    for (const { id } of VIDEO_CAPTION_TEMPLATES)
      expect(v.is(VideoCaptionStyleSchema, videoCaptionTemplatePatch(id))).toBe(true);
  });

  // Ids are case-sensitive, so "Karaoke" is unknown. "constructor" is included because a lookup in
  // a plain object would find that inherited member instead of falling back to the default.
  test.each([undefined, '', 'Karaoke', 'constructor'])('%p selects the default template', (id) => {
    expect(getVideoCaptionTemplate(id).id).toBe('custom');
  });

  // The language must match as a whole subtag, whatever its case: "es" may be followed by a hyphen
  // and a region, but "est" is another language, and an underscore isn't accepted as a separator.
  test.each([
    ['es', 'Rápido'],
    ['ES', 'Rápido'],
    ['es-419', 'Rápido'],
    ['est', 'Fast'],
    ['es_MX', 'Fast'],
    [undefined, 'Fast'],
  ])('in %p the name is %p', (locale, name) => {
    expect(videoCaptionTemplateName({ name: 'Fast', nameEs: 'Rápido' }, locale)).toBe(name);
  });

  test('later styles take precedence, and both override a template', () => {
    // The second color wins, but the undefined template must not erase "karaoke" from the first
    // style. The grouping of 4 words comes from that template, since neither style sets it.
    expect(
      resolveVideoCaptionStyle(
        { template: 'karaoke', color: '#111111' },
        { color: '#222222', template: undefined },
      ),
    ).toMatchObject({ template: 'karaoke', color: '#222222', wordsPerGroup: 4, uppercaseUpTo: 3 });
    expect(resolveVideoCaptionStyle()).toMatchObject({ template: 'custom', wordsPerGroup: 2 });
    // toMatchObject ignores additional members, so the absence of an animation needs its own
    // check.
    expect(resolveVideoCaptionStyle()).not.toHaveProperty('animation');
  });

  // An empty style stands at a different height in portrait and landscape, so the default depends
  // on the frame. An explicit y is returned unchanged. The last row combines a size with a font
  // scale.
  test.each([
    [{}, 1080, 1920, 0.624996875],
    [{}, 1920, 1080, 0.88555],
    [{ position: 'center' }, 1080, 1920, 0.5],
    [{ y: 0.3 }, 1080, 1920, 0.3],
    [{ size: 'lg', fontScale: 2 }, 1080, 1080, 0.826],
  ] as const)('%j on %d × %d stands at %d', (style, width, height, y) => {
    // The height is computed in floating point and compared to nine decimals, while x must be
    // exactly the middle.
    expect(videoCaptionCenter(style, width, height)).toEqual({ x: 0.5, y: expect.closeTo(y, 9) });
  });
});

// Enabled follows the level: it is true in the "ai" rows, even without a file, and false for
// "light". Prepared can be true independently of it, as the "light" row shows with its aiFile.
test.each([
  [undefined, true, false, false],
  [{ level: 'light', source: 'a', aiFile: 'b' }, false, false, true],
  [{ level: 'ai' }, true, true, true],
  [{ level: 'ai', source: 'a', file: 'b' }, false, true, true],
  [{ level: 'ai', source: 'a', file: 'c' }, false, true, false],
] as const)(
  'the voice of %j: ready %p, enabled %p, prepared %p',
  (voiceClean, ready, enabled, prepared) => {
    // The file "b" is what the rows refer to. With ready false, the "ai" row naming "b" counts as
    // prepared and the one naming "c" doesn't.
    const voice = [{ id: 'v', start: 0, end: 1, text: '', file: 'b' }];
    expect(videoVoiceEnhancementState({ voiceClean, voice }, ready)).toEqual({ enabled, prepared });
  },
);

test('a workspace requires a preview, which can be null', () => {
  // document() leaves out the lists that parsing fills with defaults and that VideoTimeline
  // requires, hence the cast.
  const workspace = {
    timeline: document() as VideoTimeline,
    version: 1,
    updatedAt: '',
    timelineArtifactId: 'a',
    previewArtifactId: null,
    previewVersion: null,
  };
  expect(v.is(VideoWorkspaceSchema, workspace)).toBe(true);
  // Destructuring drops the key entirely. A null preview passes above, but a missing one must
  // fail, because nullable isn't the same as optional.
  const { previewArtifactId, ...without } = workspace;
  expect(v.is(VideoWorkspaceSchema, without)).toBe(false);
});

describe('edit commands', () => {
  const trim = { action: 'trim', edge: 'end', linked: true };
  // Incomplete on purpose: the table refuses it as it stands and accepts it once a mode and linked
  // are added.
  const move = { lane: 'scenes', clipId: 'a', start: 1 };
  // Hides the support clip declared at the top of the file. Here it only names a lane and a clip
  // for the move commands.
  const support = { lane: 'supportClips', clipId: 'a' };
  const insert = { ...support, mode: 'insert', targetId: 'b', side: 'after' };
  const [settings, picture, edit, clipMove] = [
    VideoSettingsSchema,
    VideoPictureEditSchema,
    VideoSceneEditSchema,
    VideoClipMoveSchema,
  ];

  // Rows often extend a command by one member to show which combinations are refused. The insert
  // command is accepted, but not with a start as well, and a removal is accepted, but not together
  // with a zoom. The title of 200 letters between spaces passes because it is trimmed before its
  // length is checked.
  test.each<[v.GenericSchema, object, boolean]>([
    [settings, {}, false],
    [settings, { cuts: {}, captionStyle: {} }, false],
    [settings, { captionStyle: { uppercase: false } }, true],
    [settings, { title: '   ' }, false],
    [settings, { title: ` ${'x'.repeat(200)} ` }, true],
    [settings, { targetLufs: -4.9 }, false],
    [settings, { cuts: { source: 'a', zoom: 1.1 } }, false],
    [picture, { lane: 'scenes', remove: true }, false],
    [picture, { lane: 'scenes', id: 'a' }, false],
    [picture, { lane: 'scenes', id: 'a', remove: true }, true],
    [picture, { lane: 'scenes', id: 'a', remove: true, zoom: 1.1 }, false],
    [picture, { lane: 'scenes', fit: 'contain' }, true],
    [picture, { lane: 'transitions', duration: 1 }, false],
    [picture, { lane: 'transitions', kind: 'slide', duration: 10 }, true],
    [picture, { lane: 'transitions', kind: 'slide', duration: 0 }, false],
    [picture, { lane: 'transitions', kind: 'cut', id: 'a', incomingSceneId: 'b' }, false],
    [picture, { lane: 'transitions', kind: 'cut', id: 'a', remove: false }, false],
    [edit, { ...trim, delta: 0 }, false],
    [edit, { ...trim, delta: -600 }, true],
    [edit, { action: 'delete' }, false],
    [edit, { action: 'keepRetake', start: 1, end: 1 }, false],
    [edit, { action: 'deleteRetake', start: 0, end: 0.001 }, true],
    [edit, { action: 'keep', linked: true }, false],
    [clipMove, move, false],
    [clipMove, { ...move, mode: 'layer', linked: true, layer: 0 }, false],
    [clipMove, { ...move, mode: 'place', linked: true }, true],
    [clipMove, { ...move, lane: 'transitions', start: 600 }, true],
    [clipMove, { ...move, lane: 'transitions', start: 600.01 }, false],
    [clipMove, { ...support, start: 1, layer: 0 }, true],
    [clipMove, insert, true],
    [clipMove, { ...insert, start: 1 }, false],
    [clipMove, { ...insert, clipId: 'x'.repeat(201) }, false],
  ])('%#: %j', (schema, command, accepted) => {
    // Only acceptance is compared, not the reason. A refused row is therefore meaningful only if
    // the rest of its command is valid, so keep it close to an accepted one.
    expect(v.is(schema, command)).toBe(accepted);
  });
});
