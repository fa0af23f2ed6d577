/*
 * Provides the Spanish texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const ES_MESSAGES: UiMessageDictionary = {};
export default ES_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
