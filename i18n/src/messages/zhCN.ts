/*
 * Provides the Simplified Chinese texts by default export, with plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const ZH_MESSAGES: UiMessageDictionary = {};
export default ZH_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
