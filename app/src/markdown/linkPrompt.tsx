import { linkTarget, markdownLinkNeedsPrompt, markdownLinkSite } from '@wemblix/client/markdown';
import { createContext, type ReactNode, useContext } from 'react';
import { Linking } from 'react-native';

import { type AlertButton, askInAlert } from '../platform/alerts';
import { openInBrowser } from '../platform/browserTab';

// Opens all links in chats, with a confirmation for those outside the user's own server.

interface MarkdownLinkCopy {
  title: string;
  cancel: string;
  open: string;
  alwaysOpen(site: string): string;
  openInBrowser?: string;
}

const CopyContext = createContext<MarkdownLinkCopy>({
  title: 'Open external link?',
  cancel: 'Cancel',
  open: 'Open',
  alwaysOpen: (site) => `Always open ${site}`,
  openInBrowser: 'Open in browser',
});
const AppOriginContext = createContext<string | undefined>(undefined);

interface MarkdownLinkTrust {
  sites: readonly string[];
  /** Adds the site of a URL to the trusted sites. */
  trust?: (address: string) => void;
}
const NO_SITES: readonly string[] = [];
const TrustContext = createContext<MarkdownLinkTrust>({ sites: NO_SITES });

export const useMarkdownLinkCopy = (): MarkdownLinkCopy => useContext(CopyContext);
export const useMarkdownLinkAppOrigin = (): string | undefined => useContext(AppOriginContext);
export const useMarkdownLinkTrust = (): MarkdownLinkTrust => useContext(TrustContext);

interface MarkdownLinkPromptProviderProps {
  copy?: MarkdownLinkCopy;
  /** Origin of the server whose links open without confirmation. */
  appOrigin?: string;
  trustedSites?: readonly string[];
  trustSite?: (address: string) => Promise<void>;
  children: ReactNode;
}

export function MarkdownLinkPromptProvider(props: MarkdownLinkPromptProviderProps) {
  const { appOrigin, trustedSites: sites = NO_SITES, trustSite, children } = props;
  const defaultCopy = useMarkdownLinkCopy();
  // Errors are ignored: the next link to this site asks again.
  const trust = trustSite && ((address: string) => void trustSite(address).catch(() => {}));
  return (
    <CopyContext value={props.copy ?? defaultCopy}>
      <AppOriginContext value={appOrigin}>
        <TrustContext value={{ sites, trust }}>{children}</TrustContext>
      </AppOriginContext>
    </CopyContext>
  );
}

/** Returns a function that opens a link, after a confirmation unless the site is trusted. */
export function useNativeLinkConfirm(): (address: string) => Promise<void> {
  const copy = useMarkdownLinkCopy();
  const appOrigin = useMarkdownLinkAppOrigin();
  const { sites, trust } = useMarkdownLinkTrust();

  return async (address) => {
    const target = linkTarget(address);
    if (!target) return;
    if (!markdownLinkNeedsPrompt(target, appOrigin, sites)) return openSafeLink(target);

    const site = trust && markdownLinkSite(target);
    const cancel: AlertButton<'cancel'> = { text: copy.cancel, answer: 'cancel', style: 'cancel' };
    const open: AlertButton<'open'> = { text: copy.open, answer: 'open' };
    const answer = await askInAlert<'cancel' | 'always' | 'open'>({
      title: copy.title,
      message: `${new URL(target).host}\n\n${target}`,
      buttons: site
        ? [cancel, { text: copy.alwaysOpen(site), answer: 'always' }, open]
        : [cancel, open],
    });
    if (answer !== 'open' && answer !== 'always') return;
    await openSafeLink(target);
    if (answer === 'always') trust?.(target);
  };
}

/**
 * Opens a URL in the browser, the mail app or the phone app. Does nothing if no app supports it.
 */
export async function openSafeLink(address: string): Promise<void> {
  const target = linkTarget(address);
  if (!target) return;
  try {
    await (/^https?:/i.test(target) ? openInBrowser(target) : Linking.openURL(target));
  } catch {
    // `canOpenURL` would need a list of schemes in the Android manifest.
  }
}
