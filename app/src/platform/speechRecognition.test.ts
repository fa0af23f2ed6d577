import { Platform } from 'react-native';

import { loadSpeechRecognition } from './speechRecognition';

const mockServices = { preferred: '', installed: [] as string[], started: '' };
jest.mock('expo-speech-recognition', () => ({
  ExpoSpeechRecognitionModule: {
    getDefaultRecognitionService: () => ({ packageName: mockServices.preferred }),
    getSpeechRecognitionServices: () => mockServices.installed,
    start({ androidRecognitionServicePackage = 'default' }) {
      mockServices.started = androidRecognitionServicePackage;
    },
    addListener() {},
  },
}));

const [TTS, SEARCH] = ['com.google.android.tts', 'com.google.android.googlequicksearchbox'];
const [SYSTEM, BIXBY] = ['com.google.android.as', 'com.samsung.android.bixby.agent'];
const CHOSEN = 'org.example.speech';

test.each<[preferred: string, installed: string[], started: string, version?: number]>([
  [SEARCH, [TTS, SEARCH], 'default'],
  [CHOSEN, [CHOSEN, TTS], 'default'],
  ['', [SEARCH, TTS], TTS],
  [SYSTEM, [SYSTEM, TTS], TTS],
  [BIXBY, [BIXBY, SEARCH], SEARCH],
  [BIXBY, [BIXBY, TTS, SEARCH], TTS],
  [BIXBY, [BIXBY, TTS, SEARCH], SEARCH, 32],
  [BIXBY, [BIXBY], 'default'],
])(
  'with the default service "%s" and %j, "%s" listens',
  async (preferred, installed, started, version = 33) => {
    jest.spyOn(Platform, 'Version', 'get').mockReturnValue(version);
    Object.assign(mockServices, { preferred, installed });
    const recognition = await loadSpeechRecognition();
    recognition.start({ lang: 'en-US', interimResults: true, continuous: true });
    expect(mockServices.started).toBe(started);
  },
);
