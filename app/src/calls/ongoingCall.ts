import type { CallOperations } from './callOperations';
import type { LiveCallTransfer } from './liveCall';

/** Another bot that the user has asked for. */
export interface SwitchTarget {
  name: string;
  /** Calls it, once this call has ended. */
  ring(): void;
}

export interface TalkStart {
  /** Each conversation has one; the server keeps what was said under it. */
  callId: string;
  /** What the bot says first, in a call by turns. */
  greeting?: string;
}

/** Of a call that failed, so that the reason can be read before the card goes. */
export const FAILURE_SHOWN_MS = 3000;

/** The call as the two ways of holding it know it: live, and by turns. */
export interface OngoingCall {
  readonly operations: CallOperations;
  /** Whom a sentence asks for, if anybody. */
  switchBot?(heard: string): SwitchTarget | undefined;
  /** May the server write down what was recorded? */
  mayTranscribe(): boolean;
  /** Whether the bot is to be heard on the user's computer. */
  prefersComputer(): Promise<boolean>;
  preferComputer(prefers: boolean): void;
  /** The end of the call is told to the server after this message. */
  track(callId: string, send: Promise<unknown>): void;

  end(): void;
  /** In place of an earlier such time; none cancels it. */
  endAfter(ms?: number): void;
  /** The server has ended the call, or lost it: it needs no word from us. */
  noteEndedElsewhere(): void;
  hasEndedElsewhere(): boolean;
  /** Goes on by turns; under a refusal of the user, with the microphone off. */
  goByTurns(start: TalkStart, refusal?: unknown): void;
  transfer(to: LiveCallTransfer): void;
}

/** One way of holding the call. */
export interface Talk {
  readonly callId: string;
  /** The server learns of the end from the connection, and needs no request. */
  endsWithConnection(): boolean;
  setMuted(muted: boolean): void;
  /** Ends it: microphone and connection are closed, and whatever still arrives is dropped. */
  stop(): void;

  /** Only by turns: there is a new way to listen. */
  listenAgain?(): void;
  /** Only live. */
  setSpeaker?(on: boolean): void;
  chooseOutput?(output: CallOutput): void;
}
export type CallOutput = 'speaker' | 'earpiece' | 'computer';
