import { HUM_RATE, hum } from './hum';
import type { SpeechRecognizer } from './speechRecognizer';
import { wavFile } from './wavFile';

interface Reply {
  status?: number;
  json?: unknown;
  audio?: Buffer;
}

/**
 * "speak" and "transcribe" transfer audio, so they are plain HTTP requests instead of procedures.
 */
export function answerVoiceRequest(
  name: string,
  body: string,
  recognizer: SpeechRecognizer,
): Reply {
  const { text, voiceId, audioBase64 } = Object(JSON.parse(body || '{}'));
  if (name === 'speak' && text) return { audio: wavFile(hum(text, voiceId), HUM_RATE) };
  if (name === 'transcribe' && audioBase64) return { json: { text: recognizer.nextWords() } };
  return { status: 400, json: { error: 'Nothing to say or to hear' } };
}
