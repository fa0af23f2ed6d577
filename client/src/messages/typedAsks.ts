import type { AskBlock } from '@wemblix/schema/thread';
import { normalizeOneTimeCode } from '@wemblix/schema/vault';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { secretDestinationLabel, siteHost } from '../vault/vaultItem';

// Questions that are answered with what the user types: a text, a secret, or an item of the vault.

type Translate = (text: string, params?: Readonly<Record<string, string>>) => string;

/** What the user did to a question here, before the server's copy of it tells. */
export type AskOutcome = 'answered' | 'answeredWithoutSaving' | 'dismissed';

/** A whole item of the vault, which takes more than one field. */
export type VaultAskKind = 'login' | 'card' | 'contact';

export function vaultAskKind(ask: AskBlock): VaultAskKind | undefined {
  const kind = isSecretAskBlock(ask) ? ask.credential?.auth.type : undefined;
  return kind === 'login' || kind === 'card' || kind === 'contact' ? kind : undefined;
}

/** A secret for somebody else's run: only they may hand it over. */
export const isReservedAsk = (ask: AskBlock, canDismiss: boolean): boolean =>
  isSecretAskBlock(ask) && Boolean(ask.credential || ask.oneTimeCode) && !canDismiss;

/** Where the secret goes. */
export function askDestination({ credential, oneTimeCode }: AskBlock, t: Translate) {
  if (credential) return secretDestinationLabel(credential);
  if (!oneTimeCode) return undefined;
  return t('Only enter a code {host} sent you.', { host: siteHost(oneTimeCode.origin) });
}

export function secretAskField({ purpose }: AskBlock, t: Translate): string {
  if (purpose === 'password') return t('Password');
  return t(purpose === 'api_key' ? 'API key' : 'Code');
}

export function askSendLabel(ask: AskBlock, t: Translate): string {
  if (ask.oneTimeCode) return t('Continue');
  return t(isSecretAskBlock(ask) ? 'Save' : 'Send answer');
}

/** The answer as it is sent, or nothing while there is none. A secret goes exactly as it was typed. */
export function typedAnswer(ask: AskBlock, typed: string): string | undefined {
  if (ask.oneTimeCode) return normalizeOneTimeCode(typed) && typed;
  return (isSecretAskBlock(ask) ? typed : typed.trim()) || undefined;
}

/** The line that stays. It never tells a secret. */
export function typedAskResult(ask: AskBlock, outcome: AskOutcome | undefined, t: Translate) {
  const { answer, dismissed, remembered, oneTimeCode } = ask;
  if (outcome === 'dismissed' || dismissed) return t('Dismissed');
  if (!isSecretAskBlock(ask)) return t('Answered: {answer}', { answer: answer || t('Done') });
  const isKept = outcome !== 'answeredWithoutSaving' && remembered !== false && !oneTimeCode;
  return t(isKept ? 'Saved' : 'Sent');
}
