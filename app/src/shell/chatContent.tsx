/*
 * Supplies chat texts with the contexts they read while rendering, from the question before an
 * external link to the component that draws diagrams. The server address and the session
 * generation come from external stores, so a change of either renders this component again and
 * also reloads the trusted sites. Components and functions are passed down as context values,
 * which spares the markdown modules an import of higher ones.
 */
import { router } from 'expo-router';
import { type ReactNode, useEffect, useSyncExternalStore } from 'react';

import { useI18n } from '../appearance/language';
import { loadLinkFavicon } from '../integrations/siteIcons';
import { CodeCopyButton } from '../markdown/codeFences';
import { MermaidDiagram } from '../markdown/diagramView';
import { MarkdownLinkPromptProvider } from '../markdown/linkPrompt';
import {
  CodeCopyButtonContext,
  LinkFaviconsContext,
  MermaidDiagramContext,
  OpenPageContext,
  RemoteImagesContext,
} from '../markdown/markdownContexts';
import { onServerReturn } from '../server/reachability';
import { loadTrustedLinkSites, trustLinkSite, useTrustedLinkSites } from '../server/trustedSites';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { currentReadySessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { NativeSymbol } from '../ui/symbol';

interface ChatContentProvidersProps {
  /** Load remote images without a tap? */
  loadRemoteImages: boolean;
  children: ReactNode;
}

/** Provides what chat texts need from higher modules, wherever they are rendered. */
export function ChatContentProviders({ loadRemoteImages, children }: ChatContentProvidersProps) {
  const { t } = useI18n();
  const apiBase = useSyncExternalStore(subscribeApiBase, currentApiBase);
  const session = useSyncExternalStore(subscribeSessionGeneration, currentReadySessionGeneration);
  const trustedSites = useTrustedLinkSites();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the trusted sites depend on the account.
  useEffect(() => {
    // A failure is ignored here, as the same function runs again once the server can be reached.
    const load = () => void loadTrustedLinkSites().catch(() => {});
    load();
    // React calls the returned function before the effect runs again and on unmounting, so
    // listeners of earlier sessions don't pile up.
    return onServerReturn(load);
  }, [apiBase, session]);

  const copy = {
    title: t('Open external link?'),
    cancel: t('Cancel'),
    open: t('Open'),
    alwaysOpen: (site: string) => t('Always open {site}', { site }),
  };
  const favicons = {
    endpoint: apiBase,
    // Uses the same address as `endpoint`, so both change together when the user switches servers.
    load: (origin: string) => loadLinkFavicon(origin, apiBase),
    globe: (color: string) => <NativeSymbol android="globe-outline" size={16} color={color} />,
  };
  return (
    <MarkdownLinkPromptProvider
      copy={copy}
      appOrigin={apiBase}
      trustedSites={trustedSites}
      trustSite={trustLinkSite}
    >
      <RemoteImagesContext value={loadRemoteImages}>
        <LinkFaviconsContext value={favicons}>
          <MermaidDiagramContext value={MermaidDiagram}>
            <CodeCopyButtonContext value={CodeCopyButton}>
              <OpenPageContext value={openPage}>{children}</OpenPageContext>
            </CodeCopyButtonContext>
          </MermaidDiagramContext>
        </LinkFaviconsContext>
      </RemoteImagesContext>
    </MarkdownLinkPromptProvider>
  );
}

/**
 * Defined outside the component to keep its identity: a new function on each render would render
 * all readers of the context again.
 */
const openPage = (pageId: string) => router.navigate({ pathname: '/page', params: { pageId } });
