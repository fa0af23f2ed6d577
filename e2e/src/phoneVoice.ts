import type { Page } from 'playwright-core';

/**
 * Voice and ear as Android has them, in place of the browser's. The loudspeaker stands beside the
 * microphone, so that the recognizer hears whatever the bot says, not all of it right. It sends words as they
 * come and the sentence after a pause, and of a single word it says in the end that it was none.
 */
const PHONE_VOICE = `(() => {
  const WORD_MS = 5;
  const PAUSE_MS = 300;
  const pause = (ms) => new Promise((resolve) => setTimeout(resolve, ms));
  let ear;
  let heard = 0;
  window.spoken = [];
  const reach = (word) => ear?.hear(++heard % 11 ? word : word + 'ish');

  // Live audio is a module of its own, which phones lack.
  Object.defineProperty(navigator, 'mediaDevices', { value: undefined });

  window.webkitSpeechRecognition = class extends EventTarget {
    words = [];
    tell(type, fields) {
      this.dispatchEvent(Object.assign(new Event(type), fields));
    }
    tellWords(transcript, isFinal) {
      const results = [Object.assign([{ transcript, confidence: 1 }], { isFinal })];
      this.tell('result', { resultIndex: 0, results });
    }
    start() {
      ear = this;
      setTimeout(() => this.tell('audiostart'));
    }
    hear(word) {
      this.words.push(word);
      this.tellWords(this.words.join(' '), false);
      clearTimeout(this.silence);
      this.silence = setTimeout(() => {
        this.tellWords(this.words.length > 1 ? this.words.join(' ') : '', true);
        this.words = [];
      }, PAUSE_MS);
    }
    abort() {
      clearTimeout(this.silence);
      if (ear === this) ear = undefined;
      setTimeout(() => {
        this.tell('error', { error: 'aborted' });
        this.tell('end');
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

  /** The user speaks once somebody listens and the bot is silent. */
  window.say = async (sentence) => {
    while (speech || !ear || ear.words.length) await pause(10);
    for (const word of sentence.split(' ')) {
      await pause(WORD_MS);
      ear.hear(word);
    }
  };
})()`;

/** Has the app run as on a phone that speaks and listens by itself. */
export async function speakAsPhone(page: Page) {
  await page.addInitScript(PHONE_VOICE);
  await page.reload();
}

/** The user says something as soon as the phone listens. */
export const say = (page: Page, sentence: string) =>
  page.evaluate(`say(${JSON.stringify(sentence)})`);

/** Waits until the bot has begun to say this. */
export const hears = (page: Page, words: string) =>
  page.waitForFunction(`spoken.some((text) => text.includes(${JSON.stringify(words)}))`);
