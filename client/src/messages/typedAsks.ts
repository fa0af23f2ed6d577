import type { Translate } from '@wemblix/i18n';
import type { AskBlock } from '@wemblix/schema/thread';
import { normalizeOneTimeCode } from '@wemblix/schema/vault';
import { isSecretAskBlock } from '../approvals/askBlocks';
import { secretDestinationLabel, siteHost } from '../vault/vaultItem';

// Questions that are answered by typing: a text, a secret, or an item of the vault.

/** What the user did with a question on this device, until the server's copy shows it. */
export type AskOutcome = 'answered' | 'answeredWithoutSaving' | 'dismissed';

/** Vault items that consist of several fields. */
export type VaultAskKind = 'login' | 'card' | 'contact';

export function vaultAskKind(ask: AskBlock): VaultAskKind | undefined {
  const kind = isSecretAskBlock(ask) ? ask.credential?.auth.type : undefined;
  return kind === 'login' || kind === 'card' || kind === 'contact' ? kind : undefined;
}

/** Whether only the user who started the run may enter this secret. */
export const isReservedAsk = (ask: AskBlock, canDismiss: boolean): boolean =>
  isSecretAskBlock(ask) && Boolean(ask.credential || ask.oneTimeCode) && !canDismiss;

/** Describes where the secret will be sent. */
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

/** The answer to send; undefined if it is empty or invalid. Secrets are sent exactly as typed. */
export function typedAnswer(ask: AskBlock, typed: string): string | undefined {
  if (ask.oneTimeCode) return normalizeOneTimeCode(typed) && typed;
  return (isSecretAskBlock(ask) ? typed : typed.trim()) || undefined;
}

/** The line that replaces an answered question. Never contains a secret. */
export function typedAskResult(ask: AskBlock, outcome: AskOutcome | undefined, t: Translate) {
  const { answer, dismissed, remembered, oneTimeCode } = ask;
  if (outcome === 'dismissed' || dismissed) return t('Dismissed');
  if (!isSecretAskBlock(ask)) return t('Answered: {answer}', { answer: answer || t('Done') });
  const isKept = outcome !== 'answeredWithoutSaving' && remembered !== false && !oneTimeCode;
  return t(isKept ? 'Saved' : 'Sent');
}
