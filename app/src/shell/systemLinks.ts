import { t } from '@wemblix/i18n';
import { router } from 'expo-router';

import { receiveIncomingShare } from '../attachments/incomingShare';
import { reportMobileError } from '../monitoring/errorReports';
import { SHARE_LINK } from '../platform/sharedContent';
import {
  closeSettingsSheet,
  isSettingsLink,
  linkPath,
  linkScreen,
} from '../settings/settingsSheet';
import { openApp } from '../signIn/openApp';
import { isSingleSignOnReturn, resumeSso } from '../signIn/singleSignOn';
import { showFailure } from '../ui/failureAlert';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { withSingleParameters } from './linkParameters';

interface SystemLink {
  path: string;
  /** True for the link that launched the app. */
  initial: boolean;
}

/** Called by expo-router for every incoming link. Returns the path to open, or '' for none. */
export function redirectSystemPath({ path, initial }: SystemLink): string {
  if (isSingleSignOnReturn(path)) {
    void showFailure(
      async () => (await resumeSso(path)) && (await openApp()),
      t('Could not continue'),
    );
    return initial ? '/' : '';
  }
  const isShare = linkScreen(path) === SHARE_LINK;
  try {
    receiveIncomingShare(isShare, initial);
  } catch (error) {
    // Shared data can be unreadable, which must not crash the app.
    reportMobileError(error, 'share.receive');
  }
  if (!isSettingsLink(path)) closeSettingsSheet();
  if (linkScreen(path) === '' && !initial && router.canGoBack()) {
    // The router would push a second inbox.
    void mayLeaveScreens().then((mayLeave) => mayLeave && router.dismissTo('/'));
    return '';
  }
  const target = isShare ? '/share' : withSingleParameters(path);
  if (!isSettingsLink(path) || initial) return target;
  // The router would return to open settings, and close the screens above without asking.
  router.navigate(linkPath(target));
  return '';
}
