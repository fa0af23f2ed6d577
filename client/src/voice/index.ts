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
export { spokenDecision } from './spokenDecision';
export { narrateTool } from './toolNarration';
export { toUtterances, type UtteranceLimits } from './utterances';
