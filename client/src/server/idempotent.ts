import type { ProcedureName } from '@wemblix/schema/contract';

/** These only set a value, so that they can be retried; reactions carry a nonce. */
const IDEMPOTENT: ReadonlySet<ProcedureName> = new Set([
  'agentSkills/update',
  'aiConsent/allow',
  'aiConsent/revoke',
  'approvalRules/set',
  'autoReview/set',
  'availability/set',
  'bots/update',
  'botSections/update',
  'capabilities/pluginParts',
  'connections/rename',
  'externalConversations/updatePolicy',
  'groups/update',
  'mcp/servers/agents',
  'models/setRole',
  'operator/moveSupport',
  'organizations/rename',
  'pages/pin',
  'pages/rename',
  'pages/setVisibility',
  'preferences/update',
  'routines/update',
  'safety/acceptTerms',
  'scratchpad/update',
  'threads/markUnread',
  'threads/react',
  'tickets/move',
  'trustedLinkSites/trust',
  'voice/setSpeechModel',
  'voice/setVoice',
] satisfies ProcedureName[]);

/**
 * Inputs with the expected current state: once the request has succeeded, the server rejects a retry.
 */
const PRECONDITIONS = ['expectedInstructions', 'expectedSettings', 'expectedBotIds'];

/** The latest request for each set of fields. */
const latest = new Map<string, object>();

/**
 * Call this when sending a request. The returned function returns whether the request can be retried after
 * a lost response: not after a newer request has set the same fields, since the retry would overwrite them.
 */
export function trackIdempotent(procedure: ProcedureName, input: unknown): () => boolean {
  const fields = Object.keys(Object(input));
  const hasPrecondition = PRECONDITIONS.some((field) => fields.includes(field));
  if (!IDEMPOTENT.has(procedure) || hasPrecondition) return () => false;
  const key = [procedure, ...fields].join();
  const request = {};
  latest.set(key, request);
  return () => latest.get(key) === request;
}
