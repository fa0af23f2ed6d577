/*
 * Defines the data exchanged about plugins: previews, marketplace entries, public submissions and
 * claims, their review, and catalog results for external services. Data that users type is
 * trimmed, limited in length and checked, with addresses passing through `PublicHttpsUrlSchema`.
 * Previews, listings and stored submissions mostly use plain strings, so parsing them doesn't
 * prove that an address in them is valid. The two public forms share the fields in `makerFields`.
 */
import * as v from 'valibot';
import { EmailAddress, Id, trimmedText, wholeNumber } from '../shared/fields';
import { isPlainHttps, MAX_PUBLIC_URL_LENGTH } from '../shared/webAddress';

/**
 * An absent `files` is accepted and differs from an empty list, so code that reads it must handle
 * both.
 */
export const PluginPreviewSkillSchema = v.object({
  name: v.string(),
  description: v.string(),
  files: v.optional(v.array(v.string())),
});
export type PluginPreviewSkill = v.InferInput<typeof PluginPreviewSkillSchema>;

/**
 * Only remote transports are possible here. A stdio server has no place in this list, but
 * `PluginPreviewSkippedSchema` has a kind for it. `endpoint` is any string and isn't checked as a
 * URL.
 */
export const PluginPreviewMcpServerSchema = v.object({
  name: v.string(),
  transport: v.picklist(['streamable_http', 'sse']),
  endpoint: v.string(),
  staticHeaderKeys: v.array(v.string()),
});
export type PluginPreviewMcpServer = v.InferInput<typeof PluginPreviewMcpServerSchema>;

/** A part of a plugin that can't be installed. */
export const PluginPreviewSkippedSchema = v.object({
  kind: v.picklist([
    'mcp_stdio',
    'mcp_invalid',
    'skill_invalid',
    'editor_only',
    'unsupported_transport',
    'unsupported_field',
  ]),
  name: v.string(),
  reason: v.string(),
});
export type PluginPreviewSkipped = v.InferInput<typeof PluginPreviewSkippedSchema>;

/** @internal */
export const PluginDigest = v.pipe(v.string(), v.regex(/^sha256:[\da-f]{64}$/));

/** The parts that a plugin installs. */
export const PluginPreviewSchema = v.object({
  format: v.picklist(['agent-plugins', 'cursor', 'grok']),
  name: v.string(),
  version: v.nullable(v.string()),
  description: v.string(),
  author: v.nullable(v.string()),
  homepage: v.nullable(v.string()),
  repository: v.nullable(v.string()),
  license: v.nullable(v.string()),
  keywords: v.array(v.string()),
  /** Commit of the previewed version. */
  resolvedSha: v.pipe(v.string(), v.regex(/^[\da-f]{40}$/)),
  pinnedSource: v.optional(v.string()),
  installedSource: v.optional(v.string()),
  digest: PluginDigest,
  skills: v.array(PluginPreviewSkillSchema),
  mcpServers: v.array(PluginPreviewMcpServerSchema),
  skipped: v.array(PluginPreviewSkippedSchema),
  builtinNames: v.optional(v.array(v.string())),
});
export type PluginPreview = v.InferInput<typeof PluginPreviewSchema>;

export const PluginPartSchema = v.picklist(['connector', 'skills']);
export type PluginPart = v.InferInput<typeof PluginPartSchema>;

/**
 * Nullable fields must be present, even if their value is null. Only `recommended` can be left
 * out.
 */
export const PluginMarketplaceEntrySchema = v.object({
  id: v.string(),
  name: v.string(),
  displayName: v.string(),
  description: v.string(),
  keywords: v.array(v.string()),
  category: v.nullable(v.string()),
  logo: v.nullable(v.string()),
  homepage: v.nullable(v.string()),
  domains: v.array(v.string()),
  registry: v.string(),
  source: v.string(),
  installedSource: v.string(),
  hasConnector: v.boolean(),
  skillCount: wholeNumber(0),
  recommended: v.optional(v.boolean()),
});
export type PluginMarketplaceEntry = v.InferInput<typeof PluginMarketplaceEntrySchema>;

/**
 * The catalog can be incomplete: a registry that fails is named next to the entries instead of
 * making the whole result invalid.
 */
export const PluginMarketplaceCatalogSchema = v.object({
  entries: v.array(PluginMarketplaceEntrySchema),
  /** Registries that could not be reached. */
  unavailableRegistries: v.array(v.string()),
  skippedEntries: wholeNumber(0),
});
export type PluginMarketplaceCatalog = v.InferInput<typeof PluginMarketplaceCatalogSchema>;

// Public forms for submitting a plugin, or for claiming the page of an integration.

export const PLUGIN_SUBMISSIONS_PATH = '/api/v1/plugin-submissions';
export const INTEGRATION_CLAIMS_PATH = '/api/v1/integration-claims';
export const INTEGRATION_CLAIM_CONFIRM_PATH = '/api/v1/integration-claims/confirm';

