/** Sections of a preview, in seconds, that show the timeline when played in sequence. */
export type VideoPreviewSpans = [start: number, end: number][];

export const wholeMilliseconds = (seconds: number) => Math.floor(seconds * 1000 + 0.5);

/** Adds each span's position in the timeline, in milliseconds. */
function placed(spans: VideoPreviewSpans) {
  let position = 0;
  return spans.map(([start, end]) => {
    const from = position;
    position += wholeMilliseconds(end) - wholeMilliseconds(start);
    return { start, end, from, to: position };
  });
}

export function videoTimelineToDraftTime(spans: VideoPreviewSpans, time: number): number {
  const span = placed(spans).find(({ to }) => to / 1000 > time);
  return span ? span.start + Math.max(0, time - span.from / 1000) : (spans.at(-1)?.[1] ?? 0);
}

export interface VideoDraftPosition {
  /** The index of the span, or -1 without spans. */
  index: number;
  /** The time in the preview. A skipped section maps to the start of the next span. */
  draftTime: number;
  timelineTime: number;
}

export function videoDraftPosition(
  spans: VideoPreviewSpans,
  draftTime: number,
): VideoDraftPosition {
  const places = placed(spans);
  const index = places.findIndex(({ end }) => draftTime < end);
  const span = places[index];
  if (span) {
    const shown = Math.max(span.start, draftTime);
    return { index, draftTime: shown, timelineTime: span.from / 1000 + (shown - span.start) };
  }
  const last = places.at(-1);
  return {
    index: places.length - 1,
    draftTime: last?.end ?? 0,
    timelineTime: (last?.to ?? 0) / 1000,
  };
}

export function cutVideoPreviewSpans(
  spans: VideoPreviewSpans,
  from: number,
  to: number,
): VideoPreviewSpans {
  const cutStart = wholeMilliseconds(from);
  const cutEnd = wholeMilliseconds(to);
  if (cutStart >= cutEnd) return [...spans];
  return placed(spans).flatMap((span): VideoPreviewSpans => {
    const { start, end } = span;
    if (cutStart >= span.to || cutEnd <= span.from) return [[start, end]];
    const previewTime = (time: number) => (wholeMilliseconds(start) + time - span.from) / 1000;
    return [
      ...(cutStart > span.from ? [[start, previewTime(cutStart)] as [number, number]] : []),
      ...(cutEnd < span.to ? [[previewTime(cutEnd), end] as [number, number]] : []),
    ];
  });
}

/** Inserts a section of an earlier timeline at `at`. */
export function restoreVideoPreviewSpans(
  spans: VideoPreviewSpans,
  at: number,
  baseSpans: VideoPreviewSpans,
  from: number,
  to: number,
): VideoPreviewSpans {
  const end = Number.POSITIVE_INFINITY;
  const joined: VideoPreviewSpans = [];
  for (const span of [
    ...cutVideoPreviewSpans(spans, at, end),
    ...cutVideoPreviewSpans(cutVideoPreviewSpans(baseSpans, to, end), 0, from),
    ...cutVideoPreviewSpans(spans, 0, at),
  ]) {
    const last = joined.at(-1);
    if (last?.[1] === span[0]) last[1] = span[1];
    else joined.push([...span]);
  }
  return joined;
}
