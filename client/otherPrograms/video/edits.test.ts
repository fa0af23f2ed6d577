/*
 * Runs random edits on random timelines and checks properties that must hold for whatever comes
 * out. Each generator draws fractions and options first and returns an `Edit`, which picks its
 * clip only when it is applied, because earlier edits of a sequence may have added or removed
 * clips. One property chains edits and validates each result; the others check a single trim, move
 * or deletion against the timeline before it. An edit that returns null was refused, and its
 * timeline is kept or the case skipped.
 */
import { parseVideoTimeline, type VideoTimeline } from '@wemblix/schema/video';
import { fc } from '../../src/testing/randomCases';
import { fraction, pick, randomTimeline } from '../../src/video/testing/randomTimelines';
import {
  applyVideoGain,
  decideVideoRetake,
  deleteVideoScene,
  editVideoPicture,
  keepVideoScene,
  markVideoRetake,
  moveVideoClip,
  trimVideoScene,
  videoDraftAfter,
  videoSceneTrimLimits,
} from '.';

/**
 * Returns the issues rather than a boolean so that a failed expectation prints them.
 */
const issuesOf = (timeline: VideoTimeline) => {
  const result = parseVideoTimeline(timeline);
  return result.ok ? [] : result.issues;
};

const edge = fc.constantFrom('start' as const, 'end' as const);
const linked = fc.boolean();
const side = fc.constantFrom('before' as const, 'after' as const);

/**
 * `revisions` holds earlier timelines of the same sequence by revision name. Only trims write to
 * it and read from it.
 */
type Edit = (
  timeline: VideoTimeline,
  revisions: Map<string, VideoTimeline>,
) => VideoTimeline | null;

const trimEdit = fc.record({ at: fraction, edge, linked, by: fraction }).map(
  (trim): Edit =>
    (timeline, revisions) => {
      const scene = pick(timeline.scenes, trim.at);
      if (!scene) return null;
      const limits = videoSceneTrimLimits(scene, trim.edge, trim.linked, timeline.fps);
      // Interpolates between the limits, so `by` 0 gives the minimum and 1 the maximum, whatever
      // room the scene has.
      const delta = limits.min + trim.by * (limits.max - limits.min);
      const revision = `r${revisions.size}`;
      // The timeline is stored before it is trimmed, because a later trim of the same edge may
      // restore material from it. The map grows with each trim, which keeps the names unique.
      revisions.set(revision, timeline);
      // The timeline from which this edge was trimmed earlier, found by the revision noted in the
      // scene.
      const base = revisions.get(scene.trim?.[trim.edge]?.revision ?? '');
      return trimVideoScene(timeline, scene.id, trim.edge, delta, trim.linked, revision, base);
    },
);

const deletion = fc.record({ at: fraction, closeUp: fc.boolean() }).map(
  ({ at, closeUp }): Edit =>
    (timeline) => {
      const scene = pick(timeline.scenes, at);
      // With no scene left, the same timeline is returned. It passes the null check, and the
      // caller skips validation for it. For an existing scene, deletion must not be refused.
      const deleted = scene ? deleteVideoScene(timeline, scene.id, closeUp) : timeline;
      expect(deleted).not.toBeNull();
      return deleted;
    },
);

/**
 * The scene's state selects the action: an existing mark is decided, a review without marks is
 * closed by keeping the scene, and a scene without a review gets a new mark. Several retakes in
 * one sequence can thus go through the whole cycle.
 */
const retake = fc.record({ at: fraction, from: fraction, to: fraction, remove: linked }).map(
  ({ at, from, to, remove }): Edit =>
    (timeline) => {
      const scene = pick(timeline.scenes, at);
      if (!scene) return null;
      const mark = pick(scene.review?.ranges ?? [], from);
      if (mark) return decideVideoRetake(timeline, scene.id, mark.start, mark.end, remove);
      if (scene.review) return keepVideoScene(timeline, scene.id);
      // `from` and `to` are drawn independently, so the range can also be reversed or empty.
      const time = (part: number) => scene.start + part * (scene.end - scene.start);
      return markVideoRetake(timeline, scene.id, time(from), time(to), 'again');
    },
);

/**
 * Lane and mode are drawn independently too, so some moves may be refused.
 */
const sceneMove = fc
  .record({
    lane: fc.constantFrom('scenes' as const, 'sceneLayers' as const),
    mode: fc.constantFrom('insert' as const, 'layer' as const, 'place' as const),
    at: fraction,
    to: fraction,
    side,
    linked,
  })
  .map(
    ({ lane, mode, at, to, side, linked }): Edit =>
      (timeline) => {
        const clipId = pick(timeline[lane] ?? [], at)?.id ?? '';
        const targetId = pick(timeline.scenes, to)?.id ?? '';
        // Half of the moves start exactly at a scene's edge.
        const start = to < 0.5 ? to * timeline.duration : (pick(timeline.scenes, to)?.start ?? 0);
        return moveVideoClip(
          timeline,
          mode === 'insert'
            ? { lane, mode, clipId, targetId, side, linked }
            : { lane, mode, clipId, start, linked },
        );
      },
  );

