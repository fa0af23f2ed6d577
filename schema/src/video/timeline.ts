/*
 * Turns a parsed value or raw JSON into a typed timeline, or into a list of readable issues with
 * paths. Data passes through ever costlier steps: the byte count, the test for a JSON object, the
 * list sizes, the removal of nulls, the schema of each member, and finally the rules that compare
 * times across tracks. The order matters, because each early step limits the work of those after
 * it. parseVideoTimelineJson does the decoding and then hands over to parseVideoTimeline, so both
 * entry points return the same kind of result.
 */
import * as v from 'valibot';

import { rules } from '../shared/fields';
import { utf8Length } from '../shared/textMeasures';
import { VIDEO_TIMELINE_LIMITS as LIMITS, VIDEO_LOOKS, VIDEO_TIMELINE_VERSION } from './limits';
import {
  VideoLayerSceneSchema,
  VideoSceneSchema,
  VideoSupportClipSchema,
  VideoTransitionSchema,
} from './pictureTrack';
import { choiceOf, filledText, isJsonObject, list, mustBe, record, strictNumber } from './refusals';
import {
  VideoCaptionSchema,
  VideoCaptionStyleSchema,
  VideoCutsSchema,
  VideoFocusSchema,
  VideoMixSchema,
  VideoMusicClipSchema,
  VideoSoundEffectSchema,
  VideoStepSchema,
  VideoTranscriptSchema,
  VideoVoiceBlockSchema,
  VideoVoiceCleanSchema,
} from './soundTrack';
import { timelineRules } from './timelineRules';

/**
 * Each name is both a member of the document and a key of LIMITS, since oversizedLists looks up
 * the maximum by the same name.
 */
const LISTS = [
  'scenes',
  'sceneLayers',
  'transitions',
  'supportClips',
  'voice',
  'captions',
  'music',
  'soundEffects',
  'steps',
] as const;
type ListName = (typeof LISTS)[number];

const uniqueIds = <T extends { id: string }>(name: ListName) =>
  rules<T[]>((items, refuse) => {
    // Keeps the index where each id first occurred. A repeated id never replaces it, so for ids a,
    // b, a, a both later items are refused with a reference to index 0.
    const indexes = new Map<string, number>();
    items.forEach(({ id }, index) => {
      const first = indexes.get(id);
      // Compares with undefined because index 0 is a valid first position and would fail a
      // truthiness test.
      if (first === undefined) indexes.set(id, index);
      else
        refuse(
          `must be unique, ${JSON.stringify(id)} is already used by ${name}[${first}]`,
          index,
          'id',
        );
    });
  });

const scenes = v.pipe(list(VideoSceneSchema), uniqueIds('scenes'));
const sceneLayers = v.pipe(list(VideoLayerSceneSchema), uniqueIds('sceneLayers'));
const supportClips = v.pipe(list(VideoSupportClipSchema), uniqueIds('supportClips'));
const transitions = v.pipe(list(VideoTransitionSchema), uniqueIds('transitions'));
const voice = v.pipe(list(VideoVoiceBlockSchema), uniqueIds('voice'));
const captions = v.pipe(list(VideoCaptionSchema), uniqueIds('captions'));
const music = v.pipe(list(VideoMusicClipSchema), uniqueIds('music'));
const soundEffects = v.pipe(list(VideoSoundEffectSchema), uniqueIds('soundEffects'));
const steps = v.pipe(list(VideoStepSchema), uniqueIds('steps'));

const pixels = strictNumber(LIMITS.size, 'an integer from 16 to 8192', Number.isInteger);
const isVersion = (value: unknown) => value === VIDEO_TIMELINE_VERSION;
/**
 * Serves both a wrong and a missing version, so a document without one reads "must be 1, got
 * nothing" instead of "is required".
 */
const wrongVersion = mustBe(`${VIDEO_TIMELINE_VERSION}`);