/**
 * Accepts addresses without a scheme. Credentials are rejected, since reviewers open the address.
 */
export const PublicHttpsUrlSchema = v.pipe(
  v.string(),
  v.trim(),
  v.transform((typed) => (/^[a-z][a-z\d+.-]*:\/\//i.test(typed) ? typed : `https://${typed}`)),
  v.check(
    (address) =>
      address.length <= MAX_PUBLIC_URL_LENGTH &&
      address.startsWith('https://') &&
      isPlainHttps(address),
    'Use an https:// URL',
  ),
);

/**
 * Spread into both public forms, so a change here affects submissions and claims alike. The email
 * is limited to 254 characters before its format is checked, and the minimum of 0 leaves an empty
 * one to the format check.
 */
const makerFields = {
  email: v.pipe(trimmedText(0, 254), EmailAddress),
  name: trimmedText(1, 80),
};

/**
 * The logo and source addresses are required, but the website can be left out. If it is present,
 * it must pass the same check, so an empty string is refused. `tested` accepts only true, so a
 * form without the confirmation fails.
 */
export const PluginSubmissionInputSchema = v.object({
  ...makerFields,
  website: v.optional(PublicHttpsUrlSchema),
  logo: PublicHttpsUrlSchema,
  source: PublicHttpsUrlSchema,
  description: trimmedText(1, 2000),
  /** How the developer has tested the plugin. */
  testing: trimmedText(1, 4000),
  tested: v.literal(true),
});
export type PluginSubmissionInput = v.InferInput<typeof PluginSubmissionInputSchema>;

/**
 * `claim` isn't trimmed: "my-app" passes, but "My-App" or "my-app " is refused. Unlike in a
 * submission, the website is required.
 */
export const IntegrationClaimInputSchema = v.object({
  claim: v.pipe(v.string(), v.regex(/^[a-z\d-]{1,100}$/, "Use the page's URL slug")),
  ...makerFields,
  website: PublicHttpsUrlSchema,
});
export type IntegrationClaimInput = v.InferInput<typeof IntegrationClaimInputSchema>;

export const IntegrationClaimSchema = v.object({ slug: v.string(), website: v.string() });
export type IntegrationClaim = v.InferInput<typeof IntegrationClaimSchema>;

/**
 * `PluginSubmissionSchema` uses this list too, so removing a status makes submissions that still
 * have it fail to parse.
 */
export const PluginSubmissionStatusSchema = v.picklist(['pending', 'approved', 'rejected']);
export type PluginSubmissionStatus = v.InferInput<typeof PluginSubmissionStatusSchema>;

/** A submission with its review data. `claim` is the claimed page. */
export const PluginSubmissionSchema = v.object({
  id: v.string(),
  email: v.string(),
  name: v.string(),
  website: v.nullable(v.string()),
  logo: v.nullable(v.string()),
  source: v.nullable(v.string()),
  description: v.string(),
  testing: v.nullable(v.string()),
  claim: v.nullable(v.string()),
  status: PluginSubmissionStatusSchema,
  reason: v.nullable(v.string()),
  createdAt: v.string(),
  reviewedAt: v.nullable(v.string()),
});
export type PluginSubmission = v.InferInput<typeof PluginSubmissionSchema>;

/**
 * `decision` selects the object to check against. A rejection needs a reason of 1 to 1000
 * characters, so one made only of spaces fails. An approval has no reason, and one sent along is
 * dropped from the result.
 */
export const PluginSubmissionReviewSchema = v.variant('decision', [
  v.object({ decision: v.literal('approve'), id: Id }),
  v.object({ decision: v.literal('reject'), id: Id, reason: trimmedText(1, 1000) }),
]);
export type PluginSubmissionReview = v.InferInput<typeof PluginSubmissionReviewSchema>;

/** An interface of an external service. */
export const IntegrationCatalogSurfaceSchema = v.object({
  kind: v.picklist(['mcp', 'openapi', 'graphql', 'cli']),
  slug: v.string(),
  source: v.nullable(v.string()),
  auth: v.nullable(
    v.object({
      type: v.picklist(['none', 'bearer', 'header']),
      headerName: v.nullable(v.string()),
      note: v.nullable(v.string()),
    }),
  ),
});
/**
 * `auth` can be null as well as an object of type "none", so code that reads it must handle both.
 * `headerName` can be null with any type, even "header".
 */
export type IntegrationCatalogSurface = v.InferInput<typeof IntegrationCatalogSurfaceSchema>;

/**
 * `surfaces` can be empty, so don't rely on a first element.
 */
export const IntegrationCatalogResultSchema = v.object({
  domain: v.string(),
  name: v.string(),
  description: v.string(),
  pageUrl: v.nullable(v.string()),
  surfaces: v.array(IntegrationCatalogSurfaceSchema),
});
export type IntegrationCatalogResult = v.InferInput<typeof IntegrationCatalogResultSchema>;
