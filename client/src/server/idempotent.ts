import type { ProcedureInput, ProcedureName } from '@wemblix/schema/contract';

/**
 * Procedures that only set values, with the field that identifies the record. It is null if there is only
 * one record, or if the input identifies it in several ways.
 */
const IDEMPOTENT: {
  [Name in ProcedureName]?: (string & keyof NonNullable<ProcedureInput<Name>>) | null;
} = {
  'agentSkills/update': 'skillId',
  'aiConsent/allow': null,
  'aiConsent/revoke': null,
  'approvalRules/set': 'matchValue',
  'autoReview/set': null,
  'availability/set': 'id',
  'bots/update': 'botId',
  'botSections/update': 'sectionId',
  'capabilities/pluginParts': 'id',
  'connections/rename': 'connectionId',
  'externalConversations/updatePolicy': 'externalConversationId',
  'groups/update': 'groupId',
  'mcp/servers/agents': 'id',
  'models/setRole': 'role',
  'operator/moveSupport': 'id',
  'organizations/rename': 'organizationId',
  'pages/pin': 'pageId',
  'pages/rename': 'pageId',
  'pages/setVisibility': 'pageId',
  'preferences/update': null,
  'routines/update': 'routineId',
  'safety/acceptTerms': null,
  'scratchpad/update': 'itemId',
  'threads/markUnread': null,
  // The server ignores a repeated nonce.
  'threads/react': 'clientNonce',
  'tickets/move': 'id',
  'trustedLinkSites/trust': 'url',
  'voice/setSpeechModel': null,
  'voice/setVoice': null,
};

/**
 * Inputs with the expected current state: once the request has succeeded, the server rejects a retry.
 */
const PRECONDITIONS = ['expectedInstructions', 'expectedSettings', 'expectedBotIds'];

/** The latest request for each record and set of fields. */
const latest = new Map<string, object>();

/**
 * Call this when sending a request. The returned function returns whether the request can be retried after
 * a lost response: not after a newer request has set the same fields, since the retry would overwrite them.
 */
export function trackIdempotent(procedure: ProcedureName, input: unknown): () => boolean {
  const values: Record<string, unknown> = Object(input);
  const identifier = IDEMPOTENT[procedure];
  if (identifier === undefined || PRECONDITIONS.some((field) => field in values))
    return () => false;
  const record = identifier && values[identifier];
  const key = JSON.stringify([procedure, record, ...Object.keys(values)]);
  const request = {};
  latest.set(key, request);
  return () => latest.get(key) === request;
}
