/**
 * Replaces personal data and credentials, in plain text by patterns and in structured values by
 * field name. `redactSensitiveText` runs a fixed chain of replacements, each on the result of the
 * one before. `redactBindings` walks through a value, replaces sensitive fields as a whole and
 * passes other texts to that chain. Both use the same list of card fields, compared in lower case
 * without separators.
 */
const REDACTED = '[Redacted]';

const names = (list: string) => new Set(list.trim().split(/\s+/));
/**
 * Compared with the whole field name, so `content` is sensitive but `content_type` isn't.
 * `SENSITIVE_WORDS` matches anywhere in a name.
 */
const SENSITIVE_FIELDS = names(`email prompt message messages body content text blocks parts input
  output stdout stderr arguments transcript completion html markdown query rawheaders headers passwd`);
const SENSITIVE_WORDS = /password|secret|token|authorization|cookie|credential|api_?key/;
const CARD_FIELDS = names(`number cardnumber creditcardnumber ccnumber cardnum ccnum cardno pan
  primaryaccountnumber cvc cvc2 cvv cvv2 cvn csc securitycode cardsecuritycode cardcvc cardcvv
  cardcode`);
/**
 * These names contain `token` but hold a number of tokens, so `isSensitiveField` makes an
 * exception for them.
 */
const TOKEN_COUNTS = names('requestedmaxtokens effectivemaxtokens');
const lettersAndDigits = (name: string) => name.toLowerCase().replace(/[^a-z\d]/g, '');

/**
 * Also matches a string that is cut off by the end of the text, even right after a backslash.
 * Otherwise the start of a secret would stay in a shortened message.
 */
const JSON_TEXT = String.raw`"(?:[^"\\]|\\[\s\S])*(?:"|\\?$)`;
// A JSON string inside JSON that is itself encoded as a string.
const NESTED_JSON_TEXT = String.raw`\\"(?:[^"\\]|\\\\(?:\\["\\]|[^"\\]))*(?:\\"|\\*$)`;
const SECRET_NAME = String.raw`[\w-]*(?:password|passwd|secret|token|authorization|api[_-]?key|email|cookie|credential)[\w-]*`;
const CARD_NAME = String.raw`[\w. -]+`;
/**
 * Matches a name with its value, either in plain JSON (first group) or in JSON inside a string
 * (second group). Only one of the groups is set, and `redactedMember` uses it to write the same
 * kind of quotes.
 */
const member = (name: string, otherValue = '') =>
  new RegExp(
    String.raw`"(${name})"\s*:\s*(?:${JSON_TEXT}${otherValue})|\\"(${name})\\"\s*:\s*(?:${NESTED_JSON_TEXT}${otherValue})`,
    'gi',
  );
const SECRET_MEMBER = member(SECRET_NAME);
/**
 * Matches members with almost any name, and also bare digits as the value. `redactSensitiveText`
 * then checks the name against `CARD_FIELDS` and leaves other members unchanged.
 */
const CARD_MEMBER = member(CARD_NAME, String.raw`|\d+`);
const redactedMember = (plain: string | undefined, nested: string | undefined) =>
  plain === undefined ? `\\"${nested}\\":\\"${REDACTED}\\"` : `"${plain}":"${REDACTED}"`;

/**
 * `/p/` only counts at the start of a path, so `/docs/p/guide` is kept.
 */
