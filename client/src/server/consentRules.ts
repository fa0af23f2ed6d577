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

/** What a call sends user data to outside AI services for; nothing for most calls. */
export function aiDataUsesForProcedure(procedure: string, input: unknown): AiDataUse[] {
  const path = procedure.replaceAll('.', '/');
  const turnsOff = path === 'routines/update' && Object(input).active === false;
  return turnsOff || !Object.hasOwn(USES, path) ? [] : [...USES[path]!];
}

export type AiConsentTarget = Omit<NonNullable<AiConsentQuery>, 'uses'>;

/** Whose recipients a call needs: those of its group, bot or routine. */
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

/** The user has not allowed that data goes where a call would send it. */
export class AiConsentBlocked extends Error {
  override readonly name = 'AiConsentBlocked';

  constructor(cause: unknown) {
    super(cause instanceof Error ? cause.message : AI_CONSENT_REQUIRED, { cause });
  }
}

/** Did the user say no? The same error comes where the server could not even be asked. */
export const isAiConsentRefused = (error: unknown): boolean =>
  error instanceof AiConsentBlocked && !isServerUnreachable(error);

export interface AiConsentGate {
  uses: readonly AiDataUse[];
  status(): Promise<AiConsentStatus>;
  /** Asks the user. */
  prompt(recipient: AiRecipient, privacyUrl?: string): Promise<boolean>;
  /** Records a yes. */
  allow(grant: { scope: string; version: string; keys: string[] }): Promise<unknown>;
  /** Calls under the same key share one question. */
  coalesceKey?: string;
}

const prompts = new Map<string, Promise<void>>();

/** Lets a call pass once every recipient of its data is allowed, or fails with `AiConsentBlocked`. */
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
