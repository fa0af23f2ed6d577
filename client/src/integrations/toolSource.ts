/*
 * Turns the form for a tool source into one of two requests: toolSourceInput installs a
 * capability, and mcpServerInput creates an MCP server. isOwnMcpServer tells which forms need the
 * second, and toolSourceProblem uses it to apply the stricter checks to them. Both requests take
 * the name and the key from the same helpers, so they agree on trimming, fallbacks and when a key
 * is left out.
 */
import { t } from '@wemblix/i18n';
import type { ProcedureInput } from '@wemblix/schema/contract';
import { McpHeadersSchema, McpRemoteEndpointSchema } from '@wemblix/schema/integrations';
import { TREG_MCP_URL } from '@wemblix/schema/shared';
import * as v from 'valibot';

// Tools that aren't in a catalog: the user enters their URL and credentials.

export type ToolSourceKind = 'mcp' | 'api' | 'graphql' | 'executor' | 'treg';
export type ToolSourceAuth = 'none' | 'bearer' | 'header' | 'oauth';

export interface ToolSourceForm {
  kind: ToolSourceKind;
  name: string;
  endpoint: string;
  auth: ToolSourceAuth;
  /** The header that contains the API key. */
  headerName: string;
  /**
   * May hold text left over from another choice of auth, so read it through sourceCredential.
   */
  credential: string;
}

/**
 * A kind that isn't in the name table starts with an empty name, which sourceName later replaces.
 */
export const emptyToolSourceForm = (kind: ToolSourceKind): ToolSourceForm => ({
  kind,
  name: { treg: 'Treg', executor: 'Executor' }[kind as string] ?? '',
  endpoint: kind === 'treg' ? TREG_MCP_URL : '',
  auth: kind === 'treg' || kind === 'executor' ? 'bearer' : 'none',
  headerName: 'x-api-key',
  credential: '',
});

/**
 * Falls back from the typed name to a fixed one for the kind, and then to the translated general
 * one. For example, "mcp" with the name " " becomes "Custom connector".
 */
function sourceName({ kind, name }: ToolSourceForm): string {
  if (name.trim()) return name.trim();
  if (kind === 'graphql') return 'GraphQL';
  return emptyToolSourceForm(kind).name || t('Custom connector');
}

/** Only MCP servers can have an OAuth sign-in, or belong to a single bot. */
export const isOwnMcpServer = ({ kind, auth }: ToolSourceForm, botId?: string): boolean =>
  auth === 'oauth' || (kind === 'mcp' && Boolean(botId));

/**
 * A blank key becomes undefined rather than "", so that the requests omit the field.
 */
const sourceCredential = ({ auth, credential }: ToolSourceForm): string | undefined =>
  auth === 'bearer' || auth === 'header' ? credential.trim() || undefined : undefined;

/** The request that adds a source of tools. */
export function toolSourceInput(form: ToolSourceForm): ProcedureInput<'capabilities/install'> {
  const { kind, auth, headerName, endpoint } = form;
  // The empty object for "graphql" matters: it isn't nullish, so no preset is added. "mcp" and
  // "executor" aren't in the table and get the preset "custom".
  const preset = { treg: { preset: 'treg' }, api: { openApi: true }, graphql: {} }[kind as string];
  const credential = sourceCredential(form);
  // This request has no OAuth: that choice would be sent as "none", which is why isOwnMcpServer
  // has to be asked first.
  return {
    kind: kind === 'api' || kind === 'graphql' ? kind : 'mcp',
    name: sourceName(form),
    source: endpoint.trim(),
    ...(credential && { credential }),
    config: {
      ...(preset ?? { preset: 'custom' }),
      auth:
        auth === 'header'
          ? { type: 'header', name: headerName.trim() }
          : { type: auth === 'bearer' ? 'bearer' : 'none' },
    },
  };
}

/**
 * Without a key there is no header at all. A blank header name means "Authorization", with the key
 * as the whole value and no "Bearer" prefix.
 */
function serverHeaders(form: ToolSourceForm): Record<string, string> | undefined {
  const credential = sourceCredential(form);
  return form.auth === 'header' && credential
    ? { [form.headerName.trim() || 'Authorization']: credential }
    : undefined;
}

/** The request that adds an MCP server. */
export function mcpServerInput(
  form: ToolSourceForm,
  slug: string,
  botId?: string,
): ProcedureInput<'mcp/servers/create'> {
  const { auth, endpoint } = form;
  const credential = sourceCredential(form);
  const headers = serverHeaders(form);
  // At most one of secret and headers is set, since they depend on different values of auth.
  return {
    slug,
    name: sourceName(form),
    transport: 'streamable_http',
    endpoint: endpoint.trim(),
    ...(auth === 'bearer' && credential && { secret: credential }),
    ...(headers && { headers }),
    ...(botId && { botId }),
  };
}

/** Returns why the server would refuse the source. Its own response doesn't say so. */
export function toolSourceProblem(form: ToolSourceForm, botId?: string): string | undefined {
  const endpoint = form.endpoint.trim();
  const isOwn = isOwnMcpServer(form, botId);
  if (!endpoint || (isOwn && !v.is(McpRemoteEndpointSchema, endpoint)))
    return t('Use an http or https URL');
  // Headers exist once a key is entered, so an invalid header name isn't reported before that.
  const isRefused = isOwn && !v.is(McpHeadersSchema, serverHeaders(form) ?? {});
  return isRefused ? 'Invalid custom headers' : undefined;
}
