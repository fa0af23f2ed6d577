/*
 * Draws a plan of plain numbers and choices with fast-check, then turns it into a timeline without
 * further chance, so that a failing case shrinks through the plan. Scenes are built first, as the
 * end of the last one sets the duration to which the fractions of the other lanes refer. Scene
 * layers come next, as voice blocks and captions may name one as their owner.
 */
import type { VideoTimeline } from '@wemblix/schema/video';
import { fc } from '../../testing/randomCases';

// Generates valid timelines like those of real editors: scenes end on frames, which are not whole
// milliseconds, and adjacent edges can be up to 0.4 ms apart.

const fraction = fc.noBias(fc.integer({ min: 0, max: 1000 })).map((part) => part / 1000);
/**
 * Stays well below ROUNDING_SLACK, which is 2 ms, so isNearTime still takes such edges as meeting.
 */
const jitter = fc.integer({ min: -4, max: 4 }).map((tenths) => tenths / 10_000);

/**
 * A value listed twice is drawn twice as often: on average, two scenes in five are "sounding" and
 * half have no mark.
 */
const scene = fc.record({
  frames: fc.integer({ min: 12, max: 150 }),
  kind: fc.constantFrom('plain', 'sounding', 'sounding', 'blank', 'gap'),
  sourceIn: fc.integer({ min: 0, max: 5000 }).map((ms) => ms / 1000),
  marked: fc.constantFrom('', '', 'whole', 'part'),
  jitter,
  transition: fc.constantFrom(undefined, undefined, 'cut', 'crossfade', 'slide'),
});

/** A section of the video, as fractions of its duration. */
const stretch = fc.record({ from: fraction, length: fraction, hasFile: fc.boolean() });
const lane = (maxLength: number) => fc.array(stretch, { maxLength });

/**
 * At least one scene is needed to keep the duration above zero.
 */
const plan = fc.record({
  fps: fc.constantFrom(24, 25, 29.97, 30, 60),
  scenes: fc.array(scene, { minLength: 1, maxLength: 6 }),
  layers: lane(3),
  voice: lane(4),
  captions: lane(4),
  owned: fc.boolean(),
  music: lane(2),
  effects: lane(3),
  support: lane(3),
});
type Plan = typeof plan extends fc.Arbitrary<infer P> ? P : never;

const round = (seconds: number) => Math.round(seconds * 1000) / 1000;

