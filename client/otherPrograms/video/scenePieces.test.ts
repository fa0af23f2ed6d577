/*
 * Tests the helpers that cut, join and shift parts of a timeline: scenes, audio clips with their
 * peaks, speech and support clips. The expected values pin down the numbering of new ids, the
 * source offsets after a cut, and which results must be the very same object because nothing
 * changed. Several inputs are a fraction of a millisecond off, to check that rounding neither
 * splits a part nor keeps two pieces from being joined.
 */
import { aScene, aTimeline, aWord } from '../../src/video/testing/aTimeline';
import {
  cropVideoAudioPeaks,
  detachSceneVoice,
  freshVideoPartId,
  remapVideoSpeech,
  sampleAudioWindow,
  sliceVideoScene,
  spliceVideoSupport,
  splitVideoAudio,
  type VideoSpeechRange,
  videoSceneSpeech,
} from '.';

test('a part id has the first unused number and at most 200 characters', () => {
  expect(freshVideoPartId('s', [{ id: 's-part-1' }, { id: 's-part-3' }])).toBe('s-part-2');
  // The stem is cut to 182 characters, which makes 189 with the suffix and leaves room for longer
  // numbers.
  expect(freshVideoPartId('x'.repeat(190), [])).toBe(`${'x'.repeat(182)}-part-1`);
});

test('slices the source range, marks and trims of a scene', () => {
  const trim = { revision: 'r', sceneId: 's', hidden: 1, linked: true };
  // Marks count from the start of the scene, so this one lies at 11–13 on the timeline. A slice
  // from 12 keeps only its last second, which becomes 0–1.
  const mark = { start: 1, end: 3, note: 'again' };
  const scene = aScene('s', 10, 20, {
    review: { kind: 'retake', note: 'again', ranges: [mark] },
    trim: { start: trim, end: trim },
  });
  expect(sliceVideoScene(scene, 12, 15, 'p')).toEqual({
    ...aScene('p', 12, 15, { name: 's', source: { file: 'take.mp4', in: 7, out: 10 } }),
    review: { kind: 'retake', note: 'again', ranges: [{ ...mark, start: 0, end: 1 }] },
  });
  // This slice shares only the start of the scene, so only that trim record survives. The slice
  // from 12 to 15 touches neither edge and has none.
  expect(sliceVideoScene(scene, 10, 11, 'p')).toMatchObject({ trim: { start: trim } });
  // The slice begins after the mark has ended, so nothing is left to review.
  expect(sliceVideoScene(scene, 14, 15, 'p')).not.toHaveProperty('review');
});

describe('audio peaks', () => {
  const ten = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10].map((peak) => peak / 10);
  const clip = { start: 0, end: 10, peaks: ten };

  // There is one peak per second. A window shorter than a peak gives none, and neither does one
  // that ends just past the clip.
  test.each([
    [0, 10, ten],
    [2.5, 3, [0.4, 0.5, 0.6]],
    [0, 0.05, undefined],
    [8, 2.00001, undefined],
  ])('from %d for %d seconds', (offset, length, peaks) => {
    expect(cropVideoAudioPeaks(clip, offset, length)).toEqual(peaks);
  });

  test('repeat if the audio loops', () => {
    const eight = ten.slice(0, 8);
    // The window starts at second 6 of 8, so after two peaks it wraps to the beginning, or is
    // silent without a loop.
    expect(sampleAudioWindow(eight, 8, 6, 4, true, 4)).toEqual([0.7, 0.8, 0.1, 0.2]);
    expect(sampleAudioWindow(eight, 8, 6, 4, false, 4)).toEqual([0.7, 0.8, 0, 0]);
    // Each of the two samples covers 16 seconds, which is the whole loop twice, so both show its
    // loudest peak.
    expect(sampleAudioWindow(eight, 8, 0, 32, true, 2)).toEqual([0.8, 0.8]);
    expect(sampleAudioWindow(eight, 8, 0, 4, true, Number.NaN)).toEqual([]);
  });
});

test('splits only audio clips that span the cut', () => {
  const clip = (id: string, start: number, end: number, file?: string) => ({
    id,
    start,
    end,
    file,
  });
  // Only the first clip is cut. The second merely ends where the section starts, and the third has
  // neither a file nor a preset.
  const clips = [clip('a', 0, 6, 'f'), clip('b', 0, 3, 'f'), clip('c', 0, 6)];
  const split = splitVideoAudio(clips, 3, 4);
  expect(split.map(({ id, start, end }) => [id, start, end])).toEqual([
    ['a', 0, 3],
    ['a-part-1', 4, 6],
    ['b', 0, 3],
    ['c', 0, 6],
  ]);
  // The second piece plays from 4 because the removed second still counts in the file.
  expect(split[1]).toMatchObject({ in: 4 });
  expect(split[2]).toBe(clips[1]);
});

