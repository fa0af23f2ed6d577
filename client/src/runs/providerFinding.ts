/*
 * Classifies a provider's error into a summary, a kind and a suggested recovery. `providerFinding`
 * tests its rules from top to bottom and returns at the first match, so a rule can rely on the
 * earlier ones having failed. Usage limits are passed on to `limitFinding`, which works out whose
 * limit it is, its period and its reset time. The rules read three views of the error: the full
 * text, the provider's message, and the words, which also contain codes and details.
 */
import { providerQuotaResetAt, type RunErrorKind } from '@wemblix/schema/routines';
import { type ProviderError, resetTime } from './providerError';
import {
  MANAGED_RUN_ERROR,
  MODEL_CONTEXT_TOO_SMALL_ERROR,
  MODEL_OUTPUT_LIMIT_ERROR,
  RUN_ERROR_LIMIT_MESSAGES,
  type RunErrorPeriod,
} from './runErrorTexts';

// Providers word the same failure in many ways, and one response can match several rules, so their
// order matters.

/** "model": choose another model. "connection": add or replace a key. */
export type RunErrorRecovery = 'model' | 'connection';

export interface RunErrorFinding {
  /** An English template with an optional "{provider}" placeholder. */
  summary: string;
  /**
   * Absent for an overloaded, unreachable or slow provider and for the generic error.
   */
  kind?: RunErrorKind;
  /**
   * Set for usage limits, as "none" if the message names no period.
   */
  period?: RunErrorPeriod;
  /**
   * Absent where the summary just suggests waiting, retrying or a shorter chat.
   */
  recovery?: RunErrorRecovery;
  /** When the limit resets, in epoch milliseconds. */
  resetAt?: number;
}

const UNUSABLE_RESPONSE: RunErrorFinding = {
  summary: 'The model returned an unusable response. Try again.',
  kind: 'output',
  recovery: 'model',
};
const KEY_REJECTED: RunErrorFinding = {
  summary: '{provider} rejected the API key. Check your connection settings.',
  kind: 'auth',
  recovery: 'connection',
};
const RATE_LIMITED: RunErrorFinding = {
  summary: '{provider} is rate limiting requests. Try again shortly.',
  kind: 'rate',
};

const says = (text: string, phrases: readonly RegExp[]) =>
  phrases.some((phrase) => phrase.test(text));

// The request could not be sent: the key contains characters that are invalid in a header.
const BAD_HEADER =
  /^(?:TypeError: )?(?:Headers\.append: .*invalid header value|Cannot convert argument to a ByteString because the character at .* greater than 255)/is;

/**
 * Each pattern is anchored to the start, so an error that merely quotes such a phrase further on
 * doesn't match.
 */
