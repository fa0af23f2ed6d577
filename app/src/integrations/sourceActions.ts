import {
  isOwnMcpServer,
  mcpServerInput,
  type ToolSourceForm,
  toolSourceInput,
} from '@wemblix/client/integrations';
import { settleDeletion } from '@wemblix/client/server';
import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';
import { newClientId } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';
import type { CapabilityInstall } from '@wemblix/schema/integrations';

import { openExternalAddress } from '../platform/externalAddress';
import type { rpc } from '../server/procedureCall';
import type { IntegrationsState } from './integrationsState';

export const ADDING_KEY = 'source';
export const signingInKey = (serverId: string) => `oauth:${serverId}`;

/** All tries to add the same source: what the server has made in one of them is not made again. */
interface SourceAttempt extends CreationAttempts {
  /** By which an MCP server is known again. */
  slug: string;
  serverId?: string;
}

export const newSourceAttempt = (): SourceAttempt => ({
  slug: `integration-${newClientId().slice(0, 8)}`,
});

export function createSourceActions(state: IntegrationsState) {
  const { act, change, retryRefresh } = state;

  const authorizeMcp = (serverId: string): Promise<boolean> => {
    const busyKey = signingInKey(serverId);
    const fallback = t('Could not start MCP OAuth');
    const action = { busyKey, errorField: 'serversError', fallback } as const;
    return act(action, async ({ call, isCurrent }) => {
      const start = await call('mcp/oauth/begin', { serverId });
      if (!isCurrent()) return;
      // The return from the browser loads anew.
      if (start.status === 'authorization_required')
        await openExternalAddress(start.authorizationUrl);
      else await retryRefresh();
    });
  };

  return {
    authorizeMcp,

    /** Adds it to all bots, or an MCP server to the given one. True once it is there. */
    async addSource(
      form: ToolSourceForm,
      attempt: SourceAttempt,
      botId?: string,
    ): Promise<boolean> {
      const fallback = t('Could not add source');
      const action = { busyKey: ADDING_KEY, errorField: 'addError', fallback } as const;
      return act(action, async ({ call }) => {
        if (isOwnMcpServer(form, botId)) await createServer(call, form, attempt, botId);
        else await installSource(call, form, attempt);
      });
    },

    /** Shows what was added, and asks for its sign-in where it has one. */
    async showAdded({ auth }: ToolSourceForm, { serverId }: SourceAttempt): Promise<void> {
      await retryRefresh();
      if (auth !== 'oauth' || !serverId) return;
      change({ newServerId: serverId });
      await authorizeMcp(serverId);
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
  const isSame = ({ kind, source }: CapabilityInstall) =>
    kind === input.kind && source === input.source;
  await createOnce<CapabilityInstall, CapabilityInstall>(attempt, {
    list: async () => (await call('capabilities/list')).filter(isSame),
    create: () => call('capabilities/install', input),
  });
}

async function createServer(
  call: typeof rpc,
  form: ToolSourceForm,
  attempt: SourceAttempt,
  botId?: string,
) {
  const findMade = async () =>
    (await call('mcp/servers/list')).find(({ slug }) => slug === attempt.slug);
  const create = () =>
    call('mcp/servers/create', mcpServerInput(form, attempt.slug, botId)).catch(async (error) => {
      // Its answer may be lost, and a request that was sent again be refused.
      const made = await findMade().catch(() => undefined);
      if (made) return made;
      throw error;
    });
  const server = (await findMade()) ?? (await create());
  attempt.serverId = server.id;
  // Some servers give a new one to all bots first. Until this is done, it is not what was asked for.
  if (botId && server.allBots)
    await call('mcp/servers/agents', { id: server.id, allBots: false, botIds: [botId] });
}
