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

export async function loadSpeechRecognition(): Promise<SpeechRecognition> {
  clearLeftAudio();
  const { ExpoSpeechRecognitionModule } = await import('expo-speech-recognition');
  return ExpoSpeechRecognitionModule;
}
