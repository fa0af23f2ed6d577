import { t } from '@wemblix/i18n';
import { AI_DATA_DISCLOSURES, type AiRecipient } from '@wemblix/schema/account';

import { type AlertQuestion, askInAlert } from '../platform/alerts';
import { isAppInForeground, isForegroundState, subscribeAppState } from '../platform/appForeground';
import { openExternalAddress } from '../platform/externalAddress';

/** By then, a URL that opens in another app has moved this one to the background. */
const FOREGROUND_FALLBACK_MS = 400;

/** Asks for consent to share data with an AI service. Asks again after the privacy policy was opened. */
export async function promptAiConsent(
  { name, detail, use }: AiRecipient,
  privacyUrl?: string,
): Promise<boolean> {
  const refuse = { text: t('Not now'), answer: 'refuse', style: 'cancel' } as const;
  const read = { text: t('Privacy policy'), answer: 'read' } as const;
  const allow = { text: t('Allow'), answer: 'allow' } as const;
  const question: AlertQuestion<'refuse' | 'read' | 'allow'> = {
    title: t('Share data with {name}?', { name }),
    message: [
      detail,
      t(AI_DATA_DISCLOSURES[use]),
      t('You can turn this off in Account → AI data sharing.'),
    ]
      .filter(Boolean)
      .join('\n\n'),
    buttons: privacyUrl ? [refuse, read, allow] : [refuse, allow],
  };
  for (;;) {
    const answer = await askInAlert(question);
    if (answer !== 'read' || !privacyUrl) return answer === 'allow';
    await readInBrowser(privacyUrl);
  }
}

/** Resolves when the user returns to the app, or if the URL opened without leaving it. */
const readInBrowser = (address: string): Promise<void> =>
  new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    };
    const timer = setTimeout(() => {
      if (isAppInForeground()) finish();
    }, FOREGROUND_FALLBACK_MS);
    const unsubscribe = subscribeAppState((state) => {
      clearTimeout(timer);
      if (isForegroundState(state)) finish();
    });
    openExternalAddress(address).catch(finish);
  });
