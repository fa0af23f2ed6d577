/*
 * Records the microphone in browsers with `MediaRecorder`, while an analyser on the same stream
 * measures the loudness. Finishing and discarding share one shutdown that ends the recorder, the
 * microphone and the audio context.
 */
import type { AudioRecorder } from './audioRecorder';
import { readUriAsBase64 } from './pickedFile';

export type { AudioRecorder, RecordedClip } from './audioRecorder';

export async function requestMicrophone(): Promise<boolean> {
  try {
    // Opening the microphone is what makes the browser ask, so the stream is stopped again at
    // once.
    stopAll(await navigator.mediaDevices.getUserMedia({ audio: true }));
    return true;
  } catch {
    return false;
  }
}

export async function isMicrophoneAllowed(): Promise<boolean> {
  const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName });
  return state === 'granted';
}

export async function startAudioRecorder(): Promise<AudioRecorder> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const context = new AudioContext();
  const meter = context.createAnalyser();
  // The analyser isn't connected to an output, so the speaker's own voice isn't played back.
  context.createMediaStreamSource(microphone).connect(meter);
  const samples = new Float32Array(meter.fftSize);

  const recorder = new MediaRecorder(microphone);
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => void parts.push(data);
  // The recorder delivers its last data before `onstop`, so `parts` is complete once this
  // resolves.
  const stopped = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  recorder.start();

  // Can be called again: each step is skipped or harmless once done.
  async function end() {
    if (recorder.state !== 'inactive') recorder.stop();
    await stopped;
    stopAll(microphone);
    if (context.state !== 'closed') await context.close();
  }
  return {
    level() {
      meter.getFloatTimeDomainData(samples);
      // Peak level: 0.5 gives about -6 dBFS. The minimum of 1e-8 turns silence into -160 instead
      // of minus infinity.
      return 20 * Math.log10(Math.max(...samples.map(Math.abs), 1e-8));
    },
    async finish() {
      await end();
      const address = URL.createObjectURL(new Blob(parts));
      const { contentBase64 } = await readUriAsBase64(address, Number.POSITIVE_INFINITY);
      URL.revokeObjectURL(address);
      return contentBase64 ? { base64: contentBase64, mimeType: recorder.mimeType } : null;
    },
    discard: end,
  };
}

function stopAll(microphone: MediaStream) {
  for (const track of microphone.getTracks()) track.stop();
}
