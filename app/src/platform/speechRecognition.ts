import { Platform } from 'react-native';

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

const ANDROID_12 = 31;
const ANDROID_13 = 33;

/** The library recommends Google's speech service since Android 13, and the Google app before. */
const googleServices = () => {
  const services = ['com.google.android.tts', 'com.google.android.googlequicksearchbox'];
  return Number(Platform.Version) >= ANDROID_13 ? services : services.reverse();
};

/**
 * Preinstalled services that don't work here: Android System Intelligence only recognizes languages
 * that were downloaded, and services of phone makers refuse the library's audio stream.
 */
const UNUSABLE_SERVICE =
  /^com\.(google\.android\.as$|(samsung|sec|huawei|hihonor|xiaomi|miui|oppo|oplus|coloros|heytap|oneplus|vivo|transsion)\.)/;

/** Since Android 13, the library passes its own audio stream to continuous sessions. */
const canListenOn = (service: string) =>
  Number(Platform.Version) < ANDROID_13 || service.startsWith('com.google.');

export async function loadSpeechRecognition(): Promise<SpeechRecognition> {
  const { ExpoSpeechRecognitionModule: native } = await import('expo-speech-recognition');

  /**
   * Before Android 12, the default service is that of the user's assistant. Assistants must have one,
   * but other than Google's, it is usually empty.
   */
  const isPlaceholder = (service: string) =>
    Number(Platform.Version) < ANDROID_12 &&
    !service.startsWith('com.google.') &&
    service === native.getAssistantService().packageName;

  /** Returns undefined for the default service, which the user may have chosen for privacy. */
  function replacementOf(service: string): string | undefined {
    const installed = native.getSpeechRecognitionServices();
    const isUsable = !UNUSABLE_SERVICE.test(service) && !isPlaceholder(service);
    if (installed.includes(service) && isUsable) return undefined;
    return googleServices().find((name) => installed.includes(name));
  }
  return {
    isRecognitionAvailable: () => native.isRecognitionAvailable(),
    requestPermissionsAsync: () => native.requestPermissionsAsync(),
    start({ continuous, ...options }) {
      const { packageName } = native.getDefaultRecognitionService();
      const replacement = replacementOf(packageName);
      native.start({
        ...options,
        continuous: continuous && canListenOn(replacement ?? packageName),
        androidRecognitionServicePackage: replacement,
      });
    },
    abort: () => native.abort(),
    addListener: native.addListener.bind(native),
  };
}
