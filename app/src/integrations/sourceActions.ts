import {
  isOwnMcpServer,
  mcpServerInput,
  type ToolSourceForm,
  toolSourceInput,
  toolSourceProblem,
} from '@wemblix/client/integrations';
import {
  type CreationAttempts,
  createOnce,
  settleCreation,
  settleDeletion,
} from '@wemblix/client/server';
import { isSameValue } from '@wemblix/client/state';
import { newClientId } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';
import type { CapabilityInstall, McpServer } from '@wemblix/schema/integrations';

import { openExternalAddress } from '../platform/externalAddress';
import type { rpc } from '../server/procedureCall';
import type { IntegrationsState } from './integrationsState';

export const signingInKey = (serverId: string) => `oauth:${serverId}`;

/** Shared by all attempts to add the same source. */
interface SourceAttempt extends CreationAttempts {
  /** Identifies an MCP server. */
  slug: string;
  /** The MCP server after its creation. */
  server?: McpServer;
}

export const newSourceAttempt = (): SourceAttempt => ({
  slug: `integration-${newClientId().slice(0, 8)}`,
});

export function createSourceActions(state: IntegrationsState) {
  const { act, change, retryRefresh } = state;

  const authorizeMcp = (serverId: string): Promise<boolean> => {
    const busyKey = signingInKey(serverId);
    const fallback = t('Could not start MCP OAuth');
    const action = { busyKey, errorField: 'serversError', fallback, isCancelable: true } as const;
    return act(action, async ({ call, isCurrent }) => {
      const start = await call('mcp/oauth/begin', { serverId });
      if (!isCurrent()) return;
      // `useAppReturn` reloads when the user returns from the browser.
      if (start.status === 'authorization_required')
        await openExternalAddress(start.authorizationUrl);
      else await retryRefresh();
    });
  };

  return {
    authorizeMcp,

    /**
     * Adds a source for all bots, or an MCP server for the given bot, and starts its authorization if
     * needed. `onAdded` is also called if the user has left the screen.
     */
    async addSource(
      form: ToolSourceForm,
      attempt: SourceAttempt,
      onAdded: () => void,
      botId?: string,
    ): Promise<boolean> {
      const fallback = t('Could not add source');
      const action = { busyKey: 'source', errorField: 'addError', fallback } as const;
      return act(action, async ({ call, isCurrent }) => {
        const problem = toolSourceProblem(form, botId);
        if (problem) throw new Error(problem);
        if (isOwnMcpServer(form, botId)) await createServer(call, form, attempt, botId);
        else await installSource(call, form, attempt);
        const serverId = form.auth === 'oauth' ? attempt.server?.id : undefined;
        // If the user leaves the screen now, the server can still be authorized later.
        if (serverId) change({ newServerId: serverId });
        onAdded();
        const reload = retryRefresh();
        if (serverId && isCurrent()) await authorizeMcp(serverId);
        else await reload;
      });
    },

    async removeSource({ id }: CapabilityInstall): Promise<void> {
      const fallback = t('Could not remove source');
      await act({ busyKey: id, errorField: 'removeError', fallback }, async ({ call }) => {
        await settleDeletion(() => call('capabilities/remove', { id }));
        const { installs } = state.getSnapshot();
        change({ installs: installs.filter((other) => other.id !== id) });
      });
    },
  };
}

async function installSource(call: typeof rpc, form: ToolSourceForm, attempt: SourceAttempt) {
  const input = toolSourceInput(form);
  const { kind, name, source, credential, config = {} } = input;
  await createOnce({
    // Two sources with different keys look the same in the list.
    attempts: credential ? undefined : attempt,
    list: () => call('capabilities/list'),
    isAsked: (listed) =>
      listed.kind === kind &&
      listed.name === name &&
      listed.source === source &&
      listed.secretConfigured === Boolean(credential) &&
      // The server may have added fields.
      isSameValue({ ...listed.config, ...config }, listed.config),
    create: () => call('capabilities/install', input),
  });
}

async function createServer(
  call: typeof rpc,
  form: ToolSourceForm,
  attempt: SourceAttempt,
  botId?: string,
) {
  attempt.server ??= await settleCreation(
    call('mcp/servers/create', mcpServerInput(form, attempt.slug, botId)),
    async () => (await call('mcp/servers/list')).find(({ slug }) => slug === attempt.slug),
  );
  const { id, allBots } = attempt.server;
  // Some servers first assign a new server to all bots.
  if (botId && allBots) await call('mcp/servers/agents', { id, allBots: false, botIds: [botId] });
}
