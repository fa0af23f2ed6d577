/*
 * Turns the AI consent status into what a screen can show: a placeholder, recipients grouped by
 * use, and privacy links. The functions are pure and share only the recipient type.
 */
import type { AiConsentStatus, AiDataUse, AiRecipient } from '@wemblix/schema/account';

export function aiDataSharingPlaceholder(
  status: Pick<AiConsentStatus, 'recipients'> | undefined,
  failed: boolean,
): 'loading' | 'failed' | 'empty' | undefined {
  // A status at hand wins over a failure, so a failed reload doesn't hide the list.
  if (status) return status.recipients.length ? undefined : 'empty';
  return failed ? 'failed' : 'loading';
}

/**
 * Sets the order of the groups; uses without recipients are dropped later.
 */
const USES: readonly AiDataUse[] = ['model', 'voice', 'memory'];

/** Uses that only the server knows come last. */
export const groupAiRecipients = (
  recipients: readonly AiRecipient[],
): { use: AiDataUse; recipients: AiRecipient[] }[] =>
  [...new Set([...USES, ...recipients.map(({ use }) => use)])]
    .map((use) => ({
      use,
      recipients: recipients.filter((recipient) => recipient.use === use),
    }))
    .filter((group) => group.recipients.length > 0);

/** Deduplicated, since several services of a company can share a policy. */
export function aiPrivacyLinks(
  recipients: readonly AiRecipient[],
): { name: string; url: string }[] {
  const links = new Map<string, { name: string; url: string }>();
  for (const { name, privacyUrl: url } of recipients) {
    // The name is part of the key, so two companies with the same URL keep a link each.
    const key = JSON.stringify([name, url]);
    if (url && !links.has(key)) links.set(key, { name, url });
  }
  return [...links.values()];
}
