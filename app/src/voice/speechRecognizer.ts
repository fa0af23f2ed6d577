import { joinWords } from '@wemblix/client/text';
import { supportedSpeechTag } from '@wemblix/client/voice';

import { reportMobileError } from '../monitoring/errorReports';
import { loadSpeechRecognition, type SpeechRecognition } from '../platform/speechRecognition';

// The platform may end a recognition session at any time: after a pause, a minute, or an error. A turn
// continues with new sessions until the user has finished.

/** In "endpoint" mode a turn ends this long after the last word. */
export const ENDPOINT_SILENCE_MS = 1200;
/**
 * Delays before the next session, by the number of consecutive sessions without a result. The first restart
 * is immediate, since the user may be speaking, but not after an error: Android may be busy.
 */
const RESTART_DELAYS_MS = [0, 250, 500, 1000, 2000];

const TRANSIENT_ERRORS = new Set(['client', 'busy', 'network', 'unknown', 'too-many-requests']);
const FATAL_ERRORS = new Set([
  'not-allowed',
  'service-not-allowed',
  'audio-capture',
  'language-not-supported',
  'bad-grammar',
]);

export interface TurnHandlers {
  /** Receives the whole text of the turn so far. */
  onInterim(text: string): void;
  /** Called after silence, which ends the turn only if this returns true. By default, any words end it. */
  hasSpoken?(text: string): boolean;
  onFinal(text: string): void;
  /** Called if the turn ends without any words, because of an error or because nobody spoke. */
  onGiveUp(reason: 'failed' | 'idle'): void;
}

export interface ListenOptions extends TurnHandlers {
  /** A language tag. */
  lang?: string;
  /** "endpoint" ends the turn after silence. "manual" leaves this to the caller. */
  mode?: 'endpoint' | 'manual';
  signal?: AbortSignal;
}

let replacement: SpeechRecognition | undefined;
/** Ends the current turn. Its handlers are called only if `report` is true. */
let endTurn: ((report?: boolean) => void) | undefined;
/** Incremented by every stop, so that a turn that is still loading does not start. */
let generation = 0;

/** Replaces the platform's recognizer. */
export function setSpeechRecognizer(recognizer: SpeechRecognition | undefined): void {
  replacement = recognizer;
}

const load = async () => replacement ?? (await loadSpeechRecognition());

function stop(): void {
  generation += 1;
  endTurn?.();
}

/** Speech recognition by the device, one turn at a time. */
export const speechRecognizer = {
  /** Resolves to false if the device has no speech recognition, whatever the user allows. */
  async isInstalled(): Promise<boolean> {
    try {
      return (await load()).isRecognitionAvailable();
    } catch {
      return false;
    }
  },

  /**
   * Resolves to true if the device can recognize speech. Requests permission from the user if
   * necessary, by default with the recognizer's own request.
   */
  async available(mayListen?: () => Promise<boolean>): Promise<boolean> {
    try {
      const recognition = await load();
      if (!recognition.isRecognitionAvailable()) return false;
      return await (mayListen?.() ?? (await recognition.requestPermissionsAsync()).granted);
    } catch {
      return false;
    }
  },

  /** Starts a turn. Stops the previous one without calling its handlers. */
  async listen(options: ListenOptions): Promise<void> {
    const { signal } = options;
    if (signal?.aborted) return;
    stop();
    const own = generation;
    const recognition = await load();
    if (own !== generation || signal?.aborted) return;
    runTurn(recognition, options);
  },

  /** Ends the turn and calls `onFinal` with its text, if there is any. */
  commit: (): void => endTurn?.(true),
  stop,
};

function runTurn(recognition: SpeechRecognition, options: ListenOptions) {
  const { mode = 'endpoint', signal, onInterim, onFinal, onGiveUp } = options;
  const { hasSpoken = () => true } = options;
  // The platform's languages are unknown, so the tag is used unchanged.
  const lang = supportedSpeechTag(options.lang || 'en-US', []);
  let carried = '';
  let heard = '';
  let deadRestarts = 0;
  let hadTransientError = false;
  /** Until this is true, events may still come from the previous session, which was aborted. */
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
      // It has already stopped.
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

  /** In browsers, the library still calls the listeners of earlier turns. */
  const isOver = () => endTurn !== finish;
  const subscriptions = [
    recognition.addListener('audiostart', () => {
      if (isOver()) return;
      hasSessionBegun = true;
    }),
    recognition.addListener('result', ({ isFinal, results }) => {
      if (isOver() || !hasSessionBegun) return;
      const transcript = results[0]?.transcript ?? '';
      // After a short word, Android may report an empty final result. Keep the interim one.
      if (transcript || !isFinal) heard = transcript;
      deadRestarts = 0;
      if (isFinal) carry();
      const text = turnText();
      if (!text) return;
      if (mode === 'endpoint') {
        clearTimeout(silence);
        silence = setTimeout(() => {
          if (hasSpoken(turnText())) giveUp('idle');
        }, ENDPOINT_SILENCE_MS);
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
      if (deadRestarts > RESTART_DELAYS_MS.length && (mode === 'endpoint' || hasFailed)) {
        giveUp(hasFailed ? 'failed' : 'idle', hasFailed ? 'transient-restarts' : undefined);
        return;
      }
      const step = Math.max(deadRestarts - 1, hadTransientError ? 1 : 0);
      restart = setTimeout(start, RESTART_DELAYS_MS[step] ?? RESTART_DELAYS_MS.at(-1));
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
