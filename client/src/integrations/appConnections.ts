import { runtimeText, type t as translate } from '@wemblix/i18n';
import type { Connection, ConnectionCatalogItem } from '@wemblix/schema/integrations';
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import {
  type CompleteConnection,
  type ConnectionWaitOptions,
  type ConnectionWaitResult,
  waitForConnection,
} from './connectionWait';
import { featuredConnectorProvidersMatch } from './featuredApps';

type Connections = readonly Connection[];
type AppConnectBlock = BlockOfKind<'app_connect'>;

/** The connector of blocks that don't specify one. */
const DEFAULT_CONNECTOR_ID = 'composio';

/** Identifies an app across all connectors. */
export const catalogItemKey = ({
  connectorId,
  slug,
}: Pick<ConnectionCatalogItem, 'connectorId' | 'slug'>): string => `${connectorId}:${slug}`;

/** The user's accounts of an app, including those with a pending sign-in. */
export const catalogItemAccounts = (
  connections: Connections,
  { connectorId, slug }: ConnectionCatalogItem,
): Connection[] =>
  connections.filter(
    (account) =>
      account.connectorId === connectorId &&
      account.provider === slug &&
      (account.status === 'connected' || account.status === 'pending'),
  );

export const connectedAccounts = (connections: Connections, item: ConnectionCatalogItem) =>
  catalogItemAccounts(connections, item).filter(({ status }) => status === 'connected');

export const isCatalogItemConnected = (
  connections: Connections,
  item: ConnectionCatalogItem,
): boolean => item.connected || connectedAccounts(connections, item).length > 0;

/** The name of the next account of an app: "Gmail", then "Gmail 2". */
export function nextCatalogAccountLabel(
  connections: Connections,
  item: ConnectionCatalogItem,
): string {
  const taken = catalogItemAccounts(connections, item).map(({ displayName }) => displayName);
  const labelOf = (number: number) => (number === 1 ? item.name : `${item.name} ${number}`);
  let number = connectedAccounts(connections, item).length + 1;
  while (taken.includes(labelOf(number))) number += 1;
  return labelOf(number);
}

interface ConnectOptions extends Omit<ConnectionWaitOptions, 'attempts'> {
  begin(input: {
    connectorId: string;
    provider: string;
    displayName: string;
  }): Promise<{ connectionId: string; authorizationUrl: string | null }>;
  complete: CompleteConnection;
  /** Opens the sign-in page of the app in the browser. */
  openUrl(url: string): Promise<unknown>;
}

/** With the interval of `waitForConnection`, about three minutes. */
const CONNECT_ATTEMPTS = 90;

/** Connects another account of an app. Rejects if the request fails or the page can't be opened. */
export async function connectCatalogItem(
  item: ConnectionCatalogItem,
  connections: Connections,
  { begin, complete, openUrl, ...waitOptions }: ConnectOptions,
): Promise<ConnectionWaitResult> {
  const { connectionId, authorizationUrl } = await begin({
    connectorId: item.connectorId,
    provider: item.slug,
    displayName: nextCatalogAccountLabel(connections, item),
  });
  if (waitOptions.signal.aborted || waitOptions.isCurrent?.() === false)
    return { status: 'aborted' };
  if (authorizationUrl) await openUrl(authorizationUrl);
  else if (item.noAuth) return { status: 'connected' };
  return waitForConnection(connectionId, complete, { ...waitOptions, attempts: CONNECT_ATTEMPTS });
}

// Cards in the messages of bots that ask the user to connect an app

export const appConnectCard = (
  { connectorId, slug, name, logo, connected }: ConnectionCatalogItem,
  description = '',
): AppConnectBlock => ({
  kind: 'app_connect',
  connectorId,
  provider: slug,
  name,
  description,
  logo: logo ?? null,
  status: connected ? 'connected' : 'pending',
});

/** Whether the block is a card for this app. */
export const matchesAppConnection = (
  block: MessageBlock,
  connectorId: string,
  provider: string,
): block is AppConnectBlock =>
  block.kind === 'app_connect' &&
  (block.connectorId ?? DEFAULT_CONNECTOR_ID) === connectorId &&
  (block.provider.toLowerCase() === provider.toLowerCase() ||
    featuredConnectorProvidersMatch(block.provider, provider));

/** Marks the cards of an app as connected. */
export const connectedAppBlocks = (
  blocks: readonly MessageBlock[],
  connectorId: string,
  provider: string,
): MessageBlock[] =>
  blocks.map((block) =>
    matchesAppConnection(block, connectorId, provider) ? { ...block, status: 'connected' } : block,
  );

/** The request that notifies a bot that the app it asked for is connected. */
export const appConnectedInput = (
  botId: string,
  threadId: string,
  { connectorId, provider }: Pick<AppConnectBlock, 'connectorId' | 'provider'>,
  messageId?: string,
) => ({ botId, threadId, ...(messageId && { messageId }), connectorId, provider });

/** The texts of the card. */
export function appConnectPresentation(
  { name, description, status }: Pick<AppConnectBlock, 'name' | 'description' | 'status'>,
  { busy, t }: { busy: boolean; t: typeof translate },
) {
  const connected = status === 'connected';
  return {
    title: name,
    description: t(runtimeText(description)),
    connected,
    showAuthorize: !connected,
    actionLabel: connected ? t('Connected') : busy ? t('Waiting…') : t('Connect'),
  };
}