const TimelineRecord = v.pipe(
  record(
    {
      version: v.custom<typeof VIDEO_TIMELINE_VERSION>(isVersion, wrongVersion),
      title: filledText(LIMITS.string),
      width: pixels,
      height: pixels,
      fps: strictNumber(LIMITS.fps, 'a number from 1 to 120'),
      duration: strictNumber({ min: 0, max: LIMITS.duration }, 'a number from 0 to 600 seconds'),
      /** The main track, without gaps. */
      scenes,
      sceneLayers: v.optional(sceneLayers),
      supportClips: v.optional(supportClips),
      transitions: v.optional(transitions, []),
      voice: v.optional(voice, []),
      captions: v.optional(captions, []),
      captionStyle: v.optional(VideoCaptionStyleSchema),
      music: v.optional(music, []),
      soundEffects: v.optional(soundEffects),
      mix: v.optional(VideoMixSchema),
      look: v.optional(choiceOf(VIDEO_LOOKS)),
      cuts: v.optional(VideoCutsSchema),
      voiceClean: v.optional(VideoVoiceCleanSchema),
      transcript: v.optional(VideoTranscriptSchema),
      steps: v.optional(steps, []),
      focus: v.optional(VideoFocusSchema),
    },
    mustBe('a JSON object'),
    (issue) => (v.getDotPath(issue) === 'version' ? wrongVersion(issue) : 'is required'),
  ),
  timelineRules(),
);
/**
 * In the output, lists with a default are always present. The optional ones without a default,
 * such as sceneLayers and soundEffects, can still be undefined.
 */
export type VideoTimeline = v.InferOutput<typeof TimelineRecord>;

type TimelineInput = v.InferInput<typeof TimelineRecord>;

/**
 * Anything but an array counts as 0, which leaves a wrong type to be reported by the schema of
 * that member.
 */
const lengthOf = (value: unknown) => (Array.isArray(value) ? value.length : 0);

/** Checks the size of lists first, to avoid validating extremely large documents. */
const oversizedLists = rules<TimelineInput>((document, refuse) => {
  const tooMany = (limit: number, count: number, kind = 'items') =>
    `must have at most ${limit} ${kind}, got ${count}`;

  const oversized = LISTS.filter((name) => lengthOf(document[name]) > LIMITS[name]);
  for (const name of oversized) refuse(tooMany(LIMITS[name], lengthOf(document[name])), name);
  // Words are counted only when every list is within its limit, so the loop below runs over a
  // bounded number of captions.
  if (oversized.length || !Array.isArray(document.captions)) return;

  // The items are not validated yet, so a caption can be null or a plain value here.
  const wordCounts = document.captions.map((caption: unknown) =>
    isJsonObject(caption) ? lengthOf(caption.words) : 0,
  );
  let refused = false;
  wordCounts.forEach((count, index) => {
    if (count <= LIMITS.captionWords) return;
    refused = true;
    refuse(tooMany(LIMITS.captionWords, count), 'captions', index, 'words');
  });
  const total = wordCounts.reduce((sum, count) => sum + count, 0);
  // The total is reported only if no single caption was refused. For example, 21 captions of 240
  // words each pass the limit per caption, but their 5040 words exceed the 5000 allowed in all.
  if (!refused && total > LIMITS.words)
    refuse(tooMany(LIMITS.words, total, 'words in all'), 'captions');
});

/** Maximum nesting of records in a timeline. */
const MAX_DEPTH = 6;

/** Removes null members of objects, but not null items of arrays. */
function withoutNulls(value: unknown, depth = 0): unknown {
  // Arrays and objects each add a level: a word in captions[0].words is at depth 4. Values below
  // the maximum depth are returned as they are, nulls included, which bounds the recursion.
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return value;
  // Null items stay so that the indexes in issue paths still match the input. The schema of the
  // item then refuses them.
  if (Array.isArray(value)) return value.map((item) => withoutNulls(item, depth + 1));
  // A null member is treated as absent: an optional one takes its default, and a required one is
  // reported as missing.
  const members = Object.entries(value).filter(([, member]) => member !== null);
  return Object.fromEntries(members.map(([key, member]) => [key, withoutNulls(member, depth + 1)]));
}

