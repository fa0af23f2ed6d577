export { type IdentityLabels, identityLabels, peerExchangeLabel, wordFor } from './labels';
export {
  htmlLangForLocale,
  matchAcceptLanguage,
  matchUiLocale,
  normalizeUiLocale,
  reportUiLocale,
  resolveUiLocale,
  textDirectionForLocale,
  UI_LOCALE_LABELS,
  UI_LOCALE_STORAGE_KEY,
  UI_LOCALES,
  type UiLocale,
} from './locales';
export {
  INPUT_EXAMPLES,
  type PeerMessageForms,
  type UiMessageDictionary,
} from './messages/dictionary';
export type { MessageKey } from './messages/keys';
export { type PluralCategory, polishPluralCategory, russianPluralCategory } from './plurals';
export { spanishVocabularyViolations } from './spanishVocabulary';
export {
  activateUiLocale,
  dateLocaleForUi,
  getActiveUiLocale,
  loadUiMessages,
  runtimeText,
  subscribeI18n,
  type Translate,
  type TranslationParams,
  t,
  translate,
} from './translate';
