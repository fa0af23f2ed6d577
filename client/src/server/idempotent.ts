import type { ProcedureName } from '@wemblix/schema/contract';

/** They only set a value, so that a second request changes nothing; reactions carry a nonce. */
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

/** Inputs that name the state they build on: the server refuses them once they have taken effect. */
const PRECONDITIONS = ['expectedInstructions', 'expectedSettings', 'expectedBotIds'];

/** The latest request for each set of fields. */
const latest = new Map<string, object>();

/**
 * Call it as the request is sent. The returned function tells whether it can be retried after a lost
 * response: not once a newer request has set the same fields, since the retry would overwrite them.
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