/** An editable short video with scenes, speech, captions and music. Times are in seconds. */
export const VideoTimelineSchema = v.pipe(
  v.custom<TimelineInput>(isJsonObject, mustBe('a JSON object')),
  oversizedLists,
  v.transform((document) => withoutNulls(document) as TimelineInput),
  TimelineRecord,
);

export type VideoTimelineResult =
  { ok: true; timeline: VideoTimeline } | { ok: false; issues: string[] };

const refusal = (path: string, message: string): VideoTimelineResult => ({
  ok: false,
  issues: [`${path}: ${message}`],
});

const tooLarge = (size: number) =>
  refusal(
    'document',
    `must be at most ${LIMITS.bytes} bytes (${LIMITS.bytes / 1024} KiB), got ${size}`,
  );

/** Formats a path as "captions[0].words[2].start". */
function issuePath({ path }: v.BaseIssue<unknown>): string {
  const segments = path?.map(({ key }) => (typeof key === 'number' ? `[${key}]` : `.${key}`));
  // The first key leaves a leading dot, which is removed. An issue without a path concerns the
  // whole value and is shown as "document".
  return segments?.join('').replace(/^\./, '') ?? 'document';
}

function compactBytes(value: unknown): number {
  try {
    // JSON.stringify returns undefined for a value such as undefined itself, hence the empty
    // string.
    return utf8Length(JSON.stringify(value) ?? '');
  } catch {
    // A cycle or a BigInt makes JSON.stringify throw. The value then goes on to the schema without
    // a measured size.
    return 0;
  }
}

/** `bytes` is the size of the original JSON text. */
export function parseVideoTimeline(
  value: unknown,
  { bytes = compactBytes(value) }: { bytes?: number } = {},
): VideoTimelineResult {
  if (bytes > LIMITS.bytes) return tooLarge(bytes);
  const result = v.safeParse(VideoTimelineSchema, value);
  if (result.success) return { ok: true, timeline: result.output };
  return {
    ok: false,
    issues: result.issues.map((issue) => `${issuePath(issue)}: ${issue.message}`),
  };
}

export function parseVideoTimelineJson(input: string | Uint8Array): VideoTimelineResult {
  // Measures a string in UTF-8 bytes rather than string length, so that text and bytes with the
  // same content meet the same limit.
  const bytes = typeof input === 'string' ? utf8Length(input) : input.length;
  if (bytes > LIMITS.bytes) return tooLarge(bytes);
  let text: string;
  try {
    text = typeof input === 'string' ? input : strictUtf8(input);
  } catch {
    return refusal('document', 'is not UTF-8 text');
  }
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch (error) {
    const reason = (error instanceof Error && error.message) || 'unreadable';
    return refusal('document', `is not valid JSON: ${reason}`);
  }
  // Passes on the size of the original text, so whitespace counts and the value isn't serialized
  // again just to measure it.
  return parseVideoTimeline(value, { bytes });
}

/**
 * Without the fatal option, malformed bytes would silently become replacement characters. The
 * decoder also drops a leading byte order mark, which JSON.parse would refuse.
 */
const strictUtf8 = (bytes: Uint8Array) => new TextDecoder('utf-8', { fatal: true }).decode(bytes);

/** Lists the first issues, one per line. */
export function formatVideoTimelineIssues(issues: readonly string[], max = 50): string {
  // slice makes a copy, so the line added below doesn't change the caller's list.
  const lines = issues.slice(0, max);
  if (issues.length > max) lines.push(`... and ${issues.length - max} more`);
  return lines.map((line) => `  ${line}`).join('\n');
}
