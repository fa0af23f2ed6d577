/*
 * Provides the Japanese texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const JA_MESSAGES: UiMessageDictionary = {};
export default JA_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
