import type { AiConsentStatus, AiDataUse, AiRecipient } from '@wemblix/schema/account';

// What the screen about AI services shows.

/** What stands in the place of the services, if anything does. */
export function aiDataSharingPlaceholder(
  status: Pick<AiConsentStatus, 'recipients'> | undefined,
  failed: boolean,
): 'loading' | 'failed' | 'empty' | undefined {
  if (status) return status.recipients.length ? undefined : 'empty';
  return failed ? 'failed' : 'loading';
}

const USES: readonly AiDataUse[] = ['model', 'voice', 'memory'];

/** The services by what they get data for, without the uses that have none. */
export const groupAiRecipients = (
  recipients: readonly AiRecipient[],
): { use: AiDataUse; recipients: AiRecipient[] }[] =>
  USES.map((use) => ({
    use,
    recipients: recipients.filter((recipient) => recipient.use === use),
  })).filter((group) => group.recipients.length > 0);

/** Each privacy policy once: several services of a company share one. */
export function aiPrivacyLinks(
  recipients: readonly AiRecipient[],
): { name: string; url: string }[] {
  const links = new Map<string, { name: string; url: string }>();
  for (const { name, privacyUrl: url } of recipients) {
    const key = JSON.stringify([name, url]);
    if (url && !links.has(key)) links.set(key, { name, url });
  }
  return [...links.values()];
}