const SHARED_PAGE =
  /((?:^|[\s"'`(<=,;[{]|:\/\/[^/\s]+)\/(?:api\/v1\/pages\/shared|p)\/)[^/?#\s"'`<>()[\]{},;:]+/gi;
/**
 * The value may contain quotes and line breaks, so it ends only at the same kind of quote followed
 * by the rest of the sentence, or at the end of the text.
 */
const INVALID_HEADER = /Headers\.append: (\\?")[\s\S]*?(?:\1 is an invalid header value\.|$)/g;
// Matches only at the start of a run of characters, so that a long run takes linear time.
const EMAIL = /(?<![\w.%+-])([.%+-]*)\w[\w.%+-]*@[a-z\d.-]+\.[a-z]{2,}\b/gi;
const BEARER = /\bBearer\s+[^\s"',;&]+/gi;
const COOKIE = /\b(?=\w*cookie)(\w+)\s*[:=]\s*[^\r\n]+/gi;
/**
 * The optional scheme is needed because `\S+` stops at a space: in `authorization: Basic abc` it
 * would take `Basic` and leave `abc`.
 */
const SECRET =
  /(\b(?=\w*(?:password|passwd|secret|token|authorization|api_?key|credential))\w+|api-key)\s*[:=]\s*(?:(?:basic|bearer|digest|token)\s+)?\S+/gi;
const API_KEY = /\b(?:sk-[\w-]{8,}|(?:sk|rk)_\w+)\b/g;
/**
 * The last two segments of a web token are optional, so that a long run with many `eyJ` is taken
 * as one match and not scanned again from each of them. `API_KEY` then finds the keys inside a run
 * that isn't a token.
 */
const API_KEY_OR_WEB_TOKEN = /\b(?:sk-[\w-]{8,}|(?:sk|rk)_\w+|eyJ[\w-]+(?:\.[\w-]+\.[\w-]+)?)\b/g;
/**
 * Must not get a capturing group: `replace` would pass it as the second argument, where
 * `withoutCardNumbers` expects the position.
 */
const DIGIT_GROUPS = /\d+(?:[ -]\d+)*/g;
const WINDOWS_USER = /[a-z]:[\\/]Users[\\/](?:(?![a-z]:[\\/])[^\\/\r\n])+/gi;
const USER_FOLDER = /\/(?:Users|home)\/[^/\s]+/g;

/** Removes personal data and credentials. The order of the replacements matters. */
export function redactSensitiveText(text: string): string {
  // Card fields come before digit groups, so that a bare number in JSON is replaced by a quoted
  // text. Windows folders come before `/Users/`, whose pattern stops at a space: `C:/Users/Ada
  // L/x` would keep the ` L`.
  return text
    .replace(SHARED_PAGE, `$1${REDACTED}`)
    .replace(INVALID_HEADER, `Headers.append: $1${REDACTED}$1 is an invalid header value.`)
    .replace(EMAIL, `$1${REDACTED}`)
    .replace(SECRET_MEMBER, (_, plain?: string, nested?: string) => redactedMember(plain, nested))
    .replace(CARD_MEMBER, (whole: string, plain?: string, nested?: string) =>
      CARD_FIELDS.has(lettersAndDigits(plain ?? nested ?? ''))
        ? redactedMember(plain, nested)
        : whole,
    )
    .replace(BEARER, `Bearer ${REDACTED}`)
    .replace(COOKIE, `$1=${REDACTED}`)
    .replace(SECRET, `$1=${REDACTED}`)
    .replace(API_KEY_OR_WEB_TOKEN, (match) =>
      match.startsWith('eyJ') && !match.includes('.') ? match.replace(API_KEY, REDACTED) : REDACTED,
    )
    .replace(DIGIT_GROUPS, withoutCardNumbers)
    .replace(WINDOWS_USER, '[user]')
    .replace(USER_FOLDER, '/[user]');
}

const CARD_DIGITS = { min: 13, max: 19 };

/** A card number can be adjacent to other digit groups, so each group is tried as its start. */
function withoutCardNumbers(run: string, position: number, text: string): string {
  if (run.length < CARD_DIGITS.min) return run;
  // Digits that touch a letter, digit or underscore belong to a longer word, such as an id. This
  // rules out only the first group as a start and the last group as an end.
  const touchesLeft = /\w/.test(text[position - 1] ?? '');
  const touchesRight = /\w/.test(text[position + run.length] ?? '');
  const groups = [...run.matchAll(/\d+/g)];
  const marks: { start: number; end: number }[] = [];
  groups.forEach(({ 0: first, index: start }, from) => {
    if ((from === 0 && touchesLeft) || first.startsWith('0')) return;
    let digits = '';
    // Adds one group after the other and tests each length from 13 to 19 digits. For `77 4111 1111
    // 1111 1111`, the start at `4111` gives 16 digits that pass, so `77 ` is kept.
    for (let to = from; to < groups.length; to += 1) {
      const group = groups[to]!;
      digits += group[0];
      if (digits.length > CARD_DIGITS.max) return;
      const gluedToWord = touchesRight && to === groups.length - 1;
      if (digits.length < CARD_DIGITS.min || gluedToWord || !passesLuhn(digits)) continue;
      const end = group.index + group[0].length;
      const last = marks.at(-1);
      // Starts only increase, so a new mark can overlap only the last one. Merging them prevents
      // text from being replaced twice.
      if (last && start <= last.end) last.end = Math.max(last.end, end);
      else marks.push({ start, end });
    }
  });
  let result = '';
  let kept = 0;
  for (const { start, end } of marks) {
    result += run.slice(kept, start) + REDACTED;
    kept = end;
  }
  return result + run.slice(kept);
}

/**
 * The Luhn check: from the right, every second digit is doubled, minus 9 if that exceeds 9.
 * 4111111111111111 gives 8 + 14 + 8 = 30, which is divisible by 10.
 */
function passesLuhn(digits: string): boolean {
  let total = 0;
  for (let index = 0; index < digits.length; index += 1) {
    const digit = Number(digits[digits.length - 1 - index]);
    const doubled = digit * 2;
    total += index % 2 === 0 ? digit : doubled > 9 ? doubled - 9 : doubled;
  }
  return total % 10 === 0;
}

function isSensitiveField(name: string, value: unknown): boolean {
  const plain = lettersAndDigits(name);
  // The exception holds only for a whole number from 0 up. Text in such a field is still redacted.
  if (TOKEN_COUNTS.has(plain) && Number.isSafeInteger(value) && Number(value) >= 0) return false;
  const field = name.toLowerCase().replace(/[^a-z\d_]/g, '');
  return SENSITIVE_FIELDS.has(field) || SENSITIVE_WORDS.test(field) || CARD_FIELDS.has(plain);
}

/** Copies a structured value, redacting its texts and sensitive fields. */
export function redactBindings(value: unknown): unknown {
  const seen = new WeakSet<object>();
  const redacted = (part: unknown): unknown => {
    if (typeof part === 'string') return redactSensitiveText(part);
    if (typeof part !== 'object' || part === null || part instanceof Date) return part;
    // Ends circular references, as an object that was met before isn't entered again.
    if (seen.has(part)) return '[Circular]';
    seen.add(part);
    if (Array.isArray(part)) return part.map(redacted);
    // The message and stack of an error aren't enumerable, so `Object.entries` would miss them.
    if (part instanceof Error)
      return {
        name: part.name || 'Error',
        message: redactSensitiveText(part.message),
        ...(part.stack && { stack: redactSensitiveText(part.stack) }),
        ...(part.cause !== undefined && { cause: redacted(part.cause) }),
      };
    return Object.fromEntries(
      Object.entries(part).map(([name, field]) => [
        name,
        isSensitiveField(name, field) ? REDACTED : redacted(field),
      ]),
    );
  };
  return redacted(value);
}