const UNUSABLE_OUTPUT = [
  /^Provider finish_reason: /,
  /^Provider stopped with: /,
  /^Unhandled stop reason: /,
  /^Provider returned an empty response/,
  /^Failed to parse tool call arguments as JSON/,
  /^[Tt]ool call validation failed/,
  /^Parsing failed\. The model generated output that could not be parsed/,
  /^Upstream request failed: \[api_error\] Upstream response was not valid JSON/,
  /^The model refused to complete the request/,
  /^(?:Codex error: )?This content was flagged for possible cybersecurity risk/,
  /^[^.\n]{0,60}\brequest\b[^.\n]{0,60}\b(?:blocked under|violate) Anthropic['’]s\b[^.\n]{0,60}\bpolic/i,
  /^(?:\w+: )?unexpected tokens remaining in message header:/,
];

/**
 * The lookarounds are used instead of `\b`, which sees no boundary at an underscore: `\bbudget`
 * would miss "org_budget". "spend" has no end check, so "spending" matches too.
 */
const MONEY = [
  /insufficient[\s_-](?:quota|balance)/i,
  /(?<![a-z])(?:credits?(?![a-z])|funds(?![a-z])|spend|budget|billing)/i,
  /openrouter_key_limit/i,
];
/**
 * Separators are optional, so "rate limit", "rate_limit" and "RateLimit" all match.
 */
const RATE = [
  /rate[\s_-]?limit/i,
  /too[\s_-]?many[\s_-]?requests/i,
  /resource[\s_-]?exhausted/i,
  /request[\s_-]limit[\s_-]reached/i,
];
/**
 * The dot doesn't match a line break, so a pattern with a gap can't join a word of the message to
 * one of a code on the next line.
 */
const LIMIT = [
  /(?<![a-z])(?:daily|weekly|monthly|usage)(?![a-z]).{0,30}limit/i,
  /(?<![a-z])quota(?![a-z])/i,
  /insufficient[\s_-](?:quota|credits?|funds|balance)/i,
  /credit[\s_-]balance/i,
  /\b(?:no|out of|more) credits/i,
  /(?<![a-z])(?:keys?|credits?|spend|spending|budgets?|billing)(?![a-z]).{0,40}(?:limit|exceed|exhaust|insufficient)/i,
  /(?:limit|insufficient).{0,30}(?:credit|spend|budget)/i,
];
/**
 * Matches "10 RPM" or "12000 TPM".
 */
const PER_MINUTE = /(?<![a-z])[rt]pm(?![a-z])/i;
const TOO_LONG = [
  /context[\s_-](?:length|size|window)/i,
  /maximum[\s_-]context/i,
  /exceed\w*\s+(?:the\s+)?model(?:['’]s)?\s+context/i,
  /prompt (?:is )?too long/i,
  /too[\s_-]many[\s_-](?:tokens|images)/i,
  /request[\s_-](?:is[\s_-])?too[\s_-]large/i,
];
const BAD_KEY = [
  /(?:invalid|incorrect)[\s_-](?:api[\s_-]?)?key/i,
  /expired[\s_-]api[\s_-]?key/i,
  /api[\s_-]?key.{0,20}(?:not valid|invalid|expired)/i,
  /authentication_error/i,
  /expired authentication token|authentication token (?:is |has )?expired/i,
  /invalidated oauth token|oauth token (?:is |was |has been )?invalidated/i,
  /api key (?:is )?not scoped to (?:a|any|this) workspace/i,
];
const MODEL_UNKNOWN = /model[\s_-](?:is[\s_-])?not[\s_-](?:found|supported)/i;
/**
 * The lookahead in the first pattern leaves out "Unknown model parameter", which is about a
 * setting and not about the model.
 */
const MODEL_UNFIT = [
  /^(?:unsupported|unknown|unrecognized) model\b(?! (?:parameter|field|option|setting))/i,
  /\bmodel\b.{0,120}?\b(?:not found|does(?: not|n['’]t) exist|is unavailable|not available|not supported|deprecated|does(?: not|n['’]t) support)\b/i,
  /\bmodel\b.{0,120}?\brequires\b.{0,40}\b(?:use|region)\b/i,
  /not a chat model/i,
  /not supported (?:with|by|for) this model/i,
  /tool (?:calls?|calling|use) (?:is|are) not supported/i,
  /inference request is invalid.*model/i,
];
const OVERLOADED = [
  /overload/i,
  /over[\s_-]capacity/i,
  /(?:temporarily|service)[\s_-]unavailable/i,
];
const UNREACHABLE =
  /ECONNREFUSED|connection refused|ENOTFOUND|getaddrinfo|EHOSTUNREACH|ENETUNREACH|EAI_AGAIN/i;
const TOO_SLOW =
  /time[\s_-]?out|timed[\s_-]out|ETIMEDOUT|stream ended|\bterminated\b|socket hang up|ECONNRESET|connection reset|fetch failed|network error/i;
const CUT_OFF = /cut ?off by max[\s_](?:(?:completion|output)[\s_])?tokens/i;

export function providerFinding(text: string, error: ProviderError, now: number): RunErrorFinding {
  const { status, message, words, param } = error;
  // Tested on the full text, since this error arises before there is a response to parse.
  if (BAD_HEADER.test(text)) return KEY_REJECTED;
  if (
    text === MODEL_OUTPUT_LIMIT_ERROR ||
    says(text, UNUSABLE_OUTPUT) ||
    says(message, UNUSABLE_OUTPUT)
  )
    return UNUSABLE_RESPONSE;

  // A quota reset turns a 429 from a short rate limit into a usage limit with a known end.
  const quotaReset = status === 429 ? providerQuotaResetAt(text, now) : undefined;
  // "Limit 10 RPM. Add credits" mentions money, but the limit per minute makes it a rate limit.
  const isAboutMoney = says(words, MONEY) && !PER_MINUTE.test(words);
  // A 413 may carry the code "rate_limit_exceeded", yet waiting won't make the request smaller, so
  // it is left to the length rule.
  if (status !== 413 && !quotaReset && (status === 429 || says(words, RATE)) && !isAboutMoney)
    return RATE_LIMITED;
  // A 402 is enough by itself, whatever the words say.
  if (status === 402 || quotaReset || says(words, LIMIT))
    return limitFinding(error, quotaReset, now);
  // The provider refused the size reserved for the answer, so the length of the chat isn't blamed.
  if (param === 'max_tokens' || param === 'max_completion_tokens' || param === 'max_output_tokens')
    return { summary: MODEL_CONTEXT_TOO_SMALL_ERROR, kind: 'context', recovery: 'model' };
  if (status === 413 || says(words, TOO_LONG))
    return {
      summary:
        "This conversation is too long for the model. Retrying won't help. Start a new chat or shorten your message.",
      kind: 'context',
    };
  // Reached by a 429 that mentions money but no limit, such as "Add funds".
  if (status === 429) return RATE_LIMITED;
  // The status alone doesn't prove a bad key: the words must mention credentials too. A 403
  // without them falls through to the access rule.
  if (
    (status === 401 || status === 403 || says(words, BAD_KEY)) &&
    /auth|unauthorized|invalid|key/i.test(words)
  )
    return KEY_REJECTED;
  if (status === 403 || error.code === 'model_terms_required')
    return {
      summary: '{provider} denied access to this model.',
      kind: 'access',
      recovery: 'model',
    };
  // Loose phrases about a model count only below status 500, so a 500 with "This model is not
  // available" gets the generic summary.
  if (
    status === 404 ||
    status === 410 ||
    param === 'model' ||
    MODEL_UNKNOWN.test(words) ||
    ((status === undefined || status < 500) && says(message, MODEL_UNFIT))
  )
    return { summary: "{provider} can't run this model.", kind: 'model', recovery: 'model' };
  if (status === 502 || status === 503 || status === 529 || says(words, OVERLOADED))
    return { summary: '{provider} is overloaded right now. Try again in a moment.' };
  // Comes before the timeout rule because "fetch failed: ECONNREFUSED" matches both, and the
  // refused connection is the more precise cause.
  if (/^connection error\.?$/i.test(message) || UNREACHABLE.test(words))
    return { summary: "{provider} couldn't be reached. Check that it's running." };
  if (status === 408 || status === 504 || TOO_SLOW.test(words))
    return { summary: '{provider} took too long to respond. Try again.' };
  return CUT_OFF.test(message) ? UNUSABLE_RESPONSE : { summary: MANAGED_RUN_ERROR };
}

function limitFinding(
  { message, words, metadata }: ProviderError,
  quotaReset: number | undefined,
  now: number,
): RunErrorFinding {
  // A `limit_source` given as a string decides alone, and the phrases are searched only without
  // one.
  const source = metadata.limit_source;
  const isKeyLimit =
    typeof source === 'string'
      ? source.includes('key_limit')
      : /(?<![a-z])key(?![a-z]).{0,30}limit|limit on (?:a|the|this|your) (?:api )?key/i.test(words);
  // A key limit takes precedence over credit. "Quota exceeded" matches neither and is a spending
  // limit.
  const isCredit = /credit|insufficient_quota|free[\s_-]?tier/i.test(words);
  const kind = isKeyLimit ? 'key' : isCredit ? 'credit' : 'spending';
  const period = limitPeriod(message);
  // A date announced by the provider takes precedence over the computed quota reset.
  const resetAt = announcedReset(message, metadata, now) ?? quotaReset;
  return {
    summary: RUN_ERROR_LIMIT_MESSAGES[kind][period],
    kind,
    period,
    recovery: kind === 'key' ? 'connection' : 'model',
    ...(resetAt !== undefined && { resetAt }),
  };
}

function limitPeriod(message: string): RunErrorPeriod {
  if (/\bper[ -]day\b/i.test(message)) return 'daily';
  // The period may come first with up to two words between, as in "daily free request limit", or
  // follow, as in "limit starts anew weekly".
  const match =
    /\b(daily|weekly|monthly)(?:\W+\w+){0,2}?\W+(?:limit|quota|cap|budget)s?\b/i.exec(message) ??
    /\b(?:limit|quota)\b.{0,20}?\b(daily|weekly|monthly)\b/i.exec(message);
  return (match?.[1]?.toLowerCase() as RunErrorPeriod | undefined) ?? 'none';
}

const DATE = /(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d)?))?/;
/**
 * Reuses the groups of `DATE`, so day and time have the same positions in both matches below.
 */
const RESET_DATE = new RegExp(
  String.raw`\bresets?\b(?:\s+(?:at|on)\b)?\s*[:=]?\s*${DATE.source}`,
  'i',
);

/** The announced reset time, if it is valid and in the future. */
function announcedReset(
  message: string,
  { reset_at, reset }: ProviderError['metadata'],
  now: number,
): number | undefined {
  // A date without a time means midnight UTC. If no date is found, the empty day makes the string
  // below unparsable, and `resetTime` returns undefined.
  const [, day = '', time = '00:00'] =
    RESET_DATE.exec(message) ?? DATE.exec(String(reset_at ?? reset)) ?? [];
  return resetTime(`${day}T${time}Z`, now);
}
