import { clearLeftAudio } from './audioFiles';
import { beginAudioUse } from './audioMode';
import { deleteUri, readUriAsBase64 } from './pickedFile';

export interface RecordedClip {
  base64: string;
  mimeType: string;
}

export interface AudioRecorder {
  /** Current loudness in dBFS; undefined while the device doesn't report it. */
  level(): number | undefined;
  /** Stops and returns the recording, or null if there is none. */
  finish(): Promise<RecordedClip | null>;
  /** Stops and deletes the recording. Never rejects, and does nothing after the end. */
  discard(): Promise<void>;
}

/** Requests the microphone permission if the user hasn't decided yet. */
export async function requestMicrophone(): Promise<boolean> {
  const { requestRecordingPermissionsAsync } = await import('expo-audio');
  return (await requestRecordingPermissionsAsync()).granted;
}

/** Returns the current permission without requesting it. */
export async function isMicrophoneAllowed(): Promise<boolean> {
  const { getRecordingPermissionsAsync } = await import('expo-audio');
  return (await getRecordingPermissionsAsync()).granted;
}

/** Records until `finish` or `discard` is called; the microphone stays on until then. */
export async function startAudioRecorder(): Promise<AudioRecorder> {
  const { AudioModule, RecordingPresets } = await import('expo-audio');
  clearLeftAudio();
  const { android, ios: _ios, web: _web, ...common } = RecordingPresets.HIGH_QUALITY!;
  const options = { ...common, ...android, isMeteringEnabled: true };
  const endUse = await beginAudioUse({ recording: true });
  let recorder: InstanceType<typeof AudioModule.AudioRecorder> | undefined;

  /** Stops recording once, and lets `read` read the file before it is deleted. */
  async function end<Result>(read: (uri: string) => Promise<Result>): Promise<Result | null> {
    const ending = recorder;
    recorder = undefined;
    if (!ending) return null;
    const { uri } = ending;
    try {
      await ending.stop();
      return uri ? await read(uri) : null;
    } finally {
      ending.release();
      await endUse();
      if (uri) deleteFile(uri);
    }
  }
  const discard = async () => {
    await end(async () => {}).catch(() => {});
  };

  try {
    recorder = new AudioModule.AudioRecorder(options);
    await recorder.prepareToRecordAsync();
    recorder.record();
  } catch (failure) {
    if (recorder) await discard();
    else await endUse();
    throw failure;
  }
  return {
    level: () => recorder?.getStatus().metering,
    finish: () =>
      end(async (uri) => {
        const { contentBase64 } = await readUriAsBase64(uri, Number.POSITIVE_INFINITY);
        return contentBase64 ? { base64: contentBase64, mimeType: 'audio/m4a' } : null;
      }),
    discard,
  };
}

function deleteFile(uri: string) {
  try {
    deleteUri(uri);
  } catch {
    // A recording that is stopped at once has no file.
  }
}
