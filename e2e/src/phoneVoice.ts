import type { Page } from 'playwright-core';

/**
 * Simulates speech synthesis and recognition of an Android phone. The recognizer also hears what
 * the bot says, partly wrong, since the speaker is next to the microphone. It emits interim
 * results, then the sentence after a pause. For a single word, the final result is empty.
 */
const PHONE_VOICE = `(() => {
  const WORD_MS = 5;
  const PAUSE_MS = 300;
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  let ear;
  let heard = 0;
  window.spoken = [];
  const reach = (word) => ear?.hear(++heard % 11 ? word : word + 'ish');

  // Live audio requires a native module that phones don't have.
  Object.defineProperty(navigator, 'mediaDevices', { value: undefined });

  window.webkitSpeechRecognition = class extends EventTarget {
    words = [];
    emit(type, fields) {
      this.dispatchEvent(Object.assign(new Event(type), fields));
    }
    emitWords(transcript, isFinal) {
      const results = [Object.assign([{ transcript, confidence: 1 }], { isFinal })];
      this.emit('result', { resultIndex: 0, results });
    }
    start() {
      ear = this;
      setTimeout(() => this.emit('audiostart'));
    }
    hear(word) {
      this.words.push(word);
      this.emitWords(this.words.join(' '), false);
      clearTimeout(this.silence);
      this.silence = setTimeout(() => {
        this.emitWords(this.words.length > 1 ? this.words.join(' ') : '', true);
        this.words = [];
      }, PAUSE_MS);
    }
    abort() {
      clearTimeout(this.silence);
      if (ear === this) ear = undefined;
      setTimeout(() => {
        this.emit('error', { error: 'aborted' });
        this.emit('end');
      });
    }
  };

  window.SpeechSynthesisUtterance = class {
    constructor(text) {
      this.text = text;
    }
  };
  let speech;
  const voices = [{ voiceURI: 'voice', name: 'Voice', lang: 'en-US', localService: true }];
  const speechSynthesis = Object.assign(new EventTarget(), {
    getVoices: () => voices,
    async speak(utterance) {
      speech = utterance;
      spoken.push(utterance.text);
      for (const word of utterance.text.toLowerCase().match(/[\\p{L}\\p{N}']+/gu) ?? []) {
        await pause(WORD_MS);
        if (speech !== utterance) return utterance.onerror({ error: 'interrupted' });
        reach(word);
      }
      speech = undefined;
      utterance.onend();
    },
    cancel() {
      speech = undefined;
    },
  });
  Object.defineProperty(window, 'speechSynthesis', { value: speechSynthesis });

  /** Speaks once the recognizer is listening and the bot is silent. */
  window.say = async (sentence) => {
    while (speech || !ear || ear.words.length) await pause(10);
    for (const word of sentence.split(' ')) {
      await pause(WORD_MS);
      ear.hear(word);
    }
  };
})()`;

/** Reloads the app with simulated speech synthesis and recognition of a phone. */
export async function speakAsPhone(page: Page) {
  await page.addInitScript(PHONE_VOICE);
  await page.reload();
}

/** Speaks as soon as the phone is listening. */
export const say = (page: Page, sentence: string) =>
  page.evaluate(`say(${JSON.stringify(sentence)})`);

/** Waits until the bot has started to say the words. */
export const hears = (page: Page, words: string) =>
  page.waitForFunction(`spoken.some((text) => text.includes(${JSON.stringify(words)}))`);
