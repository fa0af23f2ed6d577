import type { DeviceVoice } from '@wemblix/client/voice';

export interface DeviceSpeech {
  voices(): Promise<DeviceVoice[]>;
  /** Resolves when the text was spoken or stopped. */
  speak(text: string, voice?: string): Promise<void>;
  stop(): Promise<void>;
}

export async function loadDeviceSpeech(): Promise<DeviceSpeech> {
  const speech = await import('expo-speech');
  // Waits for the engine to start: otherwise it would speak a text that was stopped meanwhile.
  await speech.getAvailableVoicesAsync();
  return {
    voices: speech.getAvailableVoicesAsync,
    speak: (text, voice) =>
      new Promise((resolve, reject) => {
        speech.speak(text, { voice, onDone: resolve, onStopped: resolve, onError: reject });
      }),
    stop: speech.stop,
  };
}
