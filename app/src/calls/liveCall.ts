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

/** If the microphone delivers no audio for this long, the call fails. */
export const MIC_START_TIMEOUT_MS = 8000;

export interface LiveCallError {
  /** A code from the server, or a local one: "AUDIO_…", or "CLOSED_" and the close code of the socket. */
  code: string;
  message: string;
  /** True if the call failed before the server was ready. */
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

/** No handler is called after the call has ended. `onError` ends it. */
export interface LiveCallHandlers {
  onReady(): void;
  onPhase(phase: 'listening' | 'speaking'): void;
  onTranscript(piece: TranscriptPiece): void;
  onTurnComplete(): void;
  /** Reports what the bot is doing. */
  onToolStatus(summary: string): void;
  /** Called when another bot takes over the call. */
  onTransfer(transfer: LiveCallTransfer): void;
  onOutputs(outputs: { computer: boolean }): void;
  onReplyOutput(change: { output: LiveCallOutput; reason?: LiveCallOutputReason }): void;
  onEnded(end: { farewell: string }): void;
  onError(error: LiveCallError): void;
}

export interface LiveCallHandle {
  setMuted(muted: boolean): void;
  /** Requests another output. The server confirms it, which calls `onReplyOutput`. */
  setOutput(output: LiveCallOutput): void;
  /** Switches between loudspeaker and earpiece. Missing if the device has no choice. */
  setSpeaker?(on: boolean): void;
  /** Notifies the server and ends the call. */
  hangUp(): void;
  /** Resolves when the bot has finished speaking, or after the timeout. */
  drained(timeoutMs: number): Promise<void>;
  /** Ends the call without notifying the server. */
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

/** Starts a call over a WebSocket in which both sides can speak at any time. */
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
    return UNAVAILABLE_CALL;
  }

  let disposed = false;
  let ready = false;
  /** True once the call is about to end: a closed connection is no longer an error. */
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
      // Some audio engines have no status events.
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
      // Hanging up during the start also rejects it.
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
    // The bot's last words are still playing. The caller waits for `drained` and then ends the call.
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

/** For devices without live audio. */
const UNAVAILABLE_CALL: LiveCallHandle = {
  setMuted() {},
  setOutput() {},
  hangUp() {},
  drained: async () => {},
  dispose() {},
};
