import { type ComposerText, withDictated } from '@wemblix/client/composer';
import { createObservableStore, type ObservableStore } from '@wemblix/client/state';
import { recognitionLocaleTag } from '@wemblix/client/voice';
import { getActiveUiLocale, t } from '@wemblix/i18n';

import { deviceLanguage } from '../appearance/language';
import { dictating } from '../voice/dictating';
import { stopVoicePlayback } from '../voice/speechEngine';
import { speechRecognizer } from '../voice/speechRecognizer';

/** Speech recognition lags behind: the last word may arrive this long after the user has stopped. */
const LAST_WORD_MS = 700;

interface DictationState {
  listening: boolean;
  /** Error message, shown until the next attempt. */
  notice?: string;
}

/** Appends speech recognized by the device to the composer's text. */
export function createDictation(composer: ObservableStore<ComposerText>) {
  const state = createObservableStore<DictationState>({ listening: false });
  /**
   * Text of the composer when dictation started, or when the user last changed it since. Undefined
   * once no more words are recognized.
   */
  let base: string | undefined;
  /** Number of recognized characters that `base` contains. */
  let baseLength = 0;
  let lastHeard = '';
  /** Text of the composer after the last result. */
  let shown: string | undefined;
  /** Identifies the current attempt, to ignore results of earlier ones. */
  let attempts = 0;
  let lastWord: ReturnType<typeof setTimeout> | undefined;

  function show(heard: string) {
    const { text } = composer.getSnapshot();
    if (text !== shown) {
      base = text;
      baseLength = lastHeard.length;
    }
    lastHeard = heard;
    const words = heard.slice(baseLength);
    // Recognizers repeat their last result at the end.
    if (words) composer.update((current) => withDictated(current, base ?? text, words));
    shown = composer.getSnapshot().text;
  }

  function finish(notice?: string) {
    clearTimeout(lastWord);
    base = undefined;
    dictating.set(false);
    state.set({ listening: false, notice });
  }

  /** Stops at once and discards words that are not in the composer yet. */
  function cancel(): void {
    attempts += 1;
    if (base === undefined) return;
    finish();
    speechRecognizer.stop();
  }

  /** Stops at once with the words recognized so far. */
  function commit(): void {
    if (base === undefined) return;
    speechRecognizer.commit();
    // Without any speech, there is no final result.
    if (base !== undefined) finish();
  }

  /** Stops after the last word has been recognized. */
  function stop(): void {
    state.set({ listening: false });
    lastWord = setTimeout(commit, LAST_WORD_MS);
  }

  async function start(): Promise<void> {
    commit();
    state.set({ listening: false });
    attempts += 1;
    const attempt = attempts;
    const isNewest = () => attempt === attempts;
    const fail = () => {
      if (isNewest()) finish(t("Dictation isn't available on this phone."));
    };
    const isAvailable = await speechRecognizer.available();
    if (!isAvailable && !(await speechRecognizer.isInstalled())) return fail();
    if (!isNewest()) return;
    if (!isAvailable) return finish(t('Allow speech recognition and the microphone to dictate.'));
    base = composer.getSnapshot().text;
    shown = base;
    baseLength = 0;
    lastHeard = '';
    state.set({ listening: true });
    stopVoicePlayback();
    dictating.set(true);
    try {
      await speechRecognizer.listen({
        mode: 'manual',
        lang: recognitionLocaleTag(getActiveUiLocale(), deviceLanguage()),
        onInterim(heard) {
          if (isNewest()) show(heard);
        },
        onFinal(heard) {
          if (!isNewest()) return;
          show(heard);
          finish();
        },
        onGiveUp: fail,
      });
    } catch {
      fail();
    }
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    cancel,
    commit,
    toggleDictation: () => (state.getSnapshot().listening ? stop() : void start()),
  };
}
export type Dictation = ReturnType<typeof createDictation>;
