import type { CallExchange } from '@wemblix/client/calls';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

/** The one call that the app can hold, as its card shows it. */
export interface CallSessionSnapshot {
  botId: string;
  botName: string;
  botColor: string;
  botAvatarSet?: string | null;
  /** The space in which the bot is; null for the server's own choice. */
  spaceId: string | null;
  /** A live call never thinks: it listens all the time. */
  phase: 'listening' | 'thinking' | 'speaking';
  muted: boolean;
  transcriptOpen: boolean;
  /** What the bot is doing, or what went wrong. */
  caption: string;
  /** What the user says at the moment. */
  heard: string;
  exchanges: readonly CallExchange[];
  /** Whether the loudspeaker is on, and not the earpiece; missing where there is no choice. */
  speaker?: boolean;
  /** The bot could speak from the user's computer. */
  computerAvailable?: boolean;
  onComputer?: boolean;
  /** A word on where the bot speaks, for a moment. */
  notice?: string;
}

const session = createObservableStore<CallSessionSnapshot | undefined>(undefined);

export const { subscribe, getSnapshot } = session;

export const useCallSession = (): CallSessionSnapshot | undefined =>
  useSyncExternalStore(subscribe, getSnapshot);

/** With whom the user talks. Words that are heard change the rest many times a second. */
export const useCallBotId = (): string | undefined =>
  useSyncExternalStore(subscribe, () => getSnapshot()?.botId);

/** Only the call itself writes it. */
export const setCallSession = session.set;

/** Changes the call on display; nothing happens when there is none. */
export const publishCall = (changes: Partial<CallSessionSnapshot>): void =>
  session.update((current) => current && { ...current, ...changes });
