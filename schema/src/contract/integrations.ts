/*
 * Declares the oRPC contracts for plugins, installed capabilities, MCP servers, external accounts,
 * chat apps and code hosts. Nested groups become segments of the procedure name, as in
 * `mcp/servers/create`. Defaults are applied while parsing, so a handler receives `''` for an
 * omitted marketplace query, not undefined. Flows with several steps are joined by ids that the
 * client passes back: `mcp.oauth.begin` can return a `sessionId` for `complete`, and
 * `connections.begin` returns the `connectionId` that `complete`, `rename` and `revoke` take.
 */
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  MessagingAgentConnectionSchema,
  MessagingChannelMembershipSchema,
  MessagingInstallationsStatusSchema,
  MessagingLinkedIdentitySchema,
  MessagingStatusSchema,
} from '../integrations/chatApps';
import {
  CodeHostConnectInputSchema,
  CodeHostConnectionSchema,
  CodeHostStatusSchema,
} from '../integrations/codeHost';
import {
  BotMcpServerSchema,
  CapabilityInstallSchema,
  ConnectionCatalogItemSchema,
  ConnectionSchema,
  McpServerConfigInput,
  McpServerSchema,
} from '../integrations/connection';
import {
  IntegrationProviderConfigSchema,
  IntegrationSetupStateSchema,
} from '../integrations/connectors';
import { mcpOauthDeliverySchema } from '../integrations/mcpTransport';
import {
  IntegrationCatalogResultSchema,
  PluginDigest,
  PluginMarketplaceCatalogSchema,
  PluginPartSchema,
  PluginPreviewSchema,
  PluginSubmissionReviewSchema,
  PluginSubmissionSchema,
  PluginSubmissionStatusSchema,
} from '../integrations/plugins';
import { CONNECTION_LABEL_MAX_LENGTH } from '../models/modelConnection';
import { Id, listOf, text, trimmedText } from '../shared/fields';
import { WebAddress } from '../shared/webAddress';
import { botInput, idInput, ok } from './replies';

/** The plugin marketplace, and the review of submissions. @internal */
export const marketplace = {
  catalog: oc
    .input(v.object({ query: v.optional(trimmedText(0, 200), '') }))
    .output(PluginMarketplaceCatalogSchema),
  submissions: oc
    .input(v.object({ status: v.optional(PluginSubmissionStatusSchema, 'pending') }))
    .output(v.array(PluginSubmissionSchema)),
  review: oc.input(PluginSubmissionReviewSchema).output(PluginSubmissionSchema),
};

/**
 * Shared by `install` and `pluginPreview`, so that a source which can be previewed is not refused
 * for its length on installation. It must have between 1 and 2048 characters. Its format is not
 * checked here, since the same field serves all five kinds of capability.
 */
const PluginSource = text(1, 2048);

/**
 * One flat shape serves all kinds, so the schema does not tie the plugin fields to `kind`: a
 * handler can't infer from a parsed input that `pluginDigest` is present for a plugin. An omitted
 * `config` arrives as `{}`, while an omitted `credential` stays undefined and differs from an
 * empty string, which is also accepted. `pluginParts` needs at least one part if given, whereas
 * the `pluginParts` procedure accepts an empty list for an existing install and may then reply
 * with a null `install`.
 */
const InstallCapabilityInput = v.object({
  kind: v.picklist(['skill', 'plugin', 'mcp', 'api', 'graphql']),
  name: text(1, 120),
  source: PluginSource,
  config: v.optional(v.record(v.string(), v.unknown()), {}),
  credential: v.optional(text(0, 16_384)),
  pluginDigest: v.optional(PluginDigest),
  pluginParts: v.optional(listOf(PluginPartSchema, 1, 2)),
});

/** Installed skills, plugins, MCP servers and other tool sources. @internal */
export const capabilities = {
  list: oc.output(v.array(CapabilityInstallSchema)),
  catalogSearch: oc
    .input(
      v.object({
        query: v.optional(trimmedText(0, 253), ''),
        usePublicCatalog: v.optional(v.boolean(), false),
      }),
    )
    .output(v.object({ enabled: v.boolean(), results: v.array(IntegrationCatalogResultSchema) })),
  install: oc.input(InstallCapabilityInput).output(CapabilityInstallSchema),
  pluginParts: oc
    .input(v.object({ id: Id, parts: listOf(PluginPartSchema, 0, 2) }))
    .output(v.object({ install: v.nullable(CapabilityInstallSchema) })),
  pluginPreview: oc.input(v.object({ source: PluginSource })).output(PluginPreviewSchema),
  remove: oc.input(idInput).output(ok),
};

/**
 * Identifies a request by the pair of bot and server, with the thread as optional context.
 * `approve` and `dismiss` take the same input, so a client can answer with either from the same
 * data. They differ in their reply: approving returns the assignment, dismissing only confirms.
 */
const McpRequestInput = v.object({ botId: Id, serverId: Id, threadId: v.optional(Id) });

/**
 * Carries the list of assignments for one bot in a single request, and an empty list is valid. The
 * defaults apply to each entry: `{ serverId: 's' }` is parsed to `allowAllTools: true` with
 * `allowedTools: []`. Sending `allowedTools` alone does not change the flag, which still becomes
 * true, so a client that wants a restricted list has to send `allowAllTools: false` with it. The
 * list holds up to 500 names of at most 200 characters.
 */
const ReplaceMcpAssignmentsInput = v.object({
  botId: Id,
  assignments: v.array(
    v.object({
      serverId: Id,
      allowAllTools: v.optional(v.boolean(), true),
      allowedTools: v.optional(listOf(text(1, 200), 0, 500), []),
    }),
  ),
});

