import { wavFile } from './wavFile';

const RATE = 8000;
/** Frequencies in hertz; each note lasts a third of a second. */
const TUNE = [392, 523, 659, 784, 659, 784, 1047, 784, 659, 523, 392, 523];

/** A short melody as a WAV file. */
export function recordingBase64(): string {
  const perNote = Math.round(RATE / 3);
  const samples = Int16Array.from({ length: TUNE.length * perNote }, (_, at) => {
    const inNote = (at % perNote) / perNote;
    const pitch = TUNE[Math.floor(at / perNote)]!;
    return 9000 * (1 - inNote) * Math.sin((2 * Math.PI * pitch * at) / RATE);
  });
  return wavFile(samples, RATE).toString('base64');
}
