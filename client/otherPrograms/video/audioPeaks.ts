interface Clip {
  start: number;
  end: number;
  peaks?: number[];
}

/** Tolerance for floating-point errors in products of times and rates. */
const EPSILON = 1e-8;
const SAME_TIME = 1e-6;

/** The peaks of a section of a clip, at the clip's own resolution. */
export function cropVideoAudioPeaks(
  { start, end, peaks }: Clip,
  offset: number,
  length: number,
): number[] | undefined {
  const clipLength = end - start;
  if (!peaks?.length || offset < -SAME_TIME || offset + length > clipLength + SAME_TIME) return;
  if (Math.abs(offset) < SAME_TIME && Math.abs(clipLength - length) < SAME_TIME) return peaks;
  const count = Math.floor((length * peaks.length) / clipLength + EPSILON);
  return count > 0 ? sampleAudioWindow(peaks, clipLength, offset, length, false, count) : undefined;
}

/** Resamples audio to at most `maxCount` peaks. With `loop`, it repeats after `period`. */
export function sampleAudioWindow(
  peaks: readonly number[],
  period: number,
  offset: number,
  length: number,
  loop: boolean,
  maxCount: number,
): number[] {
  if (!Number.isFinite(maxCount) || maxCount < 1 || !peaks.length || period <= 0 || length <= 0)
    return [];
  const rate = peaks.length / period;
  const count = Math.min(
    Math.floor(maxCount),
    Math.max(1, Math.ceil((length * peaks.length) / period)),
  );
  const step = length / count;
  const loudest = (from: number, to: number) =>
    peaks
      .slice(
        Math.max(0, Math.floor(from * rate + EPSILON)),
        Math.max(0, Math.ceil(to * rate - EPSILON)),
      )
      .reduce((most, peak) => Math.max(most, peak), 0);

  return Array.from({ length: count }, (_, index) => {
    const from = offset + index * step;
    if (!loop) return loudest(from, from + step);
    if (step >= period) return loudest(0, period);
    const inside = ((from % period) + period) % period;
    return Math.max(loudest(inside, inside + step), loudest(0, inside + step - period));
  });
}