/**
 * `status` selects the shape of the reply. Only `authorization_required` has a session and an
 * address to open, and the client later hands that `sessionId` to `complete` together with `code`
 * and `state`. The other two outcomes carry no further data and share one member, so callers must
 * check `status` before reading `sessionId` or `authorizationUrl`. A new outcome with data of its
 * own needs its own member, because the variant picks the member by this field.
 */
const McpOauthStart = v.variant('status', [
  v.object({
    status: v.literal('authorization_required'),
    sessionId: Id,
    authorizationUrl: WebAddress,
    launchUrl: v.optional(WebAddress),
  }),
  v.object({ status: v.picklist(['already_connected', 'authorization_not_requested']) }),
]);

/** MCP servers, their authorization, and the bots that may use them. @internal */
export const mcp = {
  servers: {
    list: oc.output(v.array(McpServerSchema)),
    create: oc
      .input(v.intersect([McpServerConfigInput, v.object({ botId: v.optional(Id) })]))
      .output(McpServerSchema),
    update: oc
      .input(
        v.union([
          v.object({ id: Id, config: McpServerConfigInput }),
          v.object({ id: Id, secret: text(1, 16_384) }),
        ]),
      )
      .output(McpServerSchema),
    remove: oc.input(idInput).output(ok),
    test: oc.input(idInput).output(McpServerSchema),
    agents: oc
      .input(v.object({ id: Id, allBots: v.boolean(), botIds: v.optional(listOf(Id, 0, 500), []) }))
      .output(v.object({ server: McpServerSchema, assignments: v.array(BotMcpServerSchema) })),
  },
  assignments: {
    list: oc.input(botInput).output(v.array(BotMcpServerSchema)),
    all: oc.output(v.array(BotMcpServerSchema)),
    approve: oc.input(McpRequestInput).output(BotMcpServerSchema),
    dismiss: oc.input(McpRequestInput).output(ok),
    replace: oc.input(ReplaceMcpAssignmentsInput).output(v.array(BotMcpServerSchema)),
  },
  oauth: {
    begin: oc
      .input(
        v.object({
          serverId: Id,
          redirectUri: v.optional(WebAddress),
          delivery: v.optional(mcpOauthDeliverySchema),
        }),
      )
      .output(McpOauthStart),
    complete: oc.input(v.object({ sessionId: Id, code: text(1), state: text(1) })).output(ok),
    disconnect: oc.input(v.object({ serverId: Id })).output(ok),
  },
};

/** Providers for connecting external apps. @internal */
export const integrationSetup = {
  get: oc.output(IntegrationSetupStateSchema),
  save: oc.input(IntegrationProviderConfigSchema).output(ok),
};

/** Accounts in external apps. @internal */
export const connections = {
  catalog: oc
    .input(v.object({ query: v.optional(v.string()), connectorId: v.optional(v.string()) }))
    .output(v.array(ConnectionCatalogItemSchema)),
  list: oc.output(v.array(ConnectionSchema)),
  begin: oc
    .input(
      v.object({
        connectorId: v.optional(v.string(), 'composio'),
        provider: v.string(),
        displayName: v.string(),
      }),
    )
    // Null if no authorization is required.
    .output(v.object({ connectionId: Id, authorizationUrl: v.nullable(v.string()) })),
  /** Returns the current state. Poll until the account is connected. */
  complete: oc
    .input(v.object({ connectionId: Id, code: v.optional(v.string()) }))
    .output(ConnectionSchema),
  rename: oc
    .input(v.object({ connectionId: Id, displayName: trimmedText(1, CONNECTION_LABEL_MAX_LENGTH) }))
    .output(ConnectionSchema),
  revoke: oc.input(v.object({ connectionId: Id })).output(ok),
  tools: oc
    .input(v.object({ connectorId: v.string(), provider: v.string() }))
    .output(v.array(v.object({ name: v.string(), description: v.string() }))),
};

/** Access to bots from external chat apps. @internal */
export const messaging = {
  installations: {
    list: oc.output(MessagingInstallationsStatusSchema),
    start: oc.input(v.object({ botId: v.optional(Id) })).output(v.object({ url: v.string() })),
    complete: oc.input(v.object({ state: text(0, 64), code: text(0, 4096) })).output(ok),
    remove: oc.input(idInput).output(ok),
  },
  status: oc.output(MessagingStatusSchema),
  link: {
    start: oc.input(botInput).output(v.object({ code: v.string(), expiresAt: v.string() })),
  },
  identities: {
    setBot: oc.input(v.object({ identityId: Id, botId: Id })).output(MessagingLinkedIdentitySchema),
    unlink: oc.input(v.object({ identityId: Id })).output(ok),
  },
  channels: {
    list: oc.output(v.array(MessagingChannelMembershipSchema)),
    respond: oc
      .input(v.object({ membershipId: Id, accept: v.boolean() }))
      .output(MessagingChannelMembershipSchema),
    leave: oc.input(v.object({ membershipId: Id })).output(ok),
  },
  connections: {
    list: oc.output(v.array(MessagingAgentConnectionSchema)),
    respond: oc
      .input(v.object({ connectionId: Id, accept: v.boolean() }))
      .output(MessagingAgentConnectionSchema),
    revoke: oc.input(v.object({ connectionId: Id })).output(ok),
  },
};

/** @internal */
export const codeHost = {
  status: oc.input(botInput).output(CodeHostStatusSchema),
  connect: oc.input(CodeHostConnectInputSchema).output(CodeHostConnectionSchema),
};
