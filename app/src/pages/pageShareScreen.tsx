import { typeScale } from '@wemblix/client/appearance';
import { pageShareLink } from '@wemblix/client/pages';
import { errorText } from '@wemblix/client/server';
import type { PageDetail, PageVisibility } from '@wemblix/schema/artifacts';
import { useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { confirmInAlert, showAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { useServerReturn } from '../server/serverReturn';
import { SettingsPage } from '../settings/settingsPage';
import { useBusyAction } from '../ui/busyAction';
import { FormError } from '../ui/settingsRows';
import { PageLoadFailure } from './pageLoadFailure';
import { PageOwner } from './pageOwner';
import { getLatestPage } from './pageReads';
import { savePageVisibility, usePageShareState } from './pageSharing';
import { ShareLinkGroup } from './shareLinkGroup';
import { VisibilityGroup } from './visibilityGroup';

type PageLoad =
  | { status: 'loading' }
  | { status: 'ready'; page: Pick<PageDetail, 'title' | 'owner'> }
  | { status: 'error'; error: unknown };

/** Who owns a page, who can see it, and the link that leads to it. */
export function PageShareScreen() {
  const { pageId } = useLocalSearchParams<{ pageId: string }>();
  const { t } = useI18n();
  const { native } = useTheme();
  const [load, setLoad] = useState<PageLoad>({ status: 'loading' });
  const [tries, setTries] = useState(0);
  const [share, dispatch] = usePageShareState();
  const [linkError, setLinkError] = useState<string>();
  const { busy, run } = useBusyAction();

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try loads anew.
  useEffect(() => {
    let isLate = false;
    setLoad({ status: 'loading' });
    getLatestPage(pageId, { refresh: true, link: true }).then(
      (page) => {
        if (isLate) return;
        dispatch({ type: 'loaded', ...page });
        setLoad({ status: 'ready', page });
      },
      (error) => {
        if (!isLate) setLoad({ status: 'error', error });
      },
    );
    return () => {
      isLate = true;
    };
  }, [pageId, tries, dispatch]);

  const retry = () => setTries(tries + 1);
  useServerReturn(() => {
    if (load.status === 'error' || share.visibility === null) retry();
  });

  const choose = (visibility: PageVisibility) => {
    if (visibility === share.visibility) return;
    void run(async () => {
      if (visibility === 'link' && !(await areTermsAccepted(t))) return;
      setLinkError(undefined);
      dispatch({ type: 'choose', visibility });
      await savePageVisibility(pageId, visibility, dispatch);
    });
  };

  if (load.status === 'loading') return <ActivityIndicator style={styles.fill} />;
  if (load.status === 'error')
    return (
      <PageLoadFailure
        error={load.error}
        fallback={t('Could not load this page.')}
        gone={t("This page isn't available")}
        onRetry={retry}
      />
    );
  const { title, owner } = load.page;
  const link = pageShareLink(share);
  const error = share.error ? t('Could not change who can view this page. Try again.') : linkError;
  return (
    <SettingsPage>
      <Text role="heading" numberOfLines={1} style={[styles.heading, { color: native.label }]}>
        {t('Share “{title}”', { title })}
      </Text>
      <PageOwner owner={owner} />
      <VisibilityGroup
        shown={share.pending ?? share.visibility}
        disabled={busy}
        onChoose={choose}
      />
      {error && <FormError>{error}</FormError>}
      {link && <ShareLinkGroup address={link} onError={setLinkError} />}
    </SettingsPage>
  );
}

/** Only who has accepted the rules for content may publish any. False when the user turns away. */
async function areTermsAccepted(t: ReturnType<typeof useI18n>['t']): Promise<boolean> {
  try {
    const { contentTermsAccepted } = await rpc('me');
    if (contentTermsAccepted) return true;
    const isAgreed = await confirmInAlert({
      title: t('Accept the terms to share this page.'),
      message: t('Objectionable content is not allowed. We remove it and may suspend the account.'),
      confirm: t('I agree'),
    });
    if (isAgreed) await rpc('safety/acceptTerms');
    return isAgreed;
  } catch (error) {
    await showAlert(errorText(error));
    return false;
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  heading: { ...typeScale.title, paddingTop: 16, paddingHorizontal: 16 },
});