test("a scene's audio can't be detached if the voice lane is full", () => {
  // Fills the lane to its limit, so even one more block must be refused.
  const full = Array.from({ length: 400 }, (_, index) => {
    return { id: `v${index}`, start: 0, end: 1, text: '' };
  });
  const scene = aScene('s', 1, 3);
  expect(detachSceneVoice({ voice: full }, scene)).toBeNull();
  // A silent scene needs no block, so a full lane is no obstacle and comes back as the same array.
  expect(detachSceneVoice({ voice: full }, { ...scene, audio: false })).toBe(full);
  expect(detachSceneVoice({ voice: [] }, scene)).toEqual([
    { id: 's-voice-1', start: 1, end: 3, text: '', file: 'take.mp4', in: 5 },
  ]);
});

describe('speech across two ranges that move apart', () => {
  const ranges: VideoSpeechRange[] = [
    { start: 0, end: 2, delta: 0 },
    { start: 2, end: 4, delta: 3, owner: 's' },
  ];
  const voice = { id: 'v', start: 1, end: 3, text: 'one two' };

  test('is split, or stays unchanged', () => {
    expect(remapVideoSpeech([{ ...voice, file: 'f' }], 'voice', () => ranges)).toEqual([
      { ...voice, file: 'f', end: 2, in: 0 },
      { ...voice, id: 'v-part-1', file: 'f', start: 5, end: 6, in: 1, sceneId: 's' },
    ]);
    // Without a file or words, there is nothing by which the text could be divided, so the block
    // stays whole.
    const whole = [voice];
    expect(remapVideoSpeech(whole, 'voice', () => ranges)).toBe(whole);
    // The only range starts after the block has ended, and speech outside all ranges is removed.
    expect(remapVideoSpeech(whole, 'voice', () => [{ start: 5, end: 6, delta: 1 }])).toEqual([]);
  });

  test('is not split for a rounding error', () => {
    // Only 0.0003 seconds lie before the boundary at 2, too little for a piece of its own, so the
    // whole block follows the second range.
    const almost = { ...voice, start: 1.9997, end: 3 };
    expect(remapVideoSpeech([almost], 'voice', () => ranges)).toEqual([
      { ...almost, start: 4.9997, end: 6, sceneId: 's' },
    ]);
  });

  test('assigns each word by its middle', () => {
    // The middles are 1.4 and 2.4, one in each range. The second word starts before the boundary,
    // so it is shortened to 2–3 and then shifted by 3.
    const words = [aWord('one', 1, 1.8), aWord('two', 1.8, 3)];
    expect(remapVideoSpeech([{ ...voice, words }], 'captions', () => ranges)).toEqual([
      { ...voice, end: 2, text: 'one', words: [aWord('one', 1, 1.8)] },
      {
        ...voice,
        id: 'v-part-1',
        start: 5,
        end: 6,
        text: 'two',
        words: [aWord('two', 5, 6)],
        sceneId: 's',
      },
    ]);
  });
});

test('rejoins adjacent pieces of the same clip', () => {
  const clip = (id: string, more = {}) => {
    return {
      id,
      start: 0,
      end: 8,
      artifactId: id,
      file: `support/${id}.mp4`,
      prompt: 'p',
      ...more,
    };
  };
  const clips = [clip('a'), clip('b', { layer: 1 })];
  // Removes 3–5 from both clips. The second section reaches slightly past their end at 8, which
  // must not lengthen them.
  const cut = spliceVideoSupport([
    { clips, from: 0, to: 3, shift: 0 },
    { clips, from: 5, to: 8.0004, shift: -2 },
  ]);
  expect(cut.map(({ id, start, end, sourceIn }) => [id, start, end, sourceIn])).toEqual([
    ['a', 0, 3, undefined],
    ['b', 0, 3, undefined],
    ['a-part-1', 3, 6, 5],
    ['b-part-1', 3, 6, 5],
  ]);
  // Puts the missing section back from the original clips. The result equals them only if the
  // extra ids and source offsets are gone too.
  const restored = spliceVideoSupport([
    { clips: cut, from: 0, to: 3, shift: 0 },
    { clips, from: 3, to: 5, shift: 0 },
    { clips: cut, from: 3, to: 6, shift: 2 },
  ]);
  expect(restored).toEqual(clips);
});

test('returns the spoken text of each main scene', () => {
  const caption = (text: string, more: object) => ({ id: text, start: 3, end: 5, text, ...more });
  const words = [aWord('one', 3, 3.9), aWord('two', 3.9, 5)];
  // The first caption is divided by its words. The one attached to scene a counts there as a
  // whole, and the one attached to a scene that isn't on the main track is left out.
  const captions = [
    caption('one two', { words }),
    caption('three', { start: 7, end: 8 }),
    caption('four', { sceneId: 'a', words: [] }),
    caption('five', { sceneId: 'layer' }),
  ];
  expect(videoSceneSpeech(aTimeline({ captions }))).toEqual(['one four', 'two', 'three']);
});
