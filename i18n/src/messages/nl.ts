/*
 * Provides the Dutch texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const NL_MESSAGES: UiMessageDictionary = {};
export default NL_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