function built({ fps, owned, ...lanes }: Plan): VideoTimeline {
  let frame = 0;
  const transitions: VideoTimeline['transitions'] = [];
  let previousLength = 0;
  const scenes = lanes.scenes.map((planned, index): VideoTimeline['scenes'][number] => {
    const { frames, kind, sourceIn, marked } = planned;
    // Only the start is jittered; the scene before keeps its end on the frame, and the first scene
    // starts at exactly 0. Dividing a running count of frames keeps errors from adding up: 12
    // frames at 29.97 fps end at about 0.4004.
    const start = frame ? frame / fps + planned.jitter : 0;
    frame += frames;
    const end = frame / fps;
    const length = round(end - start);
    if (index && planned.transition) {
      // Half a second at most, and no longer than either scene it joins. At this point
      // previousLength still belongs to the scene before.
      const duration = Math.min(0.5, previousLength, end - start);
      const id = `t${index}`;
      transitions.push(
        planned.transition === 'cut'
          ? { id, at: start, kind: 'cut' }
          : { id, at: start, kind: planned.transition, duration },
      );
    }
    previousLength = end - start;
    const id = `s${index}`;
    const span = { id, name: id, start, end };
    if (kind === 'gap') return { ...span, gap: true };
    if (kind === 'blank') return span;
    // Counted from the start of the scene, not of the video: a scene of 4 seconds is marked from 1
    // to 2.
    const ranges = [{ start: round(length / 4), end: round(length / 2), note: 'again' }];
    return {
      ...span,
      source: { file: 'take.mp4', in: sourceIn, out: round(sourceIn + length) },
      ...(kind === 'sounding' && { audio: true }),
      ...(marked && {
        review: { kind: 'retake', note: 'again', ...(marked === 'part' && { ranges }) },
      }),
    };
  });
  const duration = scenes.at(-1)?.end ?? 0;

  const spans = (name: string, planned: Plan['voice']) =>
    planned.flatMap(({ from, length, hasFile }, index) => {
      const start = round(from * duration);
      // In a video of 10 seconds, a start at 9.7 with length 0 gives 9.7–9.8. A start at 9.96
      // leaves just 0.04 seconds before the end, and the span is dropped.
      const end = Math.min(duration, round(start + Math.max(0.1, (length * duration) / 2)));
      return end - start > 0.05 ? [{ id: `${name}${index}`, start, end, hasFile }] : [];
    });
  /** Returns only spans that don't overlap. */
  const row = (name: string, planned: Plan['voice']) => {
    let end = 0;
    return spans(name, planned)
      .sort((a, b) => a.start - b.start)
      .filter((span) => {
        // Relies on the order by start, and lets spans touch: of 0–3, 2–5 and 3–4, the first and
        // the last stay.
        const isFree = span.start >= end;
        if (isFree) end = span.end;
        return isFree;
      });
  };
  const sceneLayers = row('l', lanes.layers).map(({ id, start, end, hasFile }) => ({
    id,
    name: id,
    start,
    end,
    layer: 1,
    ...(hasFile && { source: { file: 'over.mp4', in: 1, out: round(1 + end - start) } }),
  }));
  const ownerOf = (span: { start: number; end: number }) => {
    // A layer must hold the whole span to own it; one that overlaps it in part does not count.
    const owner = sceneLayers.find(({ start, end }) => span.start >= start && span.end <= end);
    return owned && owner ? { sceneId: owner.id } : {};
  };
  return {
    version: 1,
    title: 'Launch',
    width: 1080,
    height: 1920,
    fps,
    duration,
    scenes,
    sceneLayers,
    transitions,
    steps: [],
    focus: { at: duration / 2 },
    voice: spans('v', lanes.voice).map(({ hasFile, ...span }) => ({
      ...span,
      ...ownerOf(span),
      text: span.id,
      ...(hasFile && { file: 'voice.wav', in: 0.5 }),
    })),
    captions: spans('c', lanes.captions).map(({ hasFile, ...span }) => {
      // Captions have no file, so here the flag decides whether the caption has timed words.
      const count = hasFile ? 4 : 0;
      // Neighbouring words round the same sum, so they meet exactly, while the outer edges stay
      // those of the caption.
      const step = (span.end - span.start) / 4;
      // Repeated words are an edge case when words are rejoined.
      const words = ['no', 'no', 'we', 'go'].slice(0, count).map((text, index) => ({
        text,
        start: index ? round(span.start + index * step) : span.start,
        end: index < 3 ? round(span.start + (index + 1) * step) : span.end,
      }));
      return { ...span, ...ownerOf(span), text: 'no no we go', ...(count && { words }) };
    }),
    music: spans('m', lanes.music).map(({ id, start, end }) => {
      return { id, name: id, start, end, preset: 'upbeat', peaks: [0, 0.2, 0.4, 0.6, 0.8, 1] };
    }),
    soundEffects: spans('e', lanes.effects).map(({ id, start, end }) => {
      return { id, name: id, start, end, file: 'pop.wav' };
    }),
    supportClips: row('b', lanes.support).map(({ id, start, end, hasFile }) => {
      // Here the flag picks the layer. Clips with and without one come from the same row, so they
      // don't overlap either.
      const layer = hasFile ? { layer: 2 } : {};
      return { id, start, end, artifactId: 'x', file: 'support/x.mp4', prompt: 'sea', ...layer };
    }),
  };
}

export const randomTimeline: fc.Arbitrary<VideoTimeline> = plan.map(built);

/** Picks an item by a fraction, since the list is known only during the edit. */
export const pick = <T>(items: readonly T[], at: number): T | undefined =>
  items[Math.min(items.length - 1, Math.floor(at * items.length))];

/**
 * Goes with pick, where a fraction of 1 still gives the last item: of three items, index 3 is
 * lowered to 2. An empty list gives undefined.
 */
export { fraction };
