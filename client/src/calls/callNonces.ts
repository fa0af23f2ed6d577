import { newClientId } from '../text/clientId';

// The nonce of a message contains the id of the call to which it belongs.

export const CALL_CLIENT_NONCE_PREFIX = 'call:';

function checkedCallId(callId: string): string {
  if (callId.includes(':')) throw new Error(`callId must not contain ":": ${callId}`);
  return callId;
}

export const callClientNonce = (callId: string): string =>
  `${CALL_CLIENT_NONCE_PREFIX}${checkedCallId(callId)}:${newClientId()}`;

/** The nonce of the message with which a bot requests a call. */
export const callRequestClientNonce = (callId: string): string =>
  `${CALL_CLIENT_NONCE_PREFIX}${checkedCallId(callId)}:request`;

export const isCallClientNonce = (nonce: string | null | undefined): boolean =>
  nonce?.startsWith(CALL_CLIENT_NONCE_PREFIX) ?? false;

export function callIdFromClientNonce(nonce: string | null | undefined): string | undefined {
  if (!nonce || !isCallClientNonce(nonce)) return undefined;
  const rest = nonce.slice(CALL_CLIENT_NONCE_PREFIX.length).replace(/:turn:\d+$/, ':turn');
  return rest.slice(0, Math.max(0, rest.lastIndexOf(':'))) || undefined;
}
