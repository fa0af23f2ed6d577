import * as v from 'valibot';
import { trimmedText } from '../shared/fields';
import { WebAddress } from '../shared/webAddress';

/** Error code: the app doesn't support the shared sign-in. */
export const CONNECTOR_AUTH_UNAVAILABLE = 'CONNECTOR_AUTH_UNAVAILABLE';
/** Error code: the MCP server requires an OAuth client id. */
export const MCP_OAUTH_CLIENT_REQUIRED = 'MCP_OAUTH_CLIENT_REQUIRED';

/** Services through which external apps are connected. */
export const IntegrationProviderIdSchema = v.picklist(['composio', 'pipedream']);
export type IntegrationProviderId = v.InferInput<typeof IntegrationProviderIdSchema>;

export const IntegrationProviderConfigSchema = v.variant('provider', [
  v.object({
    provider: v.literal('composio'),
    apiKey: trimmedText(1, 16_384),
  }),
  v.object({
    provider: v.literal('pipedream'),
    clientId: trimmedText(1, 512),
    clientSecret: trimmedText(1, 16_384),
    projectId: trimmedText(1, 512),
    environment: v.optional(v.picklist(['production', 'development']), 'production'),
  }),
]);
export type IntegrationProviderConfig = v.InferInput<typeof IntegrationProviderConfigSchema>;

export const IntegrationSetupStateSchema = v.object({
  /** Whether the signed-in user can change the configuration. */
  canConfigure: v.boolean(),
  needsSetup: v.boolean(),
  webUrl: WebAddress,
  providers: v.array(v.object({ id: IntegrationProviderIdSchema, configured: v.boolean() })),
});
export type IntegrationSetupState = v.InferInput<typeof IntegrationSetupStateSchema>;
