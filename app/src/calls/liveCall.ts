import type { TranscriptPiece } from '@wemblix/client/calls';
import { LIVE_CALL_INPUT_MIME, type LiveCallTarget, liveCallUrl } from '@wemblix/client/calls';
import { jsonFields } from '@wemblix/client/state';
import {
  type LiveCallDeviceAudioState,
  LiveCallDeviceAudioStateSchema,
  type LiveCallOutput,
  type LiveCallOutputReason,
  LiveCallOutputReasonSchema,
  LiveCallOutputSchema,
} from '@wemblix/schema/voice';

import type { LiveAudio, LiveAudioStatus } from '../platform/liveAudio';
import type { RequestHeaders } from '../server/requestContext';
import { defaultLiveSocket, type SocketFactory } from '../server/socket';
import { giveUpLiveAudio, nativeLiveAudio, takeLiveAudio } from '../voice/liveAudioUse';
import { createDeviceReports } from './deviceReports';
import { createLivePlayback } from './livePlayback';
import { createMicrophoneGate } from './microphoneGate';

/** A microphone that gives no sound for so long is taken for dead. */
export const MIC_START_TIMEOUT_MS = 8000;

export interface LiveCallError {
  /** Of the server, or one of our own: "AUDIO_…", or "CLOSED_" and the code of the socket. */
  code: string;
  message: string;
  /** Nothing had been said yet. */
  beforeReady: boolean;
}
export interface LiveCallTransfer {
  transferToken: string;
  targetBotId: string;
  targetBotName: string;
  targetBotColor?: string;
  targetBotVoiceId?: string;
  summary: string;
}

/** None of them is called once the call has ended; `onError` is what ends it. */
export interface LiveCallHandlers {
  onReady(): void;
  onPhase(phase: 'listening' | 'speaking'): void;
  onTranscript(piece: TranscriptPiece): void;
  onTurnComplete(): void;
  /** What the bot is doing. */
  onToolStatus(summary: string): void;
  /** Another bot takes over. */
  onTransfer(transfer: LiveCallTransfer): void;
  onOutputs(outputs: { computer: boolean }): void;
  onReplyOutput(change: { output: LiveCallOutput; reason?: LiveCallOutputReason }): void;
  onEnded(end: { farewell: string }): void;
  onError(error: LiveCallError): void;
}

export interface LiveCallHandle {
  setMuted(muted: boolean): void;
  /** Asks for it: the server answers with `onReplyOutput`. */
  setOutput(output: LiveCallOutput): void;
  /** Only there where the device can choose: the loudspeaker, or the earpiece. */
  setSpeaker?(on: boolean): void;
  /** Tells the server, and ends. */
  hangUp(): void;
  /** Resolves when the bot has finished, at the latest after the given time. */
  drained(timeoutMs: number): Promise<void>;
  /** Ends without a word. */
  dispose(): void;
}

interface LiveCallOptions {
  apiBase: string;
  headers: RequestHeaders;
  target: LiveCallTarget;
  handlers: LiveCallHandlers;
}
interface Injected {
  audio?: LiveAudio | null;
  socket?: SocketFactory;
  now?: () => number;
}

const text = (value: unknown): string => (typeof value === 'string' ? value : '');
const oneOf = <Option extends string>(
  { options }: { options: readonly Option[] },
  value: unknown,
): Option | undefined => options.find((option) => option === value);

