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

/** The microphone runs while the socket still connects: 5 seconds are kept for it, as base64 of 16 bits at 16,000 Hz. */
const KEPT_LENGTH = (5 * 16_000 * 2 * 4) / 3;

export const streamedDictationAvailable = (): boolean => nativeLiveAudio() !== null;

/**
 * Lets the server hear one turn. False when it did not start: then no handler is called, and the
 * caller listens in another way.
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
  let early: string[] = [];
  let earlyLength = 0;

  const query = new URLSearchParams({ language });
  const address = `${socketOrigin(apiBase)}${VOICE_DICTATION_WS_PATH}?${query}`;
  const socket = (given.socket ?? defaultLiveSocket)(address, headers);
  const sendFrame = (data: string) => socket.send(JSON.stringify({ type: 'audio', data }));
  const microphone = audio.addListener('onAudio', ({ data }) => {
    if (socket.isOpen()) return sendFrame(data);
    early.push(data);
    earlyLength += data.length;
    while (earlyLength > KEPT_LENGTH) earlyLength -= early.shift()!.length;
  });

  const end = () => {
    if (hasEnded) return;
    hasEnded = true;
    signal?.removeEventListener('abort', end);
    microphone.remove();
    engine.stop();
    socket.send(JSON.stringify({ type: 'close' }));
    socket.close(1000, 'Turn ended');
  };
  const finish = () => {
    if (hasEnded) return;
    end();
    if (committed) handlers.onFinal(committed);
    else handlers.onGiveUp('failed');
  };
  const withWords = (text: string) => joinWords(committed, text).trim();

  signal?.addEventListener('abort', end);
  socket.onOpen = () => {
    early.forEach(sendFrame);
    early = [];
  };
  socket.onMessage = (frame) => {
    const { type, text } = jsonFields(frame);
    if (hasEnded) return;
    if (type === 'error') finish();
    if (typeof text !== 'string') return;
    if (type === 'partial') handlers.onInterim(withWords(text));
    if (type === 'committed') {
      committed = withWords(text);
      if (committed) finish();
    }
  };
  socket.onClose = finish;

  try {
    await engine.start();
  } catch {
    const hadEnded = hasEnded;
    end();
    return hadEnded;
  }
  if (!engine.isCurrent()) end();
  return true;
}