const clipMove = fc
  .record({
    lane: fc.constantFrom(
      'voice' as const,
      'captions' as const,
      'music' as const,
      'soundEffects' as const,
      'transitions' as const,
      'supportClips' as const,
    ),
    at: fraction,
    to: fraction,
    side: fc.option(side),
  })
  .map(
    ({ lane, at, to, side }): Edit =>
      (timeline) => {
        const clipId = pick<{ id: string }>(timeline[lane] ?? [], at)?.id ?? '';
        const targetId = pick(timeline.supportClips ?? [], to)?.id ?? '';
        const start = to * timeline.duration;
        if (lane !== 'supportClips') return moveVideoClip(timeline, { lane, clipId, start });
        return moveVideoClip(
          timeline,
          side ? { lane, mode: 'insert', clipId, targetId, side } : { lane, clipId, start },
        );
      },
  );

/**
 * A drawn gain selects the music edit, null the transition edit. `duration` uses undefined as its
 * empty value because it is passed on as an optional property.
 */
const pictureEdit = fc
  .record({
    kind: fc.constantFrom('cut' as const, 'slide' as const),
    duration: fc.option(fc.double({ min: 0.1, max: 10, noNaN: true }), { nil: undefined }),
    gainDb: fc.option(fc.integer({ min: -100, max: 24 })),
  })
  .map(
    ({ gainDb, ...edit }): Edit =>
      (timeline) =>
        gainDb === null
          ? editVideoPicture(timeline, { lane: 'transitions', ...edit })
          : applyVideoGain(timeline, { lane: 'music', gainDb }),
  );

/**
 * Listing `trimEdit` twice doubles its share to two in seven.
 */
const anyEdit = fc.oneof(trimEdit, trimEdit, deletion, retake, sceneMove, clipMove, pictureEdit);

const seconds = (clips: readonly { start: number; end: number }[]) =>
  clips.reduce((sum, { start, end }) => sum + end - start, 0);
/**
 * Sorted, so that neither the order of captions nor a split between two words matters.
 */
const wordsOf = ({ captions }: VideoTimeline) =>
  captions.flatMap(({ text }) => text.split(' ')).sort();

describe('with random timelines and edits', () => {
  test('results are valid', () => {
    fc.assert(
      fc.property(randomTimeline, fc.array(anyEdit, { maxLength: 6 }), (start, edits) => {
        const revisions = new Map<string, VideoTimeline>();
        // Without this check, a fault of the generator would look like a fault of the first edit.
        expect(issuesOf(start)).toEqual([]);
        edits.reduce((timeline, edit) => {
          const edited = edit(timeline, revisions);
          if (edited && edited !== timeline) expect(issuesOf(edited)).toEqual([]);
          return edited ?? timeline;
        }, start);
      }),
      { numRuns: 1000 },
    );
  });

  test('reverting a linked trim restores everything', () => {
    fc.assert(
      fc.property(randomTimeline, fraction, edge, fraction, (before, at, edge, by) => {
        const scene = pick(before.scenes, at);
        if (!scene) return;
        const { min, max } = videoSceneTrimLimits(scene, edge, true, before.fps);
        // Picks the limit that hides material: a start edge moves right (positive), an end edge
        // moves left (negative). Rounded to milliseconds.
        const delta = Math.round(by * (edge === 'start' ? max : min) * 1000) / 1000;
        // Shorter than any frame.
        if (Math.abs(delta) < 0.005) return;
        const cut = trimVideoScene(before, scene.id, edge, delta, true, 'r', undefined);
        if (!cut) return;
        // The opposite delta with `before` as the base, from which the hidden material is taken
        // back.
        const back = trimVideoScene(cut, scene.id, edge, -delta, true, 'r2', before);
        expect(back).not.toBeNull();
        if (!back) return;
        expect(wordsOf(back)).toEqual(wordsOf(before));
        // One decimal allows a difference of less than 0.05 seconds.
        expect(seconds(back.voice)).toBeCloseTo(seconds(before.voice), 1);
        for (const lane of [
          'voice',
          'captions',
          'music',
          'soundEffects',
          'sceneLayers',
          'supportClips',
        ] as const)
          expect([lane, back[lane]?.length]).toEqual([lane, before[lane]?.length]);
      }),
      { numRuns: 500 },
    );
  });

  test('moves keep all words and speech', () => {
    fc.assert(
      fc.property(randomTimeline, fc.oneof(sceneMove, clipMove), (before, move) => {
        const after = move(before, new Map());
        if (!after) return;
        expect(wordsOf(after)).toEqual(wordsOf(before));
        // Voice clips without text are taken as added by the move, so their length must not count
        // as kept speech.
        const added = after.voice.filter(({ text }) => !text);
        expect(seconds(after.voice) - seconds(added)).toBeCloseTo(seconds(before.voice), 1);
      }),
      { numRuns: 500 },
    );
  });

  test('a preview can be reused after a scene is deleted', () => {
    fc.assert(
      fc.property(randomTimeline, fraction, (before, at) => {
        const scene = pick(before.scenes, at);
        const after = scene && deleteVideoScene(before, scene.id, true);
        // Deleting the only scene leaves nothing to preview, so that case is skipped.
        if (after?.scenes.length) expect(videoDraftAfter(before, null, after)).toBeTruthy();
      }),
      { numRuns: 500 },
    );
  });
});
