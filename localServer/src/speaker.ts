import { HUM_RATE, hum } from './hum';
import { wavFile } from './wavFile';

const SILENT_SECONDS = 3;

/** A recording of one sentence followed by silence, used as the browser's microphone input. */
export function somebodySpeaking(): Buffer {
  const sentence = hum('What is on today?', 'user');
  const samples = new Int16Array(sentence.length + SILENT_SECONDS * HUM_RATE);
  samples.set(sentence.map((sample) => 3 * sample));
  return wavFile(samples, HUM_RATE);
}
