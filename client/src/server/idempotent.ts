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
  'spaceSettings/setOverride',
  'threads/markUnread',
  'threads/react',
  'tickets/move',
  'trustedLinkSites/trust',
  'voice/setSpeechModel',
  'voice/setVoice',
] satisfies ProcedureName[]);

/** Inputs that name the state they build on: the server refuses them once they have taken effect. */
const PRECONDITIONS = ['expectedInstructions', 'expectedSettings', 'expectedBotIds'];

/** Whether the request can be retried after a lost response without asking what became of it. */
export const isIdempotent = (procedure: ProcedureName, input: unknown): boolean =>
  IDEMPOTENT.has(procedure) && !PRECONDITIONS.some((field) => field in Object(input));
