import type { CallOperations } from './callOperations';
import type { LiveCallTransfer } from './liveCall';

/** Another bot that the user asks to talk to. */
export interface SwitchTarget {
  name: string;
  /** Calls the bot. The current call must have ended. */
  ring(): void;
}

export interface TalkStart {
  /** The server stores the messages of the call under this id. */
  callId: string;
  /** The bot's first words in a call by turns. */
  greeting?: string;
}

/** How long the card of a failed call stays, so that the user can read the error. */
export const FAILURE_SHOWN_MS = 3000;

/** What the two modes of a call, live and by turns, need from the controller. */
export interface OngoingCall {
  readonly operations: CallOperations;
  /** Returns the bot to which the user asks to be transferred, if any. */
  switchBot?(heard: string): SwitchTarget | undefined;
  /** True if the server may transcribe recordings. */
  mayTranscribe(): boolean;
  /** Resolves to true if the user prefers to hear the bot on their computer. */
  prefersComputer(): Promise<boolean>;
  preferComputer(prefers: boolean): void;
  /** Delays the request that ends the call until this message is sent. */
  track(callId: string, send: Promise<unknown>): void;

  end(): void;
  /** Ends the call after this time. Replaces an earlier timeout, or only cancels it if `ms` is undefined. */
  endAfter(ms?: number): void;
  /** Called when the server has ended the call or lost the connection: it needs no request to end it. */
  noteEndedElsewhere(): void;
  hasEndedElsewhere(): boolean;
  /** Continues by turns. `refusal` is the error if the user did not consent: the microphone then stays off. */
  goByTurns(start: TalkStart, refusal?: unknown): void;
  transfer(to: LiveCallTransfer): void;
}

/** One mode of a call. */
export interface Talk {
  readonly callId: string;
  /** True if closing the connection ends the call on the server, without a request. */
  endsWithConnection(): boolean;
  setMuted(muted: boolean): void;
  /** Closes the microphone and the connection, and ignores pending results. */
  stop(): void;

  /** Only by turns. Called before the user ends the call. */
  hangUp?(): void;
  /** Only by turns. Called when transcription becomes available. */
  listenAgain?(): void;
  /** Only in live mode. */
  setSpeaker?(on: boolean): void;
  /** Only in live mode. */
  chooseOutput?(output: CallOutput): void;
}
export type CallOutput = 'speaker' | 'earpiece' | 'computer';
