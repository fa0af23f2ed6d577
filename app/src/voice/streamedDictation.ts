/*
 * Sends microphone audio to the server over a socket and turns its replies into calls of the
 * turn's handlers. Frames are held back until the socket opens, then sent directly. An error, a
 * closed socket or the first committed words lead to `finish`, which reports the outcome; an abort
 * leads to `end`, which reports nothing. Both pass through `hasEnded`, so the turn is cleaned up
 * once and reports at most one outcome.
 */
import { socketOrigin } from '@wemblix/client/server';
import { jsonFields } from '@wemblix/client/state';
import { joinWords } from '@wemblix/client/text';
import { VOICE_DICTATION_WS_PATH } from '@wemblix/schema/voice';

import type { LiveAudio } from '../platform/liveAudio';
import type { RequestHeaders } from '../server/requestContext';
import { defaultLiveSocket, type SocketFactory } from '../server/socket';
import { nativeLiveAudio, takeLiveAudio } from './liveAudioUse';
import type { TurnHandlers } from './speechRecognizer';

interface StreamedTurn {
  apiBase: string;
  headers: RequestHeaders;
  /** A language tag. */
  language: string;
  handlers: TurnHandlers;
  signal?: AbortSignal;
}

/** 5 seconds of audio while the socket is connecting: base64 of 16-bit samples at 16,000 Hz. */
const MAX_BUFFER_LENGTH = (5 * 16_000 * 2 * 4) / 3;

export const streamedDictationAvailable = (): boolean => nativeLiveAudio() !== null;

/**
 * Streams one turn to the server, which recognizes it. Resolves to false if the turn could not start: no
 * handler is called then.
 */
export async function dictateStreamedTurn(
  { apiBase, headers, language, handlers, signal }: StreamedTurn,
  given: { audio?: LiveAudio | null; socket?: SocketFactory } = {},
): Promise<boolean> {
  const audio = given.audio ?? nativeLiveAudio();
  if (!audio || signal?.aborted) return false;
  const engine = takeLiveAudio(audio);
  let committed = '';
  let hasEnded = false;
  let buffer: string[] = [];
  let bufferLength = 0;

  const query = new URLSearchParams({ language });
  const address = `${socketOrigin(apiBase)}${VOICE_DICTATION_WS_PATH}?${query}`;
  const socket = (given.socket ?? defaultLiveSocket)(address, headers);
  const sendFrame = (data: string) => socket.send(JSON.stringify({ type: 'audio', data }));
  const microphone = audio.addListener('onAudio', ({ data }) => {
    if (socket.isOpen()) return sendFrame(data);
    buffer.push(data);
    bufferLength += data.length;
    // Drops the oldest chunks, so a slow connection loses the start of the speech and not its
    // latest words. The limit is about 213,333 characters: with chunks of 100,000, the third makes
    // 300,000, and dropping the first leaves 200,000.
    while (bufferLength > MAX_BUFFER_LENGTH) bufferLength -= buffer.shift()!.length;
  });

  const end = () => {
    if (hasEnded) return;
    // Set before the cleanup, so that a close event caused by it finds the turn ended and reports
    // nothing.
    hasEnded = true;
    signal?.removeEventListener('abort', end);
    microphone.remove();
    engine.stop();
    socket.send(JSON.stringify({ type: 'close' }));
    socket.close(1000, 'Turn ended');
  };
  const finish = () => {
    if (hasEnded) return;
    // Releases the microphone and the socket before a handler runs.
    end();
    if (committed) handlers.onFinal(committed);
    else handlers.onGiveUp('failed');
  };
  const withWords = (text: string) => joinWords(committed, text).trim();

  signal?.addEventListener('abort', end);
  socket.onOpen = () => {
    buffer.forEach(sendFrame);
    buffer = [];
  };
  socket.onMessage = (frame) => {
    const { type, text } = jsonFields(frame);
    if (hasEnded) return;
    if (type === 'error') finish();
    if (typeof text !== 'string') return;
    if (type === 'partial') handlers.onInterim(withWords(text));
    if (type === 'committed') {
      committed = withWords(text);
      // Blank text leaves `committed` empty, and the turn continues.
      if (committed) finish();
    }
  };
  socket.onClose = finish;

  try {
    await engine.start();
  } catch {
    // Read before `end` sets it. If the turn had already ended while the microphone was starting,
    // a handler may have been called, so the result can't be false.
    const hadEnded = hasEnded;
    end();
    return hadEnded;
  }
  // Something else may have taken over the audio during the wait. The turn then ends without a
  // handler call, but counts as started.
  if (!engine.isCurrent()) end();
  return true;
}
