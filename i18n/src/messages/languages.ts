import type { UiLocale } from '../locales';
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

export interface LanguageModule {
  default: UiMessageDictionary;
  PEER_MESSAGE_FORMS: PeerMessageForms;
}

/** A device reads one language, so each is loaded when it is chosen. */
export const languages: Record<Exclude<UiLocale, 'en'>, () => Promise<LanguageModule>> = {
  'zh-CN': () => import('./zhCN'),
  'zh-TW': () => import('./zhTW'),
  ru: () => import('./ru'),
  de: () => import('./de'),
  nl: () => import('./nl'),
  ja: () => import('./ja'),
  es: () => import('./es'),
  pl: () => import('./pl'),
};
