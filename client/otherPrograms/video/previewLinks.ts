import { ARTIFACT_DESCRIPTION_MAX_LENGTH } from '@wemblix/schema/artifacts';
import { VIDEO_TIMELINE_LIMITS, type VideoLiveLayers } from '@wemblix/schema/video';

import { type VideoPreviewSpans, wholeMilliseconds } from './previewSpans';

// A preview link contains the artifact id of a rendered preview, the layers to play live over it,
// and the spans of the preview to play, in milliseconds to base 36:
// "video-preview:!cm!artifact@0-3h0,4mo-9ga". It is stored in an artifact's description, which
// limits its length.

export interface VideoPreviewLink {
  artifactId: string;
  /** Null if the whole preview is played. */
  spans: VideoPreviewSpans | null;
  liveLayers?: VideoLiveLayers;
}

const PREFIX = 'video-preview:';
const NO_PREVIEW = `${PREFIX}none`;
const LATEST_END = VIDEO_TIMELINE_LIMITS.duration * 1000;

/** In the order in which they appear in a link. */
const LAYER_LETTERS: readonly [string, keyof VideoLiveLayers][] = [
  ['c', 'captions'],
  ['e', 'soundEffects'],
  ['m', 'music'],
  ['v', 'cutaways'],
  ['a', 'voice'],
  ['g', 'voiceGain'],
];
const LINK_HEAD = /^(?:!(?=[a-z])(c?e?m?v?a?g?)!)?([^!@][^@]*)$/s;

const isArtifactId = (id: string) => id !== 'none' && /^[^!@][^@]*$/s.test(id);

const validRange = (start: number, end: number, previousEnd: number) =>
  start >= previousEnd && end > start && end <= LATEST_END;

/** Undefined if the text is no preview link; null if the link is invalid or has no preview. */
export function parseVideoPreviewLink(
  text: string | null | undefined,
): VideoPreviewLink | null | undefined {
  if (!text?.startsWith(PREFIX)) return;
  if (text.length > ARTIFACT_DESCRIPTION_MAX_LENGTH) return null;
  const [head = '', spanText, ...others] = text.slice(PREFIX.length).split('@');
  const [, letters, artifactId = ''] = LINK_HEAD.exec(head) ?? [];
  if (others.length || !isArtifactId(artifactId)) return null;
  const spans = spanText === undefined ? null : parsedSpans(spanText);
  if (spans === undefined) return null;
  return { artifactId, spans, ...(letters && { liveLayers: layersOf(letters) }) };
}

function layersOf(letters: string): VideoLiveLayers {
  const live = LAYER_LETTERS.filter(([letter]) => letters.includes(letter));
  return { captions: false, soundEffects: false, ...allLive(live.map(([, layer]) => layer)) };
}

const allLive = (layers: readonly (keyof VideoLiveLayers)[]): Partial<VideoLiveLayers> =>
  Object.fromEntries(layers.map((layer) => [layer, true]));

function parsedSpans(text: string): VideoPreviewSpans | undefined {
  const spans: VideoPreviewSpans = [];
  let previousEnd = 0;
  for (const item of text.split(',')) {
    const [, first = '', second = ''] = /^([\da-z]+)-([\da-z]+)$/.exec(item) ?? [];
    const start = Number.parseInt(first, 36);
    const end = Number.parseInt(second, 36);
    // Also fails for an invalid item, since comparisons with NaN are false.
    if (!validRange(start, end, previousEnd)) return;
    spans.push([start / 1000, end / 1000]);
    previousEnd = end;
  }
  return spans;
}

/** Returns the link for "no preview" if the spans are invalid or the link would be too long. */
export function formatVideoPreviewLink(
  artifactId: string | null | undefined,
  spans?: VideoPreviewSpans | null,
  liveLayers?: VideoLiveLayers,
): string {
  if (!artifactId || !isArtifactId(artifactId)) return NO_PREVIEW;
  const letters = LAYER_LETTERS.filter(([, layer]) => liveLayers?.[layer])
    .map(([letter]) => letter)
    .join('');
  const spanText = spans ? formattedSpans(spans) : '';
  const text = PREFIX + (letters && `!${letters}!`) + artifactId + spanText;
  return spanText === null || text.length > ARTIFACT_DESCRIPTION_MAX_LENGTH ? NO_PREVIEW : text;
}

function formattedSpans(spans: VideoPreviewSpans): string | null {
  let previousEnd = 0;
  const items: string[] = [];
  for (const [from, to] of spans) {
    const start = wholeMilliseconds(from);
    const end = wholeMilliseconds(to);
    if (!validRange(start, end, previousEnd)) return null;
    items.push(`${start.toString(36)}-${end.toString(36)}`);
    previousEnd = end;
  }
  return items.length ? `@${items.join(',')}` : null;
}
