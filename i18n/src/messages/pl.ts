/*
 * Provides the Polish texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const PL_MESSAGES: UiMessageDictionary = {};
export default PL_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
