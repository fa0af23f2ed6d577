import type { CallExchange } from '@wemblix/client/calls';
import { createObservableStore } from '@wemblix/client/state';
import { useSyncExternalStore } from 'react';

/** The current call, as shown on its card. */
export interface CallSessionSnapshot {
  botId: string;
  botName: string;
  botColor: string;
  botAvatarSet?: string | null;
  /** The bot's space; `null` for the server's default. */
  spaceId: string | null;
  /** Live calls are never `thinking`, since they listen all the time. */
  phase: 'listening' | 'thinking' | 'speaking';
  muted: boolean;
  transcriptOpen: boolean;
  /** What the bot is doing, or an error. */
  caption: string;
  /** The user's current words. */
  heard: string;
  exchanges: readonly CallExchange[];
  /** True for the loudspeaker, false for the earpiece, undefined if there is no choice. */
  speaker?: boolean;
  /** True if the bot can speak through the user's computer. */
  computerAvailable?: boolean;
  onComputer?: boolean;
  /** A temporary message about a change of the audio output. */
  notice?: string;
}

const session = createObservableStore<CallSessionSnapshot | undefined>(undefined);

export const { subscribe, getSnapshot } = session;

export const useCallSession = (): CallSessionSnapshot | undefined =>
  useSyncExternalStore(subscribe, getSnapshot);

/** Returns the bot on the call. Unlike `useCallSession`, does not re-render for each recognized word. */
export const useCallBotId = (): string | undefined =>
  useSyncExternalStore(subscribe, () => getSnapshot()?.botId);

/** For `callController` only. */
export const setCallSession = session.set;

/** Updates the current call, if there is one. */
export const publishCall = (changes: Partial<CallSessionSnapshot>): void =>
  session.update((current) => current && { ...current, ...changes });
