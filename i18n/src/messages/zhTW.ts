/*
 * Provides the Traditional Chinese texts by default export, with plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const ZH_TW_MESSAGES: UiMessageDictionary = {};
export default ZH_TW_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
