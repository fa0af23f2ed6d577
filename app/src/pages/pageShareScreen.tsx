/*
 * Lets a user choose who can view a page and offers the link while it is shared. The page comes
 * from a server read, and a choice is saved through `run`, which supplies the busy state and the
 * error. While a save runs, `pending` takes the place of the known visibility. The saved result is
 * then merged into the page that was read, or the page is read again if saving failed.
 */
import { typeScale } from '@wemblix/client/appearance';
import { errorText } from '@wemblix/client/server';
import type { PageVisibility } from '@wemblix/schema/artifacts';
import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { FormError } from '../ui/settingsRows';
import { PageLoadFailure } from './pageLoadFailure';
import { PageOwner } from './pageOwner';
import { getLatestPage, setPageVisibility } from './pageReads';
import { ShareLinkGroup } from './shareLinkGroup';
import { VisibilityGroup } from './visibilityGroup';

/** Shows the owner, the visibility and the link of a page. */
export function PageShareScreen() {
  const { pageId } = useLocalSearchParams<{ pageId: string }>();
  const { t } = useI18n();
  const { native } = useTheme();
  const page = useServerRead(
    ['sharedPage', pageId],
    () => getLatestPage(pageId, { refresh: true, link: true }),
    { isKept: false },
  );
  /** The visibility that is being saved. */
  const [pending, setPending] = useState<PageVisibility>();
  const { busy, error, setError, run } = useBusyAction();

  // Tests the data and not the error, so a failed reload doesn't replace a screen that still has a
  // page to show.
  if (!page.data)
    return page.cause ? (
      <PageLoadFailure
        error={page.cause}
        fallback={t('Could not load this page.')}
        gone={t("This page isn't available")}
        onRetry={page.reload}
      />
    ) : (
      <ActivityIndicator style={styles.fill} />
    );

  const { title, owner, shareUrl } = page.data;
  // After an error, the cached visibility may be outdated.
  const visibility = page.cause ? undefined : page.data.visibility;
  const choose = (wanted: PageVisibility) => {
    // If the visibility is unknown, this is false for both choices, so either can be saved.
    if (wanted === visibility) return;
    void run(async () => {
      // Asked before `setPending`, so declining leaves the selected choice and the link as they
      // were.
      if (wanted === 'link' && !(await areTermsAccepted(t))) return;
      setPending(wanted);
      try {
        const saved = await setPageVisibility(pageId, wanted);
        page.change((known) => ({ ...known, ...saved }));
      } catch {
        // The change may have been saved although the call failed, so the actual state is read
        // before the error is shown. `pending` stays set until the reload ends. If the reload
        // fails as well, `page.cause` makes the visibility unknown.
        await page.reload();
        throw new Error(t('Could not change who can view this page. Try again.'));
      } finally {
        setPending(undefined);
      }
    });
  };
  // When a private page is shared, "Anyone with the link" is selected at once through `pending`,
  // but the link appears only after the save, once `pending` is cleared and `visibility` is
  // 'link'.
  return (
    <SettingsPage>
      <Text role="heading" numberOfLines={1} style={[styles.heading, { color: native.label }]}>
        {t('Share “{title}”', { title })}
      </Text>
      <PageOwner owner={owner} />
      <VisibilityGroup shown={pending ?? visibility} disabled={busy} onChoose={choose} />
      {error && <FormError>{error}</FormError>}
      {shareUrl && !pending && visibility === 'link' && (
        <ShareLinkGroup address={shareUrl} onError={setError} />
      )}
    </SettingsPage>
  );
}

/** Sharing requires that the user accepts the terms. Resolves to false if they decline. */
async function areTermsAccepted(t: ReturnType<typeof useI18n>['t']): Promise<boolean> {
  // Errors are shown in an alert here and become false, so the caller stops without an error of
  // its own.
  try {
    const { contentTermsAccepted } = await rpc('me');
    if (contentTermsAccepted) return true;
    const isAgreed = await confirmInAlert({
      title: t('Accept the terms to share this page.'),
      message: t('Objectionable content is not allowed. We remove it and may suspend the account.'),
      confirm: t('I agree'),
    });
    // Recorded before true is returned. If this call fails, the page is not shared.
    if (isAgreed) await rpc('safety/acceptTerms');
    return isAgreed;
  } catch (error) {
    await showAlert(errorText(error));
    return false;
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  heading: { ...typeScale.title, paddingHorizontal: 16 },
});
