import type { ProcedureInput, ProcedureName } from '@wemblix/schema/contract';

import { startRetryWindow } from './lostResponse';

/**
 * Procedures that only set values or delete a record, with the field that identifies the record. It is
 * null if there is only one record, or if the input identifies it in several ways.
 */
const IDEMPOTENT: {
  [Name in ProcedureName]?: (string & keyof NonNullable<ProcedureInput<Name>>) | null;
} = {
  'agentSkills/remove': 'skillId',
  'agentSkills/update': 'skillId',
  'aiConsent/allow': null,
  'aiConsent/revoke': null,
  'approvalRules/remove': 'id',
  'approvalRules/set': 'matchValue',
  'artifacts/remove': 'artifactId',
  'autoReview/set': null,
  'availability/set': 'id',
  'bots/remove': 'botId',
  'bots/update': 'botId',
  'botSections/remove': 'sectionId',
  'botSections/update': 'sectionId',
  'capabilities/pluginParts': 'id',
  'capabilities/remove': 'id',
  'connections/rename': 'connectionId',
  'connections/revoke': 'connectionId',
  'externalConversations/updatePolicy': 'externalConversationId',
  'groups/remove': 'groupId',
  'groups/update': 'groupId',
  'mcp/servers/agents': 'id',
  'messaging/channels/leave': 'membershipId',
  'messaging/connections/revoke': 'connectionId',
  'messaging/identities/unlink': 'identityId',
  'messaging/installations/remove': 'id',
  'models/disconnect': 'credentialId',
  'models/setRole': 'role',
  'operator/moveSupport': 'id',
  'organizations/rename': 'organizationId',
  'pages/pin': 'pageId',
  'pages/remove': 'pageId',
  'pages/rename': 'pageId',
  'pages/setVisibility': 'pageId',
  'preferences/update': null,
  'routines/remove': 'routineId',
  'routines/update': 'routineId',
  'safety/acceptTerms': null,
  'safety/unblock': 'targetId',
  'scratchpad/update': 'itemId',
  'threads/markUnread': null,
  // The server ignores a repeated nonce.
  'threads/react': 'clientNonce',
  'tickets/move': 'id',
  'trustedLinkSites/remove': 'site',
  'trustedLinkSites/trust': 'url',
  'vault/remove': 'name',
  'voice/disconnect': 'provider',
  'voice/setSpeechModel': null,
  'voice/setVoice': null,
};

/**
 * Inputs with the expected current state: once the request has succeeded, the server rejects a retry.
 */
const PRECONDITIONS = ['expectedInstructions', 'expectedSettings', 'expectedBotIds'];

/**
 * Procedures that undo each other. Their inputs identify the record in different ways, so each counts as a
 * change of all records that the others have changed, except in other conversations.
 */
const OPPOSITES: readonly (readonly ProcedureName[])[] = [
  ['aiConsent/allow', 'aiConsent/revoke'],
  ['approvalRules/set', 'approvalRules/remove'],
  ['models/connect', 'models/disconnect'],
  ['safety/block', 'safety/unblock'],
  ['threads/markRead', 'threads/markUnread'],
  ['trustedLinkSites/trust', 'trustedLinkSites/remove'],
  ['vault/put', 'vault/remove'],
  ['voice/connect', 'voice/disconnect', 'voice/setVoice'],
];

/** The latest request for each record and set of fields, unless a newer one has undone it. */
const latest = new Map<string, { procedure: ProcedureName; chat: string }>();

/**
 * Call this when sending a request. The returned function returns whether the request can be retried after
 * a lost response: not after this device has sent a newer change of the same fields, since the retry would
 * undo it, and only for a short time, since another device may change them as well.
 */
export function trackIdempotent(procedure: ProcedureName, input: unknown): () => boolean {
  const values: Record<string, unknown> = Object(input);
  const identifier = IDEMPOTENT[procedure];
  const isIdempotent = identifier !== undefined && !PRECONDITIONS.some((field) => field in values);
  const chat = JSON.stringify([values.botId, values.groupId]);
  const group = OPPOSITES.find((procedures) => procedures.includes(procedure));
  const opposites = group?.filter((other) => other !== procedure);
  for (const [key, older] of latest)
    if (older.chat === chat && opposites?.includes(older.procedure)) latest.delete(key);

  if (!isIdempotent) return () => false;
  const record = identifier && values[identifier];
  const key = JSON.stringify([procedure, chat, record, ...Object.keys(values)]);
  const request = { procedure, chat };
  latest.set(key, request);
  const isInTime = startRetryWindow();
  return () => latest.get(key) === request && isInTime();
}
