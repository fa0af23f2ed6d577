/*
 * Checks which recognition service gets started, and whether continuously, for combinations of
 * default service, installed services and Android version. Each case fills `mockServices`, loads
 * the module's wrapper and compares the text that the mocked `start` records.
 */
import { Platform } from 'react-native';

import { loadSpeechRecognition } from './speechRecognition';

/**
 * Jest moves the mock above the imports and only lets its factory use outer variables whose names
 * start with "mock".
 */
const mockServices = { preferred: '', installed: [] as string[], assistant: '', started: '' };
jest.mock('expo-speech-recognition', () => ({
  ExpoSpeechRecognitionModule: {
    getDefaultRecognitionService: () => ({ packageName: mockServices.preferred }),
    getAssistantService: () => ({ packageName: mockServices.assistant }),
    getSpeechRecognitionServices: () => mockServices.installed,
    start({ androidRecognitionServicePackage = 'default', continuous = false }) {
      mockServices.started = `${androidRecognitionServicePackage}${continuous ? '' : ', in parts'}`;
    },
    addListener() {},
  },
}));

const [TTS, SEARCH] = ['com.google.android.tts', 'com.google.android.googlequicksearchbox'];
const [SYSTEM, BIXBY] = ['com.google.android.as', 'com.samsung.android.bixby.agent'];
const [CHOSEN, ASSISTANT] = ['org.example.speech', 'org.example.assistant'];

// With Bixby as the default and both Google services installed, version 33 starts TTS, but 32
// starts SEARCH, as the preference is reversed below 33. CHOSEN stays the default on both, but 33
// turns off continuous mode for it.
test.each<[preferred: string, installed: string[], started: string, version?: number]>([
  [SEARCH, [TTS, SEARCH], 'default'],
  [CHOSEN, [CHOSEN, TTS], 'default, in parts'],
  [CHOSEN, [CHOSEN, TTS], 'default', 32],
  ['', [SEARCH, TTS], TTS],
  [SYSTEM, [SYSTEM, TTS], TTS],
  [BIXBY, [BIXBY, SEARCH], SEARCH],
  [BIXBY, [BIXBY, TTS, SEARCH], TTS],
  [BIXBY, [BIXBY, TTS, SEARCH], SEARCH, 32],
  [BIXBY, [BIXBY], 'default, in parts'],
  [ASSISTANT, [ASSISTANT, SEARCH], SEARCH, 30],
  [ASSISTANT, [ASSISTANT, SEARCH], 'default', 31],
])(
  'with the default service "%s" and %j, "%s" listens',
  async (preferred, installed, started, version = 33) => {
    jest.spyOn(Platform, 'Version', 'get').mockReturnValue(version);
    Object.assign(mockServices, { preferred, installed, assistant: ASSISTANT });
    const recognition = await loadSpeechRecognition();
    recognition.start({ lang: 'en-US', interimResults: true, continuous: true });
    expect(mockServices.started).toBe(started);
  },
);
