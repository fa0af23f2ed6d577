/*
 * Shows which AI services may receive the user's data from mobile and lets the user allow or
 * withdraw each one, or withdraw everything. The hook at the end loads the status and owns it; the
 * screen turns switches into requests and hands them to the hook's change function. A response to
 * such a request replaces the whole status, so the switches show what the server answered, not
 * what was tapped. A failed load asks whether to retry and also starts again when the server
 * returns.
 */
import {
  aiDataSharingPlaceholder,
  aiPrivacyLinks,
  groupAiRecipients,
} from '@wemblix/client/account';
import { captureSession, errorText } from '@wemblix/client/server';
import {
  AI_DATA_DISCLOSURES,
  type AiConsentStatus,
  type AiRecipient,
} from '@wemblix/schema/account';
import { PRODUCT_NAME } from '@wemblix/schema/shared';
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { openExternalAddress } from '../platform/externalAddress';
import { promptAiConsent } from '../server/consentPrompt';
import { rpc } from '../server/procedureCall';
import { useServerReturn } from '../server/serverReturn';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { SettingsFooter, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';

export function AiDataSharingScreen() {
  const { t } = useI18n();
  const { status, failed, busy, change } = useAiConsent();

  // Asks the user first and sends nothing if they decline; the undefined result then leaves the
  // status as it was. Scope and version come from the status on display, so the permission refers
  // to what the user saw.
  const allow = async (recipient: AiRecipient, { scope, version, privacyUrl }: AiConsentStatus) =>
    (await promptAiConsent(recipient, privacyUrl))
      ? rpc('aiConsent/allow', { scope, version, keys: [recipient.key] })
      : undefined;
  const withdraw = async () => {
    const isSure = await confirmInAlert({
      title: t('Withdraw all permissions?'),
      message: t(
        "New mobile actions won't send data to these services. Runs already in progress and routines keep going until you stop them.",
      ),
      confirm: t('Withdraw'),
      destructive: true,
    });
    // A null key withdraws all permissions, where a switch sends the key of its own recipient. The
    // question is asked before change is called, so the controls aren't marked busy while it is
    // open.
    if (isSure) change(() => rpc('aiConsent/revoke', { key: null }));
  };

  const placeholder = aiDataSharingPlaceholder(status, failed);
  // A kind of use without an entry here is labelled with its raw key.
  const labels: Readonly<Record<string, string>> = {
    model: t('AI models'),
    voice: t('Voice'),
    memory: t('Memory'),
  };
  const links = aiPrivacyLinks(status?.recipients ?? []);
  // The product's own policy goes after those of the recipients, and is left out while the status
  // or its address is missing.
  if (status?.privacyUrl) links.push({ name: PRODUCT_NAME, url: status.privacyUrl });
  return (
    <SettingsPage>
      {placeholder === 'loading' && <ActivityIndicator />}
      {placeholder === 'failed' && (
        <SettingsFooter>{t('Could not load permissions.')}</SettingsFooter>
      )}
      {placeholder === 'empty' && (
        <SettingsFooter>{t('No AI services configured.')}</SettingsFooter>
      )}
      {status &&
        groupAiRecipients(status.recipients).map(({ use, recipients }) => (
          <SettingsGroup key={use} label={labels[use] ?? use} footer={t(AI_DATA_DISCLOSURES[use])}>
            {recipients.map((recipient) => (
              <SettingsSwitch
                key={recipient.key}
                label={recipient.name}
                detail={recipient.detail}
                accessibilityLabel={t('Allow {name} on mobile', { name: recipient.name })}
                value={recipient.allowed}
                disabled={busy}
                onChange={(allowed) =>
                  change(() =>
                    allowed
                      ? allow(recipient, status)
                      : rpc('aiConsent/revoke', { key: recipient.key }),
                  )
                }
              />
            ))}
          </SettingsGroup>
        ))}
      <SettingsGroup label={t('Privacy policies')}>
        {links.map(({ name, url }) => (
          <SettingsRow
            key={name + url}
            role="link"
            title={name}
            chevron="right"
            onPress={() => void openExternalAddress(url).catch(() => {})}
          />
        ))}
      </SettingsGroup>
      <SettingsGroup>
        <SettingsRow
          title={t('Withdraw all permissions')}
          destructive
          dimmed={busy}
          disabled={busy}
          onPress={() => void withdraw()}
        />
      </SettingsGroup>
    </SettingsPage>
  );
}

/** The user's permissions: loaded once, then updated from the response to each change. */
function useAiConsent() {
  const { t } = useI18n();
  const [status, setStatus] = useState<AiConsentStatus>();
  const [failed, setFailed] = useState(false);
  // The value itself has no meaning: going from 0 to 1 changes a dependency of the effect below
  // and so starts another load.
  const [returns, setReturns] = useState(0);
  const { busy, run } = useBusyAction();
  const title = t('AI data sharing');
  const failureText = (error: unknown) => errorText(error, t('Could not load permissions.'));

  // Each round is one attempt. The loop ends on success, when the user declines to retry, or when
  // the signal is aborted. As an effect event it sees the current language without making the
  // effect depend on it, so switching languages doesn't load again.
  const load = useEffectEvent(async (signal: AbortSignal) => {
    let isWanted = true;
    while (isWanted) {
      setFailed(false);
      try {
        const loaded = await rpc('aiConsent/status', {}, { signal });
        // The user may have withdrawn all permissions meanwhile: then that response is newer.
        return setStatus((changed) => changed ?? loaded);
      } catch (error) {
        // Leaving the screen or replacing this load aborts the request, and the rejection that
        // follows is no failure to show.
        if (signal.aborted) return;
        setFailed(true);
        const question = { title, message: failureText(error), confirm: t('Retry') };
        // The alert can stay open while another load takes over. Checking the signal again keeps
        // the old loop from running beside the new one when the user then presses Retry.
        isWanted = (await confirmInAlert(question)) && !signal.aborted;
      }
    }
  });
  const isKnown = status !== undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a failed load is retried when the server is back.
  useEffect(() => {
    // A response to a change can make the status known before the load has finished. The effect
    // then runs again, its cleanup aborts that load, and this return keeps a new one from
    // starting.
    if (isKnown) return;
    const loading = new AbortController();
    void load(loading.signal);
    return () => loading.abort();
  }, [isKnown, returns]);
  // Does nothing unless the last load failed. Raising the counter aborts the old load, including
  // one whose retry question is still open.
  useServerReturn(() => {
    if (failed) setReturns(returns + 1);
  });

  return {
    status,
    failed,
    busy,
    /** `request` resolves to undefined if the user declines. */
    change: (request: () => Promise<AiConsentStatus | undefined>) =>
      void run(async () => {
        // Taken before the request, so that an error arriving after the session has changed isn't
        // shown to whoever is signed in then.
        const isSameSession = captureSession();
        try {
          const changed = await request();
          // Undefined means the user declined, and the earlier status stays.
          if (changed) setStatus(changed);
        } catch (error) {
          if (isSameSession()) void showAlert(title, failureText(error));
        }
      }),
  };
}
