// Destinations of secrets. A secret is only sent to the origin for which it was stored. Cloud
// metadata services are rejected in every notation.
import * as v from 'valibot';
import { SAMPLE_SITE_URL } from '../shared/deploymentValues';
import { Id, rules, text, wholeNumber } from '../shared/fields';
import { HTTP_TOKEN } from '../shared/httpHeaders';
import { isCloudMetadataHost, isPrivateNetworkHost } from '../shared/networkAddress';
import { hasCredentials, parsedUrl } from '../shared/webAddress';
import {
  BOT_SECRET_VALUE_MAX_LENGTH,
  BotSecretName,
  commandVariableNameIssue,
  loginCommandName,
} from './secretNames';

/**
 * Matches whole names in any case. The wildcards also cover names such as `Proxy-Authorization`,
 * `Sec-Fetch-Site` and `X-Forwarded-For`. `Authorization` itself isn't listed and passes.
 */
const FORBIDDEN_HEADER =
  /^(?:host|connection|content-length|content-type|transfer-encoding|te|trailer|upgrade|cookie|origin|referer|accept|proxy-.*|sec-.*|.*forwarded.*)$/i;

/**
 * Use of a secret: in requests to its site, typed into its pages, or as an environment variable.
 */
export const BotSecretAuth = v.variant('type', [
  v.object({ type: v.literal('bearer') }),
  v.object({
    type: v.literal('header'),
    name: v.pipe(
      text(1, 120),
      v.regex(HTTP_TOKEN),
      v.check((name) => !FORBIDDEN_HEADER.test(name), 'Unsupported credential header'),
    ),
  }),
  v.object({
    type: v.literal('basic'),
    username: v.pipe(text(1, 200), v.regex(/^[^:\r\n]*$/)),
  }),
  v.object({ type: v.literal('login') }),
  v.object({ type: v.literal('command') }),
  v.object({ type: v.literal('card') }),
  v.object({ type: v.literal('contact') }),
]);
export type BotSecretAuth = v.InferInput<typeof BotSecretAuth>;

/**
 * The keys decide which types have no site, and the values are the refusals shown when an origin
 * is given anyway. A new siteless type needs an entry here, or it will be required to have an
 * origin.
 */
const ORIGIN_OF_SITELESS: Readonly<Record<string, string>> = {
  command: 'A command variable has no site; leave origin empty',
  card: 'A card has no site; leave origin empty',
  contact: 'A contact has no site; leave origin empty',
};

/**
 * Checks own keys only, so an inherited name such as `toString` doesn't count as a type.
 */
export const isSitelessAuth = (type: string) => Object.hasOwn(ORIGIN_OF_SITELESS, type);

export const BOT_SECRET_ORIGIN_MISSING_MESSAGE = `Missing. Add the site's address, such as ${SAMPLE_SITE_URL}`;

interface BotSecretDestinationOptions {
  /** Allows http for hosts in a private network. */
  readonly allowPrivateHttpOrigin?: boolean;
}

/**
 * The private network clause appears only when that option is on, so the message matches what
 * `isSiteOrigin` accepts.
 */
const originMessage = (privateHttp: boolean) =>
  `Expected an HTTPS origin${privateHttp ? ', or an HTTP origin on a private LAN host,' : ''} without a path, credentials, query, or fragment`;

/**
 * Decides whether a string is a bare site address. Metadata hosts are rejected before the protocol
 * is looked at, so neither HTTPS nor the private network option lets them through.
 */
function isSiteOrigin(origin: string, privateHttp: boolean): boolean {
  const url = parsedUrl(origin);
  if (!url || hasCredentials(url) || url.search || url.hash || url.pathname !== '/') return false;
  // The URL parser has normalized the host, so alternative notations are detected.
  if (isCloudMetadataHost(url.hostname)) return false;
  // HTTPS is accepted for any remaining host, including private ones; the option matters only for
  // plain HTTP.
  if (url.protocol === 'https:') return true;
  return privateHttp && url.protocol === 'http:' && isPrivateNetworkHost(url.hostname);
}

