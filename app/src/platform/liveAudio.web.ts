/*
 * Implements live audio with Web Audio: one context captures the microphone through a worklet,
 * another plays the received chunks. `start` opens both and `stop` closes them, while `running`
 * holds the current pair. Chunks that arrive during a start wait in `queued`; later ones are
 * scheduled back to back, with `playedUntil` marking where the next one begins. Stopping or
 * clearing playback empties the queue too, so a start still in progress doesn't play old speech.
 */
import { base64OfBytes, bytesOfBase64 } from '@wemblix/client/text';

import type { LiveAudio, LiveAudioStatus } from './liveAudio';

export type { LiveAudio, LiveAudioStatus } from './liveAudio';

const INPUT_RATE = 16_000;
const OUTPUT_RATE = 24_000;

/** Audio worklet that collects the microphone's samples into chunks of 40 ms. */
const CAPTURE = `
registerProcessor('capture', class extends AudioWorkletProcessor {
  samples = new Int16Array(640);
  count = 0;
  process([[channel]]) {
    for (const sample of channel ?? []) {
      this.samples[this.count++] = Math.max(-1, Math.min(1, sample)) * 32767;
      if (this.count < this.samples.length) continue;
      this.port.postMessage(this.samples.slice());
      this.count = 0;
    }
    return true;
  }
});`;

/**
 * Undefined until the first call, null if unavailable. Callers share one object, and so its
 * listeners and streams.
 */
let liveAudio: LiveAudio | null | undefined;

export function loadLiveAudio(): LiveAudio | null {
  // Undefined in insecure contexts, which are pages without TLS except those of localhost.
  if (liveAudio === undefined) liveAudio = navigator.mediaDevices ? createLiveAudio() : null;
  return liveAudio;
}

interface Running {
  microphone: MediaStream;
  input: AudioContext;
  output: AudioContext;
}

function createLiveAudio(): LiveAudio {
  const listeners = {
    onAudio: new Set<(frame: { data: string }) => void>(),
    onStatus: new Set<(status: LiveAudioStatus) => void>(),
  };
  // Pieces that are scheduled or sounding, kept so that `clearPlayback` can stop them.
  const playing = new Set<AudioBufferSourceNode>();
  let running: Running | undefined;
  // Time on the clock of the output context, in seconds, at which the last scheduled piece ends.
  let playedUntil = 0;
  /** During a start: chunks to play once the microphone is on. The bot may already be speaking. */
  let queued: string[] | undefined;

  async function listen(microphone: MediaStream, input: AudioContext) {
    const script = URL.createObjectURL(new Blob([CAPTURE], { type: 'text/javascript' }));
    // The processor must be registered before a node can be created by its name. The URL isn't
    // needed after that.
    await input.audioWorklet.addModule(script);
    URL.revokeObjectURL(script);
    // Without outputs, nothing from the microphone reaches the loudspeaker.
    const capture = new AudioWorkletNode(input, 'capture', { numberOfOutputs: 0 });
    capture.port.onmessage = ({ data }: MessageEvent<Int16Array>) => {
      const frame = { data: base64OfBytes(new Uint8Array(data.buffer)) };
      for (const listener of listeners.onAudio) listener(frame);
    };
    input.createMediaStreamSource(microphone).connect(capture);
  }
  async function end({ microphone, input, output }: Running) {
    // Closing the contexts alone would leave the microphone in use.
    for (const track of microphone.getTracks()) track.stop();
    await Promise.all([input.close(), output.close()]);
  }

  /** Turns on the microphone and the loudspeaker. */
  async function open(): Promise<MediaStream> {
    const microphone = await navigator.mediaDevices.getUserMedia({
      audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
    });
    const started = {
      microphone,
      input: new AudioContext({ sampleRate: INPUT_RATE }),
      output: new AudioContext({ sampleRate: OUTPUT_RATE }),
    };
    // Replaced only once the new microphone is granted, so a refusal leaves an earlier session
    // running. The old one is then closed, and the clock restarts with the new context.
    const before = running;
    running = started;
    playedUntil = 0;
    if (before) await end(before);
    try {
      await listen(microphone, started.input);
    } catch (failure) {
      running = undefined;
      await end(started);
      throw failure;
    }
    return microphone;
  }
  function play(chunk: string) {
    if (queued) return void queued.push(chunk);
    if (!running) return;
    const { output } = running;
    // Needs an even number of bytes: two for each sample.
    const samples = new Int16Array(bytesOfBase64(chunk).buffer);
    if (samples.length === 0) return;
    const buffer = output.createBuffer(1, samples.length, OUTPUT_RATE);
    // Scales to the range of Web Audio: -32768 becomes -1, and 16384 becomes 0.5.
    buffer.getChannelData(0).set(Float32Array.from(samples, (sample) => sample / 32768));
    const piece = output.createBufferSource();
    piece.buffer = buffer;
    piece.connect(output.destination);
    piece.onended = () => void playing.delete(piece);
    // Never schedules in the past. If the last piece ended at 2.5 s and it is now 3 s, a piece of
    // 4800 samples starts at 3 s and lasts 0.2 s, so one that arrives at 3.1 s waits until 3.2 s.
    playedUntil = Math.max(playedUntil, output.currentTime);
    piece.start(playedUntil);
    playedUntil += buffer.duration;
    playing.add(piece);
  }

  return {
    addListener(event, listener) {
      const all = listeners[event] as Set<typeof listener>;
      all.add(listener);
      return { remove: () => void all.delete(listener) };
    },
    async start() {
      const early: string[] = [];
      queued = early;
      let microphone: MediaStream;
      try {
        microphone = await open();
      } finally {
        // A newer start may have set a queue of its own, which must stay.
        if (queued === early) queued = undefined;
      }
      // Comes after the queue is unset, or `play` would only queue these chunks again.
      early.forEach(play);
      const voiceProcessing = microphone.getAudioTracks()[0]?.getSettings().echoCancellation;
      for (const listener of listeners.onStatus)
        listener({ state: 'started', voiceProcessing: Boolean(voiceProcessing) });
    },
    async stop() {
      const ending = running;
      // Cleared before the contexts close, so that chunks arriving meanwhile are dropped.
      running = undefined;
      // Emptied in place, because `start` holds the same array and plays what is left in it.
      queued?.splice(0);
      playing.clear();
      if (ending) await end(ending);
    },
    play,
    clearPlayback() {
      queued?.splice(0);
      for (const piece of playing) piece.stop();
      playing.clear();
      // The next chunk then starts at once, not where the dropped speech would have ended.
      playedUntil = 0;
    },
  };
}
