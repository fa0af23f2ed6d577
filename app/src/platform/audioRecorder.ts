import { clearLeftAudio } from './audioFiles';
import { beginAudioUse } from './audioMode';
import { deleteUri, readUriAsBase64 } from './pickedFile';

export interface RecordedClip {
  base64: string;
  mimeType: string;
}

export interface AudioRecorder {
  /** How loud it is, in dB below the loudest. Nothing while the device does not tell. */
  level(): number | undefined;
  /** Ends the recording and gives it; null where none came about. */
  finish(): Promise<RecordedClip | null>;
  /** Ends it and keeps nothing. It never fails, and does no harm after the end. */
  discard(): Promise<void>;
}

/** Asks for the microphone where the user has not decided yet. */
export async function requestMicrophone(): Promise<boolean> {
  const { requestRecordingPermissionsAsync } = await import('expo-audio');
  return (await requestRecordingPermissionsAsync()).granted;
}

/** The same, without a question. */
export async function isMicrophoneAllowed(): Promise<boolean> {
  const { getRecordingPermissionsAsync } = await import('expo-audio');
  return (await getRecordingPermissionsAsync()).granted;
}

/** Records until it is finished or discarded: the microphone is on for as long. */
export async function startAudioRecorder(): Promise<AudioRecorder> {
  const { AudioModule, RecordingPresets } = await import('expo-audio');
  clearLeftAudio();
  const { android, ios: _ios, web: _web, ...common } = RecordingPresets.HIGH_QUALITY!;
  const options = { ...common, ...android, isMeteringEnabled: true };
  const endUse = await beginAudioUse({ recording: true });
  let recorder: InstanceType<typeof AudioModule.AudioRecorder> | undefined;

  /** Ends all, once, and gives the recording to whoever wants to read it before it is deleted. */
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
    // A recording that ended at once was never written.
  }
}