/** Destination of a secret. The rules for `origin` depend on `auth`. */
export const botSecretDestinationSchema = (options: BotSecretDestinationOptions = {}) => {
  // A missing option means that plain HTTP is refused.
  const privateHttp = options.allowPrivateHttpOrigin === true;
  return v.pipe(
    v.object({
      name: BotSecretName,
      origin: v.optional(
        v.pipe(
          text(0, 2048),
          v.description(
            `The site's address, such as ${SAMPLE_SITE_URL}. Required unless auth is command, card or contact.`,
          ),
        ),
        '',
      ),
      auth: BotSecretAuth,
    }),
    rules(({ name, origin, auth }, refuse) => {
      // An omitted origin has become an empty string by now, so both count as missing. Siteless
      // types must leave it empty. The others need a valid origin, and a login is checked a second
      // time without the private HTTP allowance, so a plain HTTP origin that suits a bearer token
      // is still refused for a login.
      if (isSitelessAuth(auth.type)) {
        if (origin) refuse(ORIGIN_OF_SITELESS[auth.type]!, 'origin');
        // Only a command secret becomes a variable named after it, so other types skip this check.
        // For example, `path` would become the reserved `PATH` and is refused.
        const issue = auth.type === 'command' && commandVariableNameIssue(name);
        if (issue) refuse(issue, 'name');
      } else if (!origin) refuse(BOT_SECRET_ORIGIN_MISSING_MESSAGE, 'origin');
      else if (!isSiteOrigin(origin, privateHttp)) refuse(originMessage(privateHttp), 'origin');
      else if (auth.type === 'login' && !isSiteOrigin(origin, false))
        refuse('Website logins require an HTTPS origin', 'origin');
    }),
  );
};
/**
 * Built without options, so it accepts HTTPS origins only. Code that allows private HTTP must call
 * the function with its own options.
 */
export const BotSecretDestination = botSecretDestinationSchema();
export type BotSecretDestination = v.InferInput<typeof BotSecretDestination>;

/** Response to saving a secret. */
export const botSecretSubmissionSchema = (options?: BotSecretDestinationOptions) =>
  v.object({ credentialSaved: botSecretDestinationSchema(options) });
export const BotSecretSubmission = botSecretSubmissionSchema();
export type BotSecretSubmission = v.InferInput<typeof BotSecretSubmission>;

/** Requires an origin for all uses that need one. The server validates its value. @internal */
export const siteRequired = <T extends { auth: BotSecretAuth; origin: string }>() =>
  rules<T>(({ auth, origin }, refuse) => {
    // Looks only at whether an origin is present. A malformed origin passes here, and so does an
    // origin on a siteless type.
    if (!origin && !isSitelessAuth(auth.type)) refuse('A site is required', 'origin');
  });

/**
 * Looser than `BotSecretDestination`: it doesn't check the form of the origin or whether a command
 * name is reserved.
 */
export const BotSecretDestinationInput = v.pipe(
  v.object({ name: BotSecretName, origin: v.optional(text(0, 2048), ''), auth: BotSecretAuth }),
  siteRequired(),
);
export type BotSecretDestinationInput = v.InferInput<typeof BotSecretDestinationInput>;

export const BotSecretPutInput = v.object({
  botId: Id,
  destination: BotSecretDestinationInput,
  value: text(1, BOT_SECRET_VALUE_MAX_LENGTH),
});
export type BotSecretPutInput = v.InferInput<typeof BotSecretPutInput>;

/** The site that requests a one-time code. */
export const OneTimeCodeTarget = v.object({
  origin: v.pipe(
    text(0, 2048),
    v.check((origin) => isSiteOrigin(origin, false), originMessage(false)),
  ),
});
export type OneTimeCodeTarget = v.InferInput<typeof OneTimeCodeTarget>;

/**
 * The minimum is counted without hyphens, the maximum with them.
 */
export const ONE_TIME_CODE_MIN_LENGTH = 4;
export const ONE_TIME_CODE_MAX_LENGTH = 12;

