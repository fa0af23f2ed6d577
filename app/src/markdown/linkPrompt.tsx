import { linkTarget, markdownLinkNeedsPrompt, markdownLinkSite } from '@wemblix/client/markdown';
import { createContext, type ReactNode, useContext } from 'react';
import { Linking } from 'react-native';

import { type AlertButton, askInAlert } from '../platform/alerts';
import { openInBrowser } from '../platform/browserTab';

// Every address in a chat is opened here, and one that leaves the user's own server asks first.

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
  /** Trusts the site of an address from now on. */
  trust?: (address: string) => void;
}
const NO_SITES: readonly string[] = [];
const TrustContext = createContext<MarkdownLinkTrust>({ sites: NO_SITES });

export const useMarkdownLinkCopy = (): MarkdownLinkCopy => useContext(CopyContext);
export const useMarkdownLinkAppOrigin = (): string | undefined => useContext(AppOriginContext);
export const useMarkdownLinkTrust = (): MarkdownLinkTrust => useContext(TrustContext);

interface MarkdownLinkPromptProviderProps {
  copy?: MarkdownLinkCopy;
  /** The server whose links open unasked. */
  appOrigin?: string;
  trustedSites?: readonly string[];
  trustSite?: (address: string) => Promise<void>;
  children: ReactNode;
}

export function MarkdownLinkPromptProvider(props: MarkdownLinkPromptProviderProps) {
  const { appOrigin, trustedSites: sites = NO_SITES, trustSite, children } = props;
  const defaultCopy = useMarkdownLinkCopy();
  // A site that could not be trusted asks again the next time, which tells the user enough.
  const trust = trustSite && ((address: string) => void trustSite(address).catch(() => {}));
  return (
    <CopyContext value={props.copy ?? defaultCopy}>
      <AppOriginContext value={appOrigin}>
        <TrustContext value={{ sites, trust }}>{children}</TrustContext>
      </AppOriginContext>
    </CopyContext>
  );
}

/** Opens an address as the user would expect of a tap: unasked only where the site is known. */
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

/** Hands an address to the browser, the mail app or the phone app; one that none of them takes is ignored. */
export async function openSafeLink(address: string): Promise<void> {
  const target = linkTarget(address);
  if (!target) return;
  try {
    await (/^https?:/i.test(target) ? openInBrowser(target) : Linking.openURL(target));
  } catch {
    // Asking the system beforehand would need a list of apps in the manifest, and tell no more.
  }
}
