/**
 * Recognizes two Cloudflare model providers and checks the ids needed to reach them.
 * `cloudflareModelRouting` applies the rule of the provider, and every id passes through
 * `cloudflareGatewayRoutingId`, so an invalid id counts as missing.
 */
export const CLOUDFLARE_AI_GATEWAY_PROVIDER_ID = 'cloudflare-ai-gateway';
export const CLOUDFLARE_AI_GATEWAY_CONFIG_MESSAGE =
  'Cloudflare AI Gateway needs an account ID and a gateway ID.';
export const CLOUDFLARE_WORKERS_AI_PROVIDER_ID = 'cloudflare-workers-ai';
export const CLOUDFLARE_WORKERS_AI_CONFIG_MESSAGE = 'Cloudflare Workers AI needs an account ID.';

export const isCloudflareAiGatewayProvider = (provider: string) =>
  provider === CLOUDFLARE_AI_GATEWAY_PROVIDER_ID;
export const isCloudflareModelProvider = (provider: string) =>
  isCloudflareAiGatewayProvider(provider) || provider === CLOUDFLARE_WORKERS_AI_PROVIDER_ID;

/**
 * Any other provider gets the gateway text, so check with `isCloudflareModelProvider` first.
 */
export const cloudflareModelConfigMessage = (provider: string) =>
  provider === CLOUDFLARE_WORKERS_AI_PROVIDER_ID
    ? CLOUDFLARE_WORKERS_AI_CONFIG_MESSAGE
    : CLOUDFLARE_AI_GATEWAY_CONFIG_MESSAGE;

/** Trims an account or gateway id. Returns undefined if it is invalid. */
export function cloudflareGatewayRoutingId(id?: string): string | undefined {
  const trimmed = id?.trim() ?? '';
  // " acc_1 " gives "acc_1", while "a/b", an empty id and one above 64 characters give undefined.
  return /^[\w-]{1,64}$/.test(trimmed) ? trimmed : undefined;
}

interface RoutingIds {
  accountId?: string | undefined;
  gatewayId?: string | undefined;
}

export function cloudflareGatewayRouting(ids: RoutingIds) {
  const accountId = cloudflareGatewayRoutingId(ids.accountId);
  const gatewayId = cloudflareGatewayRoutingId(ids.gatewayId);
  // One valid id isn't enough: the result has both or is undefined.
  return accountId && gatewayId ? { accountId, gatewayId } : undefined;
}

/** Account ids that a gateway requires, or undefined if one is missing. */
export function cloudflareModelRouting({
  provider,
  ...ids
}: RoutingIds & { provider: string }): { accountId: string; gatewayId?: string } | undefined {
  if (isCloudflareAiGatewayProvider(provider)) return cloudflareGatewayRouting(ids);
  const accountId = cloudflareGatewayRoutingId(ids.accountId);
  // A gateway id is ignored here, and an unrelated provider gets undefined even with a valid
  // account id.
  return provider === CLOUDFLARE_WORKERS_AI_PROVIDER_ID && accountId ? { accountId } : undefined;
}
