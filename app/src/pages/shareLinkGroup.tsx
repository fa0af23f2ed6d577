/*
 * Offers to copy, share or open a page's link. Each row starts its action and hands the promise to
 * `attempt`, which reports a failure to the parent through `onError`.
 */
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { copyText } from '../platform/clipboard';
import { openExternalAddress } from '../platform/externalAddress';
import { shareText } from '../platform/shareText';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

interface ShareLinkGroupProps {
  address: string;
  /** Called with the error of an action, and with undefined when the next one starts. */
  onError: (error: string | undefined) => void;
}

/** Actions for the link of a shared page. */
export function ShareLinkGroup({ address, onError }: ShareLinkGroupProps) {
  const { t } = useI18n();
  // Set only after a successful copy and not reset here, so the checkmark stays until the
  // component unmounts.
  const [isCopied, setCopied] = useState(false);

  // The action is already running when it gets here. A rejection becomes false, so the press
  // handlers don't reject, and the copy row can tell whether to show its checkmark.
  const attempt = async (action: Promise<void>, failure: string) => {
    onError(undefined);
    try {
      await action;
      return true;
    } catch {
      onError(failure);
      return false;
    }
  };
  const failure = t('Something went wrong. Try again.');
  return (
    <SettingsGroup>
      <SettingsRow
        title={t('Copy link')}
        leading={<NativeSymbol android={isCopied ? 'checkmark' : 'link-outline'} size={22} />}
        onPress={async () => {
          if (await attempt(copyText(address), t('Could not copy the link.'))) setCopied(true);
        }}
      />
      <SettingsRow
        title={t('Share')}
        leading={<NativeSymbol android="share-outline" size={22} />}
        onPress={() => attempt(shareText(address), failure)}
      />
      <SettingsRow
        title={t('Open in browser')}
        leading={<NativeSymbol android="open-outline" size={22} />}
        onPress={() => attempt(openExternalAddress(address), failure)}
      />
    </SettingsGroup>
  );
}
