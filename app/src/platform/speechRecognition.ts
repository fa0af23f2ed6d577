import { clearLeftAudio } from './audioFiles';

interface Subscription {
  remove(): void;
}

/** The device's speech recognition. It has one session at a time, and may end it at any time. */
export interface SpeechRecognition {
  isRecognitionAvailable(): boolean;
  requestPermissionsAsync(): Promise<{ granted: boolean }>;
  start(options: { lang: string; interimResults: boolean; continuous: boolean }): void;
  abort(): void;
  addListener(event: 'audiostart' | 'nomatch' | 'end', listener: () => void): Subscription;
  addListener(event: 'error', listener: (event: { error: string }) => void): Subscription;
  addListener(
    event: 'result',
    listener: (event: { isFinal: boolean; results: { transcript: string }[] }) => void,
  ): Subscription;
}

/** Google's services. The first one that is installed is used. */
const GOOGLE_SERVICES = ['com.google.android.tts', 'com.google.android.googlequicksearchbox'];

/**
 * Preinstalled services that don't work here: Android System Intelligence recognizes only downloaded
 * languages, and those of phone makers refuse the library's audio stream.
 */
const UNUSABLE_SERVICE =
  /^com\.(google\.android\.as$|(samsung|sec|huawei|hihonor|xiaomi|miui|oppo|oplus|coloros|heytap|oneplus|vivo|transsion)\.)/;

export async function loadSpeechRecognition(): Promise<SpeechRecognition> {
  clearLeftAudio();
  const { ExpoSpeechRecognitionModule: native } = await import('expo-speech-recognition');

  /** Returns undefined for the default service, which the user may have chosen for privacy. */
  function servicePackage(): string | undefined {
    const { packageName } = native.getDefaultRecognitionService();
    const installed = native.getSpeechRecognitionServices();
    if (installed.includes(packageName) && !UNUSABLE_SERVICE.test(packageName)) return undefined;
    return GOOGLE_SERVICES.find((name) => installed.includes(name));
  }
  return {
    isRecognitionAvailable: () => native.isRecognitionAvailable(),
    requestPermissionsAsync: () => native.requestPermissionsAsync(),
    start: (options) =>
      native.start({ ...options, androidRecognitionServicePackage: servicePackage() }),
    abort: () => native.abort(),
    addListener: native.addListener.bind(native),
  };
}
