/*
 * Describes what a bot can reach outside the app: connected accounts, installed capabilities and
 * MCP servers, with the rules for approving actions. MCP servers have two separate shapes. The
 * input schema takes secrets, variables and headers with their values, while the schema of a
 * stored server has flags and names in their place. The input is a union by `transport`, whose
 * variants share the server fields and most OAuth client fields.
 */
import * as v from 'valibot';
import { Id, listOf, text, trimmedText, wholeNumber } from '../shared/fields';
import { WebAddress } from '../shared/webAddress';
import { SpaceAvailabilitySchema } from '../skills/skill';
import { MCP_OAUTH_CLIENT_REQUIRED } from './connectors';
import {
  McpEnvName,
  McpHeadersSchema,
  McpRemoteEndpointSchema,
  McpStdioFilesSchema,
  McpTransportSchema,
  parseMcpOAuthAuthorizationParams,
} from './mcpTransport';

/** A connected account in an external app. */
export const ConnectionSchema = v.object({
  id: Id,
  connectorId: v.string(),
  provider: v.string(),
  displayName: v.string(),
  status: v.picklist(['pending', 'connected', 'revoked', 'error']),
  capabilities: v.array(v.string()),
  createdAt: v.string(),
});
export type Connection = v.InferInput<typeof ConnectionSchema>;

/** An app that can be connected. */
export const ConnectionCatalogItemSchema = v.object({
  connectorId: v.string(),
  slug: v.string(),
  name: v.string(),
  logo: v.nullable(v.string()),
  connected: v.boolean(),
  /** The app requires no sign-in. */
  noAuth: v.boolean(),
});
export type ConnectionCatalogItem = v.InferInput<typeof ConnectionCatalogItemSchema>;

/**
 * The meaning of `matchValue` depends on `matchKind`. The schema accepts any string and does not
 * check that the two fit together.
 */
export const ActionApprovalRuleSchema = v.object({
  id: Id,
  effect: v.picklist(['always_allow', 'require_approval', 'deny']),
  matchKind: v.picklist(['tool', 'connector', 'category', 'site']),
  matchValue: v.string(),
  createdAt: v.string(),
});
export type ActionApprovalRule = v.InferInput<typeof ActionApprovalRuleSchema>;

export const ApprovalModeSchema = v.picklist(['never', 'auto', 'ask']);
export type ApprovalMode = v.InferInput<typeof ApprovalModeSchema>;

/** Settings for the automatic review of a bot's actions. */
export const ActionAutoReviewSettingsSchema = v.object({
  mode: ApprovalModeSchema,
  enabled: v.boolean(),
  checkerAvailable: v.boolean(),
  skipApprovals: v.boolean(),
});
/**
 * The mode and the three flags are checked separately, so every combination of them passes.
 */
export type ActionAutoReviewSettings = v.InferInput<typeof ActionAutoReviewSettingsSchema>;

/** An installed skill, plugin or tool source. */
export const CapabilityInstallSchema = v.object({
  id: Id,
  kind: v.picklist(['skill', 'plugin', 'mcp', 'api', 'graphql', 'connection']),
  name: v.string(),
  source: v.string(),
  version: v.nullable(v.string()),
  digest: v.nullable(v.string()),
  secretConfigured: v.boolean(),
  config: v.record(v.string(), v.unknown()),
  availability: v.optional(SpaceAvailabilitySchema),
  createdAt: v.string(),
});
/**
 * The values in `config` are unknown and must be narrowed before use. `version` and `digest` must
 * be present, even if null, whereas `availability` can be absent.
 */
export type CapabilityInstall = v.InferInput<typeof CapabilityInstallSchema>;

/**
 * Turns the throwing parser into the boolean that `v.check` expects. The parsed result is
 * discarded, so the field keeps its trimmed text.
 */
function leavesFlowParameters(query: string) {
  try {
    parseMcpOAuthAuthorizationParams(query);
    return true;
  } catch {
    // Every exception ends here, so a query that the parser refuses for another reason gets the
    // same message about the flow's own parameters.
    return false;
  }
}

/**
 * A slug has 1 to 64 characters: a lowercase letter or digit, then up to 63 that can also be "-"
 * or "_". So `git-hub_2` passes, while `-git` and `Git` do not. `verbatimResults`,
 * `clearCredential` and `secret` have no default, so an absent value remains distinct from false
 * or an empty text.
 */
