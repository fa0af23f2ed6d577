// How a server lets people sign in, and how a sensitive action asks them to prove who they are.
import * as v from 'valibot';
import { text, withoutUndefined } from '../shared/fields';
import { MAX_PUBLIC_URL_LENGTH, publicHttpsUrl, WebAddress } from '../shared/webAddress';

export const MAX_SSO_ICON_URL_LENGTH = 8192;

const ICON_DATA =
  /^data:image\/(?:svg\+xml|png);base64,(?:[a-z\d+/]{4})*(?:[a-z\d+/]{4}|[a-z\d+/]{3}=|[a-z\d+/]{2}==)$/i;
const isIconData = (address: string) =>
  address.length <= MAX_SSO_ICON_URL_LENGTH && ICON_DATA.test(address);

/** May the single sign-on button load its icon from there? */
export const isSsoIconUrl = (address: string) =>
  isIconData(address) || publicHttpsUrl(address) !== undefined;

/** The icon address of the server's setting OIDC_ICON_URL. */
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
  /** Signing in with a code sent by e-mail. */
  emailCode: v.optional(v.boolean()),
  passkeyRpId: v.nullish(name),
  nativePasskeys: v.optional(v.object({ ios: v.boolean(), android: v.boolean() })),
  /** The support chat of the server's operator. */
  crispWebsiteId: v.nullish(name),
  termsUrl: v.nullish(WebAddress),
  privacyUrl: v.nullish(WebAddress),
  desktopSignInUrl: v.nullish(WebAddress),
};

/**
 * What the server's sign-in page offers. An icon that may not be loaded is left out, and single sign-on
 * in a state that this client doesn't know is no way in: the others stay open.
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

/** The reply of a server from before single sign-on, in today's shape. */
export const legacyAuthCapabilitiesSchema = v.pipe(
  v.strictObject(sharedCapabilities),
  v.transform((shared): AuthCapabilities => ({ sso: null, passwordAuth: true, ...shared })),
);

/** How the signed-in user's account is secured and can be confirmed. */
export const accountSecuritySchema = v.object({
  hasPassword: v.boolean(),
  passwordChangeEnabled: v.optional(v.boolean()),
  /** Signed on recently enough to count as confirmed. */
  freshOidcAuth: v.boolean(),
  ssoLinked: v.boolean(),
  /** Deletion of the account is confirmed by e-mail. */
  emailDeletion: v.boolean(),
  sso: v.nullable(v.object({ name })),
});
export type AccountSecurity = v.InferOutput<typeof accountSecuritySchema>;

/** What holds on a server that has no answer to that question. */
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

/** The links beside the sign-in form: terms first, only those over https. */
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

/** Runs an action; when it asks for a proof of identity, has that given and runs it once more. */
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
