export { type AutoSpeakAction, type AutoSpeakInput, nextAutoSpeakAction } from './autoSpeak';
export { speakable } from './speakableText';
export {
  type DeviceVoice,
  freeVoice,
  pickUnusedVoice,
  usableVoices,
  voiceLabel,
} from './speechChoices';
export { recognitionLocaleTag, speechLocaleTag, supportedSpeechTag } from './speechLocales';
export { speechFromBlocks } from './spokenBlocks';
export { toUtterances, type UtteranceLimits } from './utterances';
