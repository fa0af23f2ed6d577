/*
 * Speaks through the browser's `speechSynthesis`. Loading waits a limited time for voices, and
 * each later call reads the list again, so voices that arrive late still count.
 */
import type { DeviceSpeech } from './deviceSpeech';

export type { DeviceSpeech } from './deviceSpeech';

/** Browsers load their voices asynchronously, and some have none. */
const VOICES_WAIT_MS = 1000;

export async function loadDeviceSpeech(): Promise<DeviceSpeech> {
  await voicesLoaded();
  return {
    voices: async () =>
      speechSynthesis.getVoices().map(({ voiceURI, name, lang, localService }) => ({
        identifier: voiceURI,
        name,
        language: lang,
        localService,
      })),
    speak: (text, voice) =>
      new Promise((resolve, reject) => {
        const voices = speechSynthesis.getVoices();
        // Without a voice, the utterance would never end.
        if (voices.length === 0) return reject(new Error());
        const utterance = new SpeechSynthesisUtterance(text);
        // Null leaves the choice to the browser if no voice was given or it no longer exists.
        utterance.voice = voices.find(({ voiceURI }) => voiceURI === voice) ?? null;
        utterance.onend = () => resolve();
        // `cancel()` can end an utterance with these two errors, and a stopped text has to
        // resolve.
        utterance.onerror = ({ error }) =>
          error === 'interrupted' || error === 'canceled' ? resolve() : reject(new Error());
        speechSynthesis.speak(utterance);
      }),
    stop: async () => speechSynthesis.cancel(),
  };
}

const voicesLoaded = () =>
  new Promise<void>((resolve) => {
    if (speechSynthesis.getVoices().length > 0) return resolve();
    // The event or the timeout ends the wait, whichever is first; resolving again has no effect.
    speechSynthesis.addEventListener('voiceschanged', () => resolve(), { once: true });
    setTimeout(resolve, VOICES_WAIT_MS);
  });
