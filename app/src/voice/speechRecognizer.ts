import { joinWords } from '@wemblix/client/text';
import { supportedSpeechTag } from '@wemblix/client/voice';

import { reportMobileError } from '../monitoring/errorReports';
import { loadSpeechRecognition, type SpeechRecognition } from '../platform/speechRecognition';

// The platform ends its sessions as it likes: after a pause, after a minute, after an error. A turn
// goes on across them, until the user has finished.

/** In "endpoint" mode a turn ends this long after the last word. */
export const ENDPOINT_SILENCE_MS = 1200;
const FIRST_RESTART_MS = 250;
const LONGEST_RESTART_MS = 2000;
/** Sessions in a row that may end without a word. */
const DEAD_RESTARTS = 5;

const TRANSIENT_ERRORS = new Set(['client', 'busy', 'network', 'unknown', 'too-many-requests']);
const FATAL_ERRORS = new Set([
  'not-allowed',
  'service-not-allowed',
  'audio-capture',
  'language-not-supported',
  'bad-grammar',
]);

export interface TurnHandlers {
  /** All that was heard so far. */
  onInterim(text: string): void;
  onFinal(text: string): void;
  /** The turn ended without a word: because it failed, or because nobody spoke. */
  onGiveUp(reason: 'failed' | 'idle'): void;
}

export interface ListenOptions extends TurnHandlers {
  /** A language tag. */
  lang?: string;
  /** Whether silence ends the turn, or only its caller. */
  mode?: 'endpoint' | 'manual';
  signal?: AbortSignal;
}

let replacement: SpeechRecognition | undefined;
/** Ends the turn under way; without a report its handlers hear nothing more. */
let endTurn: ((report?: boolean) => void) | undefined;
/** Raised by every stop: a turn that was still being prepared does not begin. */
let generation = 0;

/** Takes the place of the platform's recognizer. */
export function setSpeechRecognizer(recognizer: SpeechRecognition | undefined): void {
  replacement = recognizer;
}

const load = async () => replacement ?? (await loadSpeechRecognition());

function stop(): void {
  generation += 1;
  endTurn?.();
}

/** Words heard by the device itself, one turn at a time. */
export const speechRecognizer = {
  /** Can the device listen, and may it? Asks the user where that is open. */
  async available(): Promise<boolean> {
    try {
      const recognition = await load();
      if (!recognition.isRecognitionAvailable()) return false;
      return (await recognition.requestPermissionsAsync()).granted;
    } catch {
      return false;
    }
  },

  /** Starts a turn, and ends an earlier one without a word. */
  async listen(options: ListenOptions): Promise<void> {
    const { signal } = options;
    if (signal?.aborted) return;
    stop();
    const own = generation;
    const recognition = await load();
    if (own !== generation || signal?.aborted) return;
    runTurn(recognition, options);
  },

  /** Ends the turn, and hands over what was heard. Without a word it ends silently. */
  commit: (): void => endTurn?.(true),
  stop,
};

function runTurn(recognition: SpeechRecognition, options: ListenOptions) {
  const { mode = 'endpoint', signal, onInterim, onFinal, onGiveUp } = options;
  // This platform names no languages: the tag is taken as it is.
  const lang = supportedSpeechTag(options.lang || 'en-US', []);
  let carried = '';
  let heard = '';
  let restartMs = FIRST_RESTART_MS;
  let deadRestarts = 0;
  let hadTransientError = false;
  /** Until then, events may still come from the session before, which was aborted. */
  let hasSessionBegun = false;
  let silence: ReturnType<typeof setTimeout> | undefined;
  let restart: ReturnType<typeof setTimeout> | undefined;

  const turnText = () => joinWords(carried, heard).replace(/\s+/g, ' ').trim();
  const carry = () => {
    carried = turnText();
    heard = '';
  };
  const end = () => {
    if (endTurn !== finish) return;
    endTurn = undefined;
    generation += 1;
    clearTimeout(silence);
    clearTimeout(restart);
    signal?.removeEventListener('abort', end);
    for (const subscription of subscriptions) subscription.remove();
    try {
      recognition.abort();
    } catch {
      // It had stopped by itself.
    }
  };
  const finish = (hasReport = false) => {
    const text = turnText();
    end();
    if (hasReport && text) onFinal(text);
  };
  const giveUp = (outcome: 'failed' | 'idle', cause?: string) => {
    if (cause) report(cause);
    const text = turnText();
    end();
    if (text) onFinal(text);
    else onGiveUp(outcome);
  };
  const start = () => {
    hadTransientError = false;
    hasSessionBegun = false;
    try {
      recognition.start({ lang, interimResults: true, continuous: true });
    } catch {
      giveUp('failed', 'start-failed');
    }
  };

  /** In browsers the library goes on telling the listeners of a turn that is over. */
  const isOver = () => endTurn !== finish;
  const subscriptions = [
    recognition.addListener('audiostart', () => {
      if (isOver()) return;
      hasSessionBegun = true;
    }),
    recognition.addListener('result', ({ isFinal, results }) => {
      if (isOver() || !hasSessionBegun) return;
      const transcript = results[0]?.transcript ?? '';
      // Android hears a short word, and then calls the whole sentence empty.
      if (transcript || !isFinal) heard = transcript;
      restartMs = FIRST_RESTART_MS;
      deadRestarts = 0;
      if (isFinal) carry();
      const text = turnText();
      if (!text) return;
      if (mode === 'endpoint') {
        clearTimeout(silence);
        silence = setTimeout(() => giveUp('idle'), ENDPOINT_SILENCE_MS);
      }
      onInterim(text);
    }),
    recognition.addListener('nomatch', () => {
      if (!isOver()) carry();
    }),
    recognition.addListener('end', () => {
      if (isOver() || !hasSessionBegun) return;
      hasSessionBegun = false;
      carry();
      deadRestarts += 1;
      const hasFailed = hadTransientError && !carried;
      if (deadRestarts > DEAD_RESTARTS && (mode === 'endpoint' || hasFailed)) {
        giveUp(hasFailed ? 'failed' : 'idle', hasFailed ? 'transient-restarts' : undefined);
        return;
      }
      restart = setTimeout(start, restartMs);
      restartMs = Math.min(2 * restartMs, LONGEST_RESTART_MS);
    }),
    recognition.addListener('error', ({ error }) => {
      if (isOver()) return;
      if (error !== 'aborted') hasSessionBegun = true;
      if (TRANSIENT_ERRORS.has(error)) hadTransientError = true;
      if (FATAL_ERRORS.has(error)) giveUp('failed', error);
    }),
  ];
  endTurn = finish;
  signal?.addEventListener('abort', end);
  start();
}

const report = (cause: string) =>
  reportMobileError(new Error(`Speech recognition stopped: ${cause}`), 'voice.microphone', {
    source: 'dictation',
  });