const mcpServerFields = {
  slug: v.pipe(v.string(), v.regex(/^[a-z\d][a-z\d_-]{0,63}$/)),
  name: trimmedText(1, 120),
  description: v.optional(text(0, 2000), ''),
  enabled: v.optional(v.boolean(), true),
  /** Passes tool results to the model without shortening them. */
  verbatimResults: v.optional(v.boolean()),
  clearCredential: v.optional(v.boolean()),
  secret: v.optional(text(0, 16_384)),
};
/**
 * Shared by both transports. `clientSecret` can be absent but not empty, while `scope` and
 * `authorizationParams` can be empty. The parameters are trimmed before they are checked.
 */
const oauthClientFields = {
  clientId: trimmedText(1, 512),
  clientSecret: v.optional(text(1, 4096)),
  scope: v.optional(trimmedText(0, 2000)),
  authorizationParams: v.optional(
    v.pipe(
      trimmedText(0, 1000),
      v.check(
        leavesFlowParameters,
        "Extra authorization parameters cannot set the OAuth flow's own parameters",
      ),
    ),
  ),
};

/** Configuration of an MCP server: either remote or a local command. */
export const McpServerConfigInput = v.variant('transport', [
  v.object({
    ...mcpServerFields,
    transport: v.picklist(['streamable_http', 'sse']),
    endpoint: McpRemoteEndpointSchema,
    headers: v.optional(McpHeadersSchema, {}),
    oauthClient: v.nullish(v.object(oauthClientFields)),
  }),
  v.object({
    ...mcpServerFields,
    transport: v.literal('stdio'),
    command: text(1, 512),
    args: v.optional(listOf(text(0, 2048), 0, 64), []),
    env: v.optional(
      v.pipe(
        v.record(McpEnvName, text(0, 4096)),
        v.maxEntries(32, 'At most 32 environment variables are allowed'),
      ),
      {},
    ),
    files: v.optional(McpStdioFilesSchema),
    oauthClient: v.nullish(
      v.object({ ...oauthClientFields, authorizationServer: McpRemoteEndpointSchema }),
    ),
  }),
]);
/**
 * The transport decides which fields are kept: a `command` sent with 'sse' is dropped, since
 * `v.object` removes unknown keys. An OAuth client of a 'stdio' server must name its
 * `authorizationServer`, as that variant has no `endpoint`. Fields with defaults, such as `args`
 * and `env`, are optional in this type but present after parsing.
 */
export type McpServerConfigInput = v.InferInput<typeof McpServerConfigInput>;

/**
 * Distinguish null from 0 in `toolCount`: both pass, and a plain truthiness test would treat them
 * alike. `code` identifies one particular problem, so callers need not interpret `message`. It can
 * be null or absent.
 */
export const McpServerHealthSchema = v.object({
  status: v.picklist(['unknown', 'installing', 'ok', 'error']),
  message: v.nullable(v.string()),
  code: v.nullish(v.literal(MCP_OAUTH_CLIENT_REQUIRED)),
  toolCount: v.nullable(wholeNumber(0)),
  checkedAt: v.nullable(v.string()),
});
export type McpServerHealth = v.InferInput<typeof McpServerHealthSchema>;

/** An MCP server. For variables, files and headers, only the names are returned. */
export const McpServerSchema = v.object({
  id: Id,
  spaceId: Id,
  installId: v.nullish(Id),
  slug: v.string(),
  name: v.string(),
  description: v.string(),
  transport: McpTransportSchema,
  endpoint: v.nullable(WebAddress),
  command: v.nullable(v.string()),
  hasArgs: v.boolean(),
  envKeys: v.array(v.string()),
  fileKeys: v.array(v.string()),
  headerKeys: v.array(v.string()),
  hasSecret: v.boolean(),
  oauthStatus: v.picklist(['none', 'connected', 'reconnect']),
  oauthClientId: v.nullable(v.string()),
  health: McpServerHealthSchema,
  enabled: v.boolean(),
  verbatimResults: v.optional(v.boolean(), false),
  /** Incremented by every change. */
  revision: wholeNumber(1),
  availability: v.optional(SpaceAvailabilitySchema),
  allBots: v.optional(v.boolean()),
  createdAt: v.string(),
  updatedAt: v.string(),
});
/**
 * One flat shape serves all transports. `endpoint` and `command` are both nullable, and the schema
 * does not check that they match `transport`. `verbatimResults` is optional in this type, but
 * parsing sets it to false if absent.
 */
export type McpServer = v.InferInput<typeof McpServerSchema>;

/** Access of a bot to an MCP server. */
export const BotMcpServerSchema = v.object({
  id: Id,
  botId: Id,
  serverId: Id,
  allowAllTools: v.boolean(),
  allowedTools: v.array(text(1, 200)),
  createdAt: v.string(),
  updatedAt: v.string(),
});
/**
 * `allowedTools` is required even if `allowAllTools` is true, and it can be empty in either case.
 */
export type BotMcpServer = v.InferInput<typeof BotMcpServerSchema>;
