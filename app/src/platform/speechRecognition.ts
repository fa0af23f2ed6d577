import { Platform } from 'react-native';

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

export async function loadSpeechRecognition(): Promise<SpeechRecognition> {
  clearLeftAudio();
  const { ExpoSpeechRecognitionModule: native } = await import('expo-speech-recognition');

  /** Returns undefined for the default service, which the user may have chosen for privacy. */
  function servicePackage(): string | undefined {
    const { packageName } = native.getDefaultRecognitionService();
    const installed = native.getSpeechRecognitionServices();
    if (installed.includes(packageName) && !UNUSABLE_SERVICE.test(packageName)) return undefined;
    return googleServices().find((name) => installed.includes(name));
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
