import type { Ears } from './ears';
import { HUM_RATE, hum } from './hum';
import { wavFile } from './wavFile';

interface Reply {
  status?: number;
  json?: unknown;
  audio?: Buffer;
}

/** Requests that carry sound, and therefore are no procedures: "speak" and "transcribe". */
export function answerVoiceRequest(name: string, body: string, ears: Ears): Reply {
  const { text, voiceId, audioBase64 } = Object(JSON.parse(body || '{}'));
  if (name === 'speak' && text) return { audio: wavFile(hum(text, voiceId), HUM_RATE) };
  if (name === 'transcribe' && audioBase64) return { json: { text: ears.nextWords() } };
  return { status: 400, json: { error: 'Nothing to say or to hear' } };
}
