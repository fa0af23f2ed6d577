/*
 * Maps each interface language except English to a function that imports its module and pairs
 * texts with plural forms. The order in the pair matters, because translate.ts reads the
 * dictionary at index 0 and the forms at index 1. English needs no entry: its texts are the keys
 * themselves.
 */
import type { UiLocale } from '../locales';
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

/** Texts and plural forms of a language. */
export type Language = readonly [UiMessageDictionary, PeerMessageForms];

/** Each language is loaded when it is selected. */
export const languages: Record<Exclude<UiLocale, 'en'>, () => Promise<Language>> = {
  'zh-CN': () => import('./zhCN').then((zh) => [zh.ZH_MESSAGES, zh.PEER_MESSAGE_FORMS]),
  'zh-TW': () => import('./zhTW').then((zh) => [zh.ZH_TW_MESSAGES, zh.PEER_MESSAGE_FORMS]),
  ru: () => import('./ru').then((ru) => [ru.RU_MESSAGES, ru.PEER_MESSAGE_FORMS]),
  de: () => import('./de').then((de) => [de.DE_MESSAGES, de.PEER_MESSAGE_FORMS]),
  nl: () => import('./nl').then((nl) => [nl.NL_MESSAGES, nl.PEER_MESSAGE_FORMS]),
  ja: () => import('./ja').then((ja) => [ja.JA_MESSAGES, ja.PEER_MESSAGE_FORMS]),
  es: () => import('./es').then((es) => [es.ES_MESSAGES, es.PEER_MESSAGE_FORMS]),
  pl: () => import('./pl').then((pl) => [pl.PL_MESSAGES, pl.PEER_MESSAGE_FORMS]),
};
