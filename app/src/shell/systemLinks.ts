import { router } from 'expo-router';

import { receiveIncomingShare } from '../attachments/incomingShare';
import { reportMobileError } from '../monitoring/errorReports';
import { SHARE_LINK } from '../platform/sharedContent';
import { closeSettingsSheet, isSettingsLink, linkScreen } from '../settings/settingsSheet';
import { isSingleSignOnReturn } from '../signIn/singleSignOn';
import { mayLeaveScreens } from '../ui/unsavedWork';
import { withSingleParameters } from './linkParameters';

interface SystemLink {
  path: string;
  /** It has started the app. */
  initial: boolean;
}

/**
 * Where a link from outside leads; empty for nowhere. The router asks for each of them, before it goes
 * anywhere.
 */
export function redirectSystemPath({ path, initial }: SystemLink): string {
  if (isSingleSignOnReturn(path)) return initial ? '/' : '';
  const isShare = linkScreen(path) === SHARE_LINK;
  try {
    receiveIncomingShare(isShare, initial);
  } catch (error) {
    // What other apps hand over can be unreadable, and must not end this one.
    reportMobileError(error, 'share.receive');
  }
  if (!isSettingsLink(path)) closeSettingsSheet();
  if (linkScreen(path) === '' && !initial && router.canGoBack()) {
    // The router would put a second inbox on top.
    void mayLeaveScreens().then((mayLeave) => mayLeave && router.dismissTo('/'));
    return '';
  }
  return isShare ? '/share' : withSingleParameters(path);
}