/** A call over a socket: both sides talk when they like. What it means for the app is its owner's business. */
export function startLiveCall(
  { apiBase, headers, target, handlers }: LiveCallOptions,
  injected: Injected = {},
): LiveCallHandle {
  const { socket: openSocket = defaultLiveSocket, now = Date.now } = injected;
  const audio = injected.audio === undefined ? nativeLiveAudio() : injected.audio;
  if (!audio) {
    setTimeout(() =>
      handlers.onError({ code: 'AUDIO_UNAVAILABLE', message: '', beforeReady: true }),
    );
    return SILENT_CALL;
  }

  let disposed = false;
  let ready = false;
  /** It is on its way out: nothing that happens to the connection is a failure any more. */
  let ending = false;
  let muted = false;
  let speaker = true;
  let hasStarted = false;
  let microphoneTimer: ReturnType<typeof setTimeout> | undefined;
  let subscriptions: { remove(): void }[] = [];

  const engine = takeLiveAudio(audio);
  const socket = openSocket(liveCallUrl(apiBase, target), headers);
  const send = (message: object) => {
    if (!socket.isOpen()) return false;
    socket.send(JSON.stringify(message));
    return true;
  };
  const report = createDeviceReports(send);
  const playback = createLivePlayback(audio, now, handlers.onPhase);
  const gate = createMicrophoneGate(playback);

  function dispose() {
    if (disposed) return;
    disposed = true;
    playback.end();
    clearTimeout(microphoneTimer);
    for (const subscription of subscriptions) subscription.remove();
    if (hasStarted) engine.stop();
    socket.close(1000, 'Call ended');
  }
  function fail(code: string, message = '') {
    if (disposed) return;
    dispose();
    handlers.onError({ code, message, beforeReady: !ready });
  }

  function takeFrame({ data }: { data: string }) {
    clearTimeout(microphoneTimer);
    if (muted || !socket.isOpen()) return;
    send({ type: 'audio', mimeType: LIVE_CALL_INPUT_MIME, data: gate.pass(data) });
  }
  function takeStatus(status: LiveAudioStatus) {
    const { voiceProcessing } = status;
    if (typeof voiceProcessing === 'boolean') gate.noteVoiceProcessing(voiceProcessing);
    const state = oneOf<LiveCallDeviceAudioState>(LiveCallDeviceAudioStateSchema, status.state);
    if (!state) return;
    if (state === 'started') playback.resumed();
    else if (['restarting', 'failed', 'interrupted'].includes(state)) playback.halted();
    report({ ...status, state });
  }
  function subscribeStatus(live: LiveAudio) {
    try {
      return [live.addListener('onStatus', takeStatus)];
    } catch {
      // An engine that tells nothing of itself works all the same.
      return [];
    }
  }

  async function startMicrophone(live: LiveAudio) {
    if (hasStarted) return;
    hasStarted = true;
    subscriptions = [live.addListener('onAudio', takeFrame), ...subscribeStatus(live)];
    microphoneTimer = setTimeout(() => {
      giveUpLiveAudio();
      report({ state: 'silent' });
      fail('AUDIO_SILENT');
    }, MIC_START_TIMEOUT_MS);
    live.setSpeaker?.(speaker);
    playback.halted();
    try {
      await engine.start();
    } catch {
      // Hanging up can be what made it fail.
      if (disposed) return;
      giveUpLiveAudio();
      fail('AUDIO_INIT_FAILED');
    }
  }

  function takeMessage(frame: string) {
    if (disposed) return;
    const message = jsonFields(frame);
    switch (message.type) {
      case 'ready':
        ready = true;
        handlers.onReady();
        handlers.onPhase('listening');
        void startMicrophone(audio!);
        break;
      case 'audio':
        if (typeof message.data === 'string') playback.play(message.data);
        break;
      case 'interrupted':
        playback.cut();
        break;
      case 'outputs':
        if (typeof message.computer === 'boolean')
          handlers.onOutputs({ computer: message.computer });
        break;
      case 'reply_output': {
        const output = oneOf<LiveCallOutput>(LiveCallOutputSchema, message.output);
        if (!output) break;
        playback.moveTo(output);
        const reason = oneOf<LiveCallOutputReason>(LiveCallOutputReasonSchema, message.reason);
        handlers.onReplyOutput({ output, ...(reason && { reason }) });
        break;
      }
      case 'turn_complete':
        handlers.onTurnComplete();
        break;
      case 'transcript': {
        if (typeof message.text !== 'string') break;
        const role = message.role === 'user' ? 'user' : 'bot';
        handlers.onTranscript({ role, text: message.text, final: message.final === true });
        break;
      }
      case 'tool_status':
        if (typeof message.summary === 'string') handlers.onToolStatus(message.summary);
        break;
      case 'transfer':
        takeTransfer(message);
        break;
      case 'ended':
        if (ending) break;
        ending = true;
        handlers.onEnded({ farewell: text(message.farewell) });
        break;
      case 'error':
        if (!ending) fail(String(message.code ?? 'LIVE_ERROR'), text(message.message));
        break;
    }
  }
  function takeTransfer(message: Record<string, unknown>) {
    const { transferToken, targetBotId, targetBotName } = message;
    if (
      typeof transferToken !== 'string' ||
      typeof targetBotId !== 'string' ||
      typeof targetBotName !== 'string'
    )
      return;
    ending = true;
    handlers.onTransfer({
      transferToken,
      targetBotId,
      targetBotName,
      targetBotColor: text(message.targetBotColor) || undefined,
      targetBotVoiceId: text(message.targetBotVoiceId) || undefined,
      summary: text(message.summary),
    });
  }

  socket.onMessage = takeMessage;
  socket.onClose = ({ code, reason }) => {
    if (!ending) fail(`CLOSED_${code}`, reason);
    // The last words are still heard; who waits for them ends the call.
    else if (!playback.isActive()) dispose();
  };

  return {
    setMuted(next) {
      muted = next;
      if (muted) send({ type: 'audio_end' });
    },
    setOutput: (output) => void send({ type: 'reply_output', output }),
    ...(audio.setSpeaker && {
      setSpeaker(on: boolean) {
        speaker = on;
        if (hasStarted && !disposed) audio.setSpeaker?.(on);
      },
    }),
    hangUp() {
      if (disposed) return;
      ending = true;
      send({ type: 'end', reason: 'user_hangup' });
      dispose();
    },
    drained: (timeoutMs) => (disposed ? Promise.resolve() : playback.drained(timeoutMs)),
    dispose,
  };
}

/** On a device without live audio. */
const SILENT_CALL: LiveCallHandle = {
  setMuted() {},
  setOutput() {},
  hangUp() {},
  drained: async () => {},
  dispose() {},
};
