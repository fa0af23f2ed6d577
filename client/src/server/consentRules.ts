import {
  AI_CONSENT_REQUIRED,
  type AiConsentQuery,
  type AiConsentStatus,
  type AiDataUse,
  type AiRecipient,
} from '@wemblix/schema/account';
import { SettingsScopeSchema } from '@wemblix/schema/shared';
import * as v from 'valibot';
import { isServerUnreachable } from './classifyError';

const BOT_WORK: readonly AiDataUse[] = ['model', 'memory'];
const VOICE: readonly AiDataUse[] = ['voice'];

const USES: Readonly<Record<string, readonly AiDataUse[]>> = {
  'threads/send': BOT_WORK,
  'artifacts/create': BOT_WORK,
  'threads/followUp': BOT_WORK,
  'threads/react': BOT_WORK,
  'threads/answer': BOT_WORK,
  'routines/create': BOT_WORK,
  'routines/update': BOT_WORK,
  'routines/testRun': BOT_WORK,
  'voice/prepare': VOICE,
  'voice/speak': VOICE,
  'voice/transcribe': VOICE,
};

/** Returns which kinds of AI services receive user data from a call; empty for most procedures. */
export function aiDataUsesForProcedure(procedure: string, input: unknown): AiDataUse[] {
  const path = procedure.replaceAll('.', '/');
  const turnsOff = path === 'routines/update' && Object(input).active === false;
  return turnsOff || !Object.hasOwn(USES, path) ? [] : [...USES[path]!];
}

export type AiConsentTarget = Omit<NonNullable<AiConsentQuery>, 'uses'>;

/** Returns the group, bot or routine that determines the recipients of a call. */
export function aiConsentTarget(input: unknown): AiConsentTarget {
  const { groupId, botId, routineId, scope, purpose } = Object(input);
  const target: AiConsentTarget = {};
  if (typeof groupId === 'string') target.groupId = groupId;
  else if (typeof botId === 'string') target.botId = botId;
  if (typeof routineId === 'string') target.routineId = routineId;
  if (v.is(SettingsScopeSchema, scope)) target.settingsScope = scope;
  if (purpose === 'call' || purpose === 'callPreview') target.voicePurpose = 'call';
  return target;
}

/** Consent is missing, or could not be checked. */
export class AiConsentBlocked extends Error {
  override readonly name = 'AiConsentBlocked';

  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : AI_CONSENT_REQUIRED, { cause });
  }
}

/** False if consent could not be checked because the server is unreachable. */
export const isAiConsentRefused = (error: unknown): boolean =>
  error instanceof AiConsentBlocked && !isServerUnreachable(error);

export interface AiConsentGate {
  uses: readonly AiDataUse[];
  status(): Promise<AiConsentStatus>;
  /** Resolves to true if the user agrees. */
  prompt(recipient: AiRecipient, privacyUrl?: string): Promise<boolean>;
  /** Stores the consent. */
  allow(grant: { scope: string; version: string; keys: string[] }): Promise<unknown>;
  /** Calls with the same key share one prompt. */
  coalesceKey?: string;
}

const prompts = new Map<string, Promise<void>>();

/** Resolves once all recipients of the data are allowed; otherwise rejects with `AiConsentBlocked`. */
export async function ensureAiDataConsent(gate: AiConsentGate): Promise<void> {
  if (!gate.uses.length) return;
  try {
    const status = await gate.status();
    for (const recipient of status.recipients)
      if (!recipient.allowed && gate.uses.includes(recipient.use))
        await askOnce(gate, status, recipient);
  } catch (error) {
    throw new AiConsentBlocked(error);
  }
}

function askOnce(
  { coalesceKey = '', prompt, allow }: AiConsentGate,
  { scope, version, privacyUrl }: AiConsentStatus,
  recipient: AiRecipient,
): Promise<void> {
  const key = [coalesceKey, scope, version, recipient.key].join('\0');
  const ask = async () => {
    try {
      if (!(await prompt(recipient, privacyUrl))) throw new Error(AI_CONSENT_REQUIRED);
      await allow({ scope, version, keys: [recipient.key] });
    } finally {
      prompts.delete(key);
    }
  };
  const answer = prompts.get(key) ?? ask();
  prompts.set(key, answer);
  return answer;
}
