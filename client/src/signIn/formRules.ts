import { MAX_PASSWORD_LENGTH } from '../server';

/** The server's minimum. */
export const MIN_PASSWORD_LENGTH = 8;

/** For the `passwordRules` prop, from which password managers generate a password. */
export const PASSWORD_RULES = `minlength: ${MIN_PASSWORD_LENGTH}; maxlength: ${MAX_PASSWORD_LENGTH};`;

/** Common email domains. The first one that is similar enough to a typed domain is suggested. */
const COMMON_MAIL_DOMAINS = [
  'gmail.com',
  'googlemail.com',
  'yahoo.com',
  'ymail.com',
  'rocketmail.com',
  'hotmail.com',
  'outlook.com',
  'live.com',
  'msn.com',
  'icloud.com',
  'me.com',
  'mac.com',
  'aol.com',
  'protonmail.com',
  'proton.me',
  'qq.com',
  '163.com',
  '126.com',
  'foxmail.com',
  'sina.com',
];

const TOP_LEVEL_TYPOS = 'con cmo ocm vom xom dom cpm comm coom come'.split(' ');

const MAX_DOMAIN_LENGTH = 253;
/** Shorter names are too similar to each other to detect a typo. */
const MIN_CORRECTED_NAME_LENGTH = 5;

/** Suggests a correction for a mistyped domain, or returns undefined. */
export function suggestEmailCorrection(email: string): string | undefined {
  const text = email.trim();
  const at = text.lastIndexOf('@');
  const domain = at > 0 ? correctedDomain(text.slice(at + 1).toLowerCase()) : undefined;
  return domain && text.slice(0, at + 1) + domain;
}

function correctedDomain(domain: string): string | undefined {
  if (domain.length > MAX_DOMAIN_LENGTH || COMMON_MAIL_DOMAINS.includes(domain)) return undefined;
  const [name, typedTopLevel] = splitDomain(domain);
  const isTypo = TOP_LEVEL_TYPOS.includes(typedTopLevel);
  const topLevel = isTypo ? 'com' : typedTopLevel;

  const isMeant = (known: string) => {
    if (withoutDots(domain) === withoutDots(known)) return true;
    const [knownName, knownTopLevel] = splitDomain(known);
    if (knownName.length < MIN_CORRECTED_NAME_LENGTH) return false;
    if (name === knownName) return editDistance(topLevel, knownTopLevel) <= 1;
    return (
      topLevel === knownTopLevel && name[0] === knownName[0] && editDistance(name, knownName) <= 1
    );
  };
  return COMMON_MAIL_DOMAINS.find(isMeant) ?? (isTypo ? `${name}.com` : undefined);
}

const withoutDots = (domain: string) => domain.replaceAll('.', '');

function splitDomain(domain: string): [name: string, topLevel: string] {
  const dot = domain.lastIndexOf('.');
  return dot < 0 ? [domain, ''] : [domain.slice(0, dot), domain.slice(dot + 1)];
}

/** The Damerau–Levenshtein distance, which counts a swap of adjacent letters as one edit. */
export function editDistance(a: string, b: string): number {
  let beforeLast: number[] = [];
  let last = Array.from({ length: b.length + 1 }, (_, column) => column);
  for (let row = 1; row <= a.length; row += 1) {
    const current = [row];
    for (let column = 1; column <= b.length; column += 1) {
      const isSame = a[row - 1] === b[column - 1];
      const isSwapped = a[row - 1] === b[column - 2] && a[row - 2] === b[column - 1];
      current[column] = Math.min(
        last[column]! + 1,
        current[column - 1]! + 1,
        last[column - 1]! + (isSame ? 0 : 1),
        isSwapped ? beforeLast[column - 2]! + 1 : Number.POSITIVE_INFINITY,
      );
    }
    beforeLast = last;
    last = current;
  }
  return last[b.length]!;
}

/** Defaults to the local part of the email address. */
export const newAccountName = (name: string, email: string): string =>
  name.trim() || email.trim().split('@')[0] || 'User';

export const SIGN_IN_CODE_LENGTH = 6;

/** Arabic, Persian and full-width digits. The last four bits of each are its value. */
const OTHER_DIGITS = /[\u0660-\u0669\u06f0-\u06f9\uff10-\uff19]/g;

export const withLatinDigits = (text: string): string =>
  text.replace(OTHER_DIGITS, (digit) => String(digit.charCodeAt(0) & 15));

/** Digits before or after the `rejected` code are a new one. */
export function signInCodeIn(text: string, rejected = ''): string {
  const digits = withLatinDigits(text).replace(/\D/g, '');
  return (digits.replace(rejected, '') || digits).slice(0, SIGN_IN_CODE_LENGTH);
}
