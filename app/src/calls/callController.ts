import { createCallSendTracker, spokenMemory } from '@wemblix/client/calls';
import { newClientId } from '@wemblix/client/text';

import type { ApiRequestContext } from '../server/requestContext';
import { currentSessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { holdCallAudio } from '../voice/callAudioHold';
import { stopVoicePlayback } from '../voice/speechEngine';
import { type CallOperations, defaultOperations } from './callOperations';
import { getSnapshot, publishCall, setCallSession } from './callStore';
import { startLiveTalk } from './liveTalk';
import type { CallOutput, OngoingCall, SwitchTarget, Talk } from './ongoingCall';
import { loadPrefersComputer, savePrefersComputer } from './outputPreference';
import { startTurnLoop } from './turnLoop';

// The app holds one call at a time. It is tried live first, and goes on by turns where that fails:
// what either way still waits for when the other begins, or the call ends, comes to nothing.

export interface CallOptions {
  botId: string;
  botName: string;
  botColor?: string;
  botAvatarSet?: string | null;
  /** The space of the bot; by default the selected one. */
  spaceId?: string | null;
  /** May the server write down recordings, where nothing else hears the user? */
  transcribe?: boolean;
  /** What the bot says first, in a call by turns. */
  greeting?: string;
  /** The session that the caller saw: in any other, the call is not started. */
  session?: number;
  switchBot?: (heard: string) => SwitchTarget | undefined;
  /** The bot has called, and the user has answered. */
  answered?: { callId: string };
  requestContext?: ApiRequestContext;
}

interface CurrentCall {
  talk: Talk;
  session: number;
  end(): void;
  setTranscribe(enabled: boolean): void;
}

const sendTracker = createCallSendTracker();
let current: CurrentCall | undefined;
let followsSession = false;

/** Gives the id of the call; nothing when the session is another one by now. */
export function startCall(
  options: CallOptions,
  replaced: Partial<CallOperations> = {},
): string | undefined {
  const session = currentSessionGeneration();
  if (options.session !== undefined && options.session !== session) return undefined;
  if (!followsSession) subscribeSessionGeneration(endCallOfOldSession);
  followsSession = true;

  const releaseAudio = holdCallAudio();
  endCall();
  stopVoicePlayback();
  spokenMemory.clear();
  const { botId, botName, botColor = '', botAvatarSet, spaceId = selectedSpaceId() } = options;
  const operations = {
    ...defaultOperations({ ...options, spaceId, session }),
    ...replaced,
  };
  setCallSession({
    botId,
    botName,
    botColor,
    botAvatarSet,
    spaceId,
    phase: 'listening',
    muted: false,
    transcriptOpen: false,
    caption: '',
    heard: '',
    exchanges: [],
  });
  const callId = options.answered?.callId ?? newClientId();
  current = openCall(callId, options, { operations, session, releaseAudio });
  return callId;
}

interface CallGround {
  operations: CallOperations;
  session: number;
  releaseAudio: () => void;
}

function openCall(
  callId: string,
  { switchBot, greeting, transcribe = true }: CallOptions,
  { operations, session, releaseAudio }: CallGround,
): CurrentCall {
  let hasEnded = false;
  let hasEndedElsewhere = false;
  let mayTranscribe = transcribe;
  let prefersComputer = loadPrefersComputer();
  let endTimer: ReturnType<typeof setTimeout> | undefined;

  const call: OngoingCall = {
    operations,
    switchBot,
    mayTranscribe: () => mayTranscribe,
    prefersComputer: () => prefersComputer,
    preferComputer(prefers) {
      prefersComputer = Promise.resolve(prefers);
      savePrefersComputer(prefers).catch(() => {});
    },
    track(ownCallId, send) {
      const untrack = sendTracker.track(ownCallId, send);
      send.then(untrack, untrack);
    },
    end() {
      if (hasEnded) return;
      hasEnded = true;
      const { talk } = own;
      const { botId } = getSnapshot()!;
      if (!hasEndedElsewhere && !talk.endsWithConnection())
        void sendTracker.closeAfterSends(talk.callId, () => operations.endCall(botId, talk.callId));
      operations.waitSound('release');
      operations.stopSpeaking();
      talk.stop();
      clearTimeout(endTimer);
      spokenMemory.clear();
      current = undefined;
      setCallSession(undefined);
      releaseAudio();
    },
    endAfter(ms) {
      clearTimeout(endTimer);
      if (ms !== undefined) endTimer = setTimeout(call.end, ms);
    },
    noteEndedElsewhere() {
      hasEndedElsewhere = true;
    },
    hasEndedElsewhere: () => hasEndedElsewhere,
    goByTurns(start, refusal) {
      own.talk.stop();
      own.talk = startTurnLoop(call, start, refusal);
    },
    transfer({ transferToken, summary, ...target }) {
      own.talk.stop();
      publishCall({
        botId: target.targetBotId,
        botName: target.targetBotName,
        botColor: target.targetBotColor ?? '',
        botAvatarSet: undefined,
        phase: 'listening',
        onComputer: false,
        heard: '',
        caption: summary,
        exchanges: [],
      });
      const transfer = { token: transferToken, voiceId: target.targetBotVoiceId };
      own.talk = startLiveTalk(call, { callId: newClientId(), transfer });
    },
  };
  const own: CurrentCall = {
    talk: startLiveTalk(call, { callId, greeting }),
    session,
    end: call.end,
    setTranscribe(enabled) {
      mayTranscribe = enabled;
      if (enabled) own.talk.listenAgain?.();
    },
  };
  return own;
}

function endCallOfOldSession() {
  if (current && current.session !== currentSessionGeneration()) current.end();
}

export const endCall = (): void => current?.end();

export function toggleMute(): void {
  const muted = !getSnapshot()?.muted;
  publishCall({ muted, heard: '' });
  current?.talk.setMuted(muted);
}

/** Changes between loudspeaker and earpiece, where there is a choice. */
export function toggleSpeaker(): void {
  const speaker = getSnapshot()?.speaker;
  if (speaker !== undefined) current?.talk.setSpeaker?.(!speaker);
}

export const chooseOutput = (output: CallOutput): void => current?.talk.chooseOutput?.(output);

export const toggleTranscript = (): void =>
  publishCall({ transcriptOpen: !getSnapshot()?.transcriptOpen });

/** Recordings may, or may not, be written down by the server: in any call, or only in that of the given id. */
export function setCallProviderTranscribe(enabled: boolean, callId?: string): void {
  if (callId === undefined || callId === current?.talk.callId) current?.setTranscribe(enabled);
}
