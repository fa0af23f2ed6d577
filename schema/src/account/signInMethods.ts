// Sign-in methods of a server, and the confirmation of identity for sensitive actions.
import * as v from 'valibot';
import { text, withoutUndefined } from '../shared/fields';
import { MAX_PUBLIC_URL_LENGTH, publicHttpsUrl, WebAddress } from '../shared/webAddress';

export const MAX_SSO_ICON_URL_LENGTH = 8192;

const ICON_DATA =
  /^data:image\/(?:svg\+xml|png);base64,(?:[a-z\d+/]{4})*(?:[a-z\d+/]{4}|[a-z\d+/]{3}=|[a-z\d+/]{2}==)$/i;
const isIconData = (address: string) =>
  address.length <= MAX_SSO_ICON_URL_LENGTH && ICON_DATA.test(address);

/** Is this address allowed as the icon of the single sign-on button? */
export const isSsoIconUrl = (address: string) =>
  isIconData(address) || publicHttpsUrl(address) !== undefined;

/** Validates the setting OIDC_ICON_URL. */
export function parseSsoIconUrl(setting = ''): string | undefined {
  const address = setting.trim();
  if (!address || isIconData(address)) return address || undefined;
  const url = publicHttpsUrl(address);
  if (url) return url;
  throw new Error(
    `OIDC_ICON_URL must be an https URL of at most ${MAX_PUBLIC_URL_LENGTH} characters or a base64 SVG or PNG data URI of at most ${MAX_SSO_ICON_URL_LENGTH} characters`,
  );
}

const name = text(1);

const sharedCapabilities = {
  passwordReset: v.boolean(),
  resetUrl: v.nullable(WebAddress),
  /** Sign-in by a code sent by e-mail. */
  emailCode: v.optional(v.boolean()),
  passkeyRpId: v.nullish(name),
  nativePasskeys: v.optional(v.object({ ios: v.boolean(), android: v.boolean() })),
  /** Id of the operator's support chat. */
  crispWebsiteId: v.nullish(name),
  termsUrl: v.nullish(WebAddress),
  privacyUrl: v.nullish(WebAddress),
  desktopSignInUrl: v.nullish(WebAddress),
};

/**
 * The sign-in methods of a server. A disallowed icon is dropped, and an invalid configuration of
 * single sign-on disables only this method.
 */
export const authCapabilitiesSchema = v.object({
  sso: v.nullable(
    v.pipe(
      v.object({
        name,
        availability: v.fallback(
          v.picklist(['available', 'unavailable', 'checking']),
          'unavailable',
        ),
        iconUrl: v.fallback(v.optional(v.pipe(v.string(), v.check(isSsoIconUrl))), undefined),
      }),
      v.transform((sso) => withoutUndefined(sso)),
    ),
  ),
  passwordAuth: v.boolean(),
  ...sharedCapabilities,
});
export type AuthCapabilities = v.InferOutput<typeof authCapabilitiesSchema>;

/** Converts the response of servers without single sign-on to the current format. */
export const legacyAuthCapabilitiesSchema = v.pipe(
  v.strictObject(sharedCapabilities),
  v.transform((shared): AuthCapabilities => ({ sso: null, passwordAuth: true, ...shared })),
);

/** The account's authentication methods and its options for confirming the user's identity. */
export const accountSecuritySchema = v.object({
  hasPassword: v.boolean(),
  passwordChangeEnabled: v.optional(v.boolean()),
  /** The last single sign-on is recent enough to count as a confirmation. */
  freshOidcAuth: v.boolean(),
  ssoLinked: v.boolean(),
  /** A deletion of the account is confirmed by e-mail. */
  emailDeletion: v.boolean(),
  sso: v.nullable(v.object({ name })),
});
export type AccountSecurity = v.InferOutput<typeof accountSecuritySchema>;

/** Default for servers that don't support this request. */
export const legacyAccountSecurity: AccountSecurity = {
  hasPassword: true,
  passwordChangeEnabled: true,
  freshOidcAuth: false,
  ssoLinked: false,
  emailDeletion: false,
  sso: null,
};

export interface LegalLink {
  readonly kind: 'terms' | 'privacy';
  readonly url: string;
}

/** Links to the terms and the privacy policy, in this order. Only https is allowed. */
export function legalLinks(
  capabilities?: Partial<Pick<AuthCapabilities, 'termsUrl' | 'privacyUrl'>> | null,
): LegalLink[] {
  const links = [
    { kind: 'terms', url: capabilities?.termsUrl?.trim() ?? '' },
    { kind: 'privacy', url: capabilities?.privacyUrl?.trim() ?? '' },
  ] as const;
  return links.filter((link) => /^https:\/\//i.test(link.url));
}

export const IDENTITY_CONFIRMATION_REQUIRED = 'IDENTITY_CONFIRMATION_REQUIRED';

export const isIdentityConfirmationRequired = (error: unknown): boolean =>
  typeof error === 'object' &&
  error !== null &&
  'code' in error &&
  error.code === IDENTITY_CONFIRMATION_REQUIRED;

/** Runs an action. If it requires a confirmation of identity, requests one and retries once. */
export async function runWithIdentityConfirmation<T>(
  action: () => Promise<T>,
  confirm: () => Promise<boolean>,
): Promise<T> {
  try {
    return await action();
  } catch (error) {
    if (!isIdentityConfirmationRequired(error) || !(await confirm())) throw error;
  }
  return action();
}
