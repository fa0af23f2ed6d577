import { type ComposerText, withDictated } from '@wemblix/client/composer';
import { createObservableStore, type ObservableStore } from '@wemblix/client/state';
import { recognitionLocaleTag } from '@wemblix/client/voice';
import { getActiveUiLocale, t } from '@wemblix/i18n';

import { deviceLanguage } from '../appearance/language';
import { speechRecognizer } from '../voice/speechRecognizer';

interface DictationState {
  listening: boolean;
  /** Why it did not work, until the next attempt. */
  notice?: string;
}

/** Words heard by the device, written behind what stands in the composer. */
export function createDictation(composer: ObservableStore<ComposerText>) {
  const state = createObservableStore<DictationState>({ listening: false });
  /** What the composer held when listening began. */
  let base: string | undefined;
  /** Each attempt has a number; whatever an older one still hears is dropped. */
  let attempts = 0;

  const show = (heard: string) =>
    composer.update((current) => withDictated(current, base ?? current.text, heard));

  function rest(notice?: string) {
    base = undefined;
    state.set({ listening: false, notice });
  }

  /** Ends it at once; words that are not yet in the composer are lost. */
  function cancel(): void {
    attempts += 1;
    if (!state.getSnapshot().listening && base === undefined) return;
    rest();
    speechRecognizer.stop();
  }

  /** Ends it; the last words still come. */
  function commit(): void {
    if (!state.getSnapshot().listening) return;
    speechRecognizer.commit();
    // Without a word there was nothing to hand over.
    if (state.getSnapshot().listening) rest();
  }

  async function start(): Promise<void> {
    state.set({ listening: false });
    attempts += 1;
    const attempt = attempts;
    const isNewest = () => attempt === attempts;
    const isAvailable = await speechRecognizer.available();
    if (!isNewest()) return;
    if (!isAvailable) return rest(t('Allow speech recognition and the microphone to dictate.'));
    base = composer.getSnapshot().text;
    state.set({ listening: true });
    const giveUp = () => {
      if (isNewest()) rest(t("Dictation isn't available on this phone."));
    };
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
          rest();
        },
        onGiveUp: giveUp,
      });
    } catch {
      giveUp();
    }
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    cancel,
    commit,
    toggleDictation: () => (state.getSnapshot().listening ? commit() : void start()),
  };
}
export type Dictation = ReturnType<typeof createDictation>;
