// npx tsx scripts/sounds.ts: generates the call sounds in ../app/assets/sounds.
import { mkdirSync, writeFileSync } from 'node:fs';
import { wavFile } from '../localServer/src/wavFile';

const folder = new URL('../app/assets/sounds/', import.meta.url);
const RATE = 16_000;

type Tone = (phase: number, age: number) => number;
type Note = [start: number, pitch: number, loudness: number, fade: number];

/** Times are in seconds. A tone returns a sample by phase and age. */
function soundOf(seconds: number, notes: Note[], tone: Tone): Int16Array {
  const samples = new Int16Array(Math.round(seconds * RATE));
  for (const [start, pitch, loudness, fade] of notes) {
    const first = Math.round(start * RATE);
    for (let place = first; place < samples.length; place += 1) {
      const age = (place - first) / RATE;
      const attack = Math.min(1, age / 0.004);
      const level = loudness * attack * Math.exp(-age / fade);
      samples[place]! += 32_767 * level * tone(2 * Math.PI * pitch * age, age);
    }
  }
  // Fades out the end, which would otherwise click.
  const tail = Math.round(0.02 * RATE);
  for (let left = 0; left < tail; left += 1) samples[samples.length - 1 - left]! *= left / tail;
  return samples;
}

function write(name: string, samples: Int16Array): void {
  writeFileSync(new URL(`${name}.wav`, folder), wavFile(samples, RATE));
}

const warm: Tone = (phase) =>
  0.75 * Math.sin(phase) + 0.2 * Math.sin(2 * phase) + 0.05 * Math.sin(3 * phase);
const timbres: Record<string, { pitches: number[]; fade: number; tone: Tone }> = {
  // A wood block: bright and short.
  wood: {
    pitches: [622, 740, 831],
    fade: 0.035,
    tone: (phase, age) => Math.sin(phase) + 0.5 * Math.exp(-age / 0.01) * Math.sin(2.76 * phase),
  },
  // A log drum: lower and longer.
  hollow: {
    pitches: [277, 330, 370],
    fade: 0.08,
    tone: (phase, age) => Math.sin(phase) + 0.3 * Math.exp(-age / 0.02) * Math.sin(3.9 * phase),
  },
};
/** Eight beats each. A digit selects one of three pitches, a dot is a rest. */
const patterns = [
  '1..2....',
  '2...1.1.',
  '1.2...3.',
  '3...2...',
  '1..1..2.',
  '2.1.....',
  '1...3.2.',
  '3..1....',
  '2..3..1.',
  '1.1...2.',
];
const BEAT = 0.12;

mkdirSync(folder, { recursive: true });
write(
  'warm-start',
  soundOf(
    0.55,
    [
      [0, 523, 0.3, 0.14],
      [0.11, 784, 0.3, 0.16],
    ],
    warm,
  ),
);
write(
  'warm-end',
  soundOf(
    0.55,
    [
      [0, 784, 0.3, 0.14],
      [0.11, 523, 0.3, 0.16],
    ],
    warm,
  ),
);
for (const [name, { pitches, fade, tone }] of Object.entries(timbres))
  patterns.forEach((pattern, index) => {
    const notes = [...pattern].flatMap((beat, place): Note[] =>
      beat === '.' ? [] : [[place * BEAT, pitches[Number(beat) - 1]!, place ? 0.13 : 0.17, fade]],
    );
    const number = String(index + 1).padStart(2, '0');
    write(`wait-${name}-${number}`, soundOf(pattern.length * BEAT, notes, tone));
  });
