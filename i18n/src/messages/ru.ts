/*
 * Provides the Russian texts by default export, with their plural forms.
 */
import type { PeerMessageForms, UiMessageDictionary } from './dictionary';

const RU_MESSAGES: UiMessageDictionary = {};
export default RU_MESSAGES;

export const PEER_MESSAGE_FORMS: PeerMessageForms = {};
