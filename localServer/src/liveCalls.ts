/*
 * Plays the server side of a live voice call over a WebSocket and gives tests a handle on the
 * running calls. Incoming audio goes to the recognizer, whose sentences are posted to the bot's
 * thread and answered with a transcript, hummed audio and a second post. The set of open sockets
 * links both halves: a call joins it once accepted and leaves it on close, while send and cut act
 * on whatever is in it.
 */
import { randomUUID } from 'node:crypto';
import type { MessageBlock } from '@wemblix/schema/thread';
import type { WebSocket } from 'ws';
import { closeCall } from './botCalls';
import { HUM_RATE, hum } from './hum';
import type { SpeechRecognizer } from './speechRecognizer';
import type { World } from './world';

/** WebSocket close code if no live voice is available. */
const UNAVAILABLE = 4503;
/**
 * A tenth of a second: 2400 samples, or 4800 bytes before base64.
 */
const CHUNK_SAMPLES = HUM_RATE / 10;

/** Lets tests control live calls. */
export function createLiveCalls() {
  const open = new Set<WebSocket>();
  let isRefused = false;
  return {
    open,
    // A function rather than a plain value, so that callers see later changes made by refuse.
    isRefused: () => isRefused,
    /** While refused, calls fall back to turn-based mode. */
    refuse(refused = true) {
      isRefused = refused;
    },
    /** Sends a message, such as "transfer", "outputs", "ended" or "error", to all running calls. */
    send(message: { type: string } & Record<string, unknown>) {
      for (const socket of open) socket.send(JSON.stringify(message));
    },
    /** Closes the connections of all running calls. */
    cut(code?: number) {
      // Without a code the socket is destroyed with no closing handshake, like a lost connection.
      for (const socket of open) {
        if (code) socket.close(code);
        else socket.terminate();
      }
    },
  };
}
export type LiveCalls = ReturnType<typeof createLiveCalls>;

interface Room {
  recognizer: SpeechRecognizer;
  calls: LiveCalls;
  world: World;
}

/** Simulates a live call: greets, then replies to every sentence. */
export function takeLiveCall(
  socket: WebSocket,
  target: URLSearchParams,
  { recognizer, calls, world }: Room,
) {
  const bot = world.bots.get(target.get('botId') ?? '');
  const callId = target.get('callId') ?? '';
  if (calls.isRefused() || !bot) return socket.close(UNAVAILABLE, 'Live voice is not available');
  const thread = world.threads.get(bot.id)!;
  const send = (message: object) => socket.send(JSON.stringify(message));
  const blocks = (text: string): MessageBlock[] => [{ kind: 'text', text }];
  let speaksUntil = 0;

  function speak(text: string) {
    const samples = hum(text, target.get('voiceId') ?? bot!.id);
    // Audio is sent faster than it plays, so this estimates when playback ends. A text of 40
    // letters lasts 2 seconds; a second one sent at once is queued behind it and ends after 4.
    speaksUntil = Math.max(speaksUntil, Date.now()) + (samples.length / HUM_RATE) * 1000;
    send({ type: 'transcript', role: 'bot', text, final: true });
    for (let from = 0; from < samples.length; from += CHUNK_SAMPLES) {
      // The slice copies its samples, so its buffer holds just this chunk; a subarray would expose
      // the buffer of the whole hum.
      const chunk = Buffer.from(samples.slice(from, from + CHUNK_SAMPLES).buffer);
      send({ type: 'audio', data: chunk.toString('base64') });
    }
    send({ type: 'turn_complete' });
    thread.post({ role: 'bot', runId: randomUUID(), callId, blocks: blocks(text) });
  }

  const listen = recognizer.listen({
    begin() {
      // Speech that starts during playback interrupts the bot. The reset lets the next reply count
      // from now.
      if (Date.now() < speaksUntil) send({ type: 'interrupted' });
      speaksUntil = 0;
    },
    words(sentence) {
      send({ type: 'transcript', role: 'user', text: sentence, final: true });
      thread.post({ role: 'user', callId, blocks: blocks(sentence) });
      // The farewell replaces the spoken reply. The word boundaries keep "bye" from matching
      // inside other words, so "goodbye" is listed separately.
      if (/\b(bye|goodbye)\b/i.test(sentence)) return send({ type: 'ended', farewell: 'Goodbye!' });
      speak(`I heard “${sentence}”. I will see to it.`);
    },
  });
  socket.on('message', (frame) => {
    const message = JSON.parse(String(frame));
    if (message.type === 'audio') listen(Buffer.from(message.data, 'base64'));
    if (message.type === 'reply_output') send(message);
  });
  socket.on('close', () => {
    calls.open.delete(socket);
    closeCall(thread, callId);
  });
  calls.open.add(socket);
  send({ type: 'ready' });
  speak(`${bot.name} here. What can I do for you?`);
}
