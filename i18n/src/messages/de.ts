/*
 * Provides the German texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const DE_MESSAGES: UiMessageDictionary = {};
export default DE_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
