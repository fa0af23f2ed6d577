import { createCallSendTracker } from '@wemblix/client/calls';
import { newClientId } from '@wemblix/client/text';

import type { ApiRequestContext } from '../server/requestContext';
import { currentSessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { selectedSpaceId } from '../session/spaceSelection';
import { holdCallAudio } from '../voice/callAudioHold';
import { stopVoicePlayback } from '../voice/speechEngine';
import { type CallOperations, defaultOperations } from './callOperations';
import { getSnapshot, publishCall, setCallSession } from './callStore';
import { startLiveTalk } from './liveTalk';
import type { MicrophoneRequest } from './microphoneRequest';
import type { CallOutput, OngoingCall, SwitchTarget, Talk } from './ongoingCall';
import { loadPrefersComputer, savePrefersComputer } from './outputPreference';
import { startTurnLoop } from './turnLoop';

// Only one call can be active. It starts as a live call and falls back to turns if that fails. Once a mode
// has stopped, it ignores its pending results.

export interface CallOptions {
  botId: string;
  botName: string;
  botColor?: string;
  botAvatarSet?: string | null;
  /** The bot's space; by default the selected one. */
  spaceId?: string | null;
  /** Allows the server to transcribe recordings if the device has no speech recognition. */
  transcribe?: boolean;
  /** The bot's first words if the call falls back to turns. */
  greeting?: string;
  /** If given, the call starts only in this session. */
  session?: number;
  switchBot?: (heard: string) => SwitchTarget | undefined;
  /** Set if the user has answered a call from the bot. */
  answered?: { callId: string };
  requestContext?: ApiRequestContext;
  /** Set if the user may already have been asked for the microphone. */
  mayListen?: MicrophoneRequest;
}

interface CurrentCall {
  talk: Talk;
  session: number;
  end(): void;
  hangUp(): void;
  setTranscribe(enabled: boolean): void;
}

const sendTracker = createCallSendTracker();
let current: CurrentCall | undefined;
let followsSession = false;

/** Returns the id of the call, or undefined if the session has changed. */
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

interface CallResources {
  operations: CallOperations;
  session: number;
  releaseAudio: () => void;
}

function openCall(
  callId: string,
  { switchBot, greeting, transcribe = true }: CallOptions,
  { operations, session, releaseAudio }: CallResources,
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
    hangUp() {
      own.talk.hangUp?.();
      call.end();
    },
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

/** Called when the user hangs up or starts another call. */
export const endCall = (): void => current?.hangUp();

// The buttons pass the new state: otherwise, a double tap would undo its first tap.

export function toggleMute(muted: boolean): void {
  publishCall({ muted, heard: '' });
  current?.talk.setMuted(muted);
}

/** Switches between loudspeaker and earpiece if the device supports it. */
export const toggleSpeaker = (speaker: boolean): void => current?.talk.setSpeaker?.(speaker);

export const chooseOutput = (output: CallOutput): void => current?.talk.chooseOutput?.(output);

export const toggleTranscript = (transcriptOpen: boolean): void => publishCall({ transcriptOpen });

/** Allows or forbids transcription by the server in the current call, or only if it has the given id. */
export function setCallProviderTranscribe(enabled: boolean, callId?: string): void {
  if (callId === undefined || callId === current?.talk.callId) current?.setTranscribe(enabled);
}