/** Removes spaces from a one-time code. Returns undefined if it is invalid. */
export function normalizeOneTimeCode(text: string): string | undefined {
  // Removes whitespace anywhere, so `123 456` becomes `123456`. Hyphens stay in the returned code.
  const code = text.replace(/\s/g, '');
  const tooLong = code.length > ONE_TIME_CODE_MAX_LENGTH;
  // `12-3` has four characters but only three without the hyphen, so it is too short.
  const tooShort = code.replaceAll('-', '').length < ONE_TIME_CODE_MIN_LENGTH;
  // Hyphens may only stand singly between groups: `1234-5678` passes, while `-1234` and `12--34`
  // are refused.
  if (tooLong || tooShort || !/^[a-z\d]+(?:-[a-z\d]+)*$/i.test(code)) return undefined;
  return code;
}

/** An HTTP request that includes a stored secret. */
export const SecretHttpRequest = v.pipe(
  v.object({
    name: BotSecretName,
    url: text(0, 8192),
    method: v.optional(v.picklist(['GET', 'POST', 'PUT', 'PATCH', 'DELETE', 'HEAD']), 'GET'),
    body: v.optional(text(0, 100_000)),
    contentType: v.optional(
      v.picklist(['application/json', 'application/x-www-form-urlencoded', 'text/plain']),
      'application/json',
    ),
  }),
  rules(({ method, body }, refuse) => {
    // GET is the default, so a request with a body must name its method. Even an empty body is
    // refused for GET and HEAD.
    if (body !== undefined && (method === 'GET' || method === 'HEAD'))
      refuse('This method cannot have a body');
  }),
);
export type SecretHttpRequest = v.InferInput<typeof SecretHttpRequest>;

export const GENERATED_SECRET_SYMBOLS = '!@#$%^&*-_=+?';

/** Composition of a generated secret. */
export const GeneratedSecretRules = v.pipe(
  v.object({
    length: v.optional(wholeNumber(8, 128), 20),
    lowercase: v.optional(v.boolean(), true),
    uppercase: v.optional(v.boolean(), true),
    digits: v.optional(v.boolean(), true),
    symbols: v.optional(v.boolean(), true),
    allowedSymbols: v.optional(
      v.pipe(text(1, 32), v.regex(/^[!-/:-@[-`{-~]*$/, 'Use only punctuation characters')),
    ),
  }),
  rules(({ lowercase, uppercase, digits, symbols }, refuse) => {
    // Omitted flags are true by now, so this fails only if all four are explicitly false.
    if (!(lowercase || uppercase || digits || symbols))
      refuse('Allow at least one kind of character');
  }),
);
export type GeneratedSecretRules = v.InferInput<typeof GeneratedSecretRules>;

/**
 * The two types share one flat object, so the rule below, not the field types, ties the optional
 * fields to the type.
 */
export const GenerateSecretInput = v.pipe(
  v.object({
    name: BotSecretName,
    type: v.picklist(['login', 'command']),
    origin: v.optional(text(1, 2048)),
    username: v.optional(text(1, 512)),
    /** Also provides the password of a login as an environment variable. */
    command: v.optional(v.boolean()),
    rules: v.optional(GeneratedSecretRules),
  }),
  rules(({ name, type, origin, username, command }, refuse) => {
    if (type === 'command') {
      // Compares with undefined, so even `command: false` is refused for this type.
      if (command !== undefined)
        refuse('Only a login can also be saved as a command variable', 'command');
      // Either field triggers this single issue, which is placed on `type` because it may concern
      // both.
      if (origin !== undefined || username !== undefined)
        refuse('A command variable has no site or username', 'type');
      // Without this return, the login checks below would demand the site and username that were
      // just ruled out.
      return;
    }
    if (origin === undefined) refuse('A login needs its site', 'origin');
    if (username === undefined) refuse('A login needs a username', 'username');
    // The suffix `-password` adds 9 characters and a secret name may have 64, so 55 is the longest
    // name that fits: 55 + 9 = 64. Checking the derived name keeps this in step with both the
    // suffix and the pattern.
    if (command && !v.is(BotSecretName, loginCommandName(name)))
      refuse('Use a name of at most 55 characters to also save a command variable', 'name');
  }),
);
export type GenerateSecretInput = v.InferInput<typeof GenerateSecretInput>;
