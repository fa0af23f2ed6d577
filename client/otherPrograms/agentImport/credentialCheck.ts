/** A credential format that vendors use only for secrets. */
interface CredentialForm {
  form: RegExp;
  /** The captured part must look random, since it could otherwise be ordinary words. */
  isRandom?: boolean;
}

const CREDENTIALS: readonly CredentialForm[] = [
  {
    form: /(?<![\w-])sk-(?:ant-(?:api\d+-)?|or-v1-|proj-)?([\w-]{20,})/g,
    isRandom: true,
  },
  { form: /\bgh[opsur]_[a-zA-Z\d]{36}/g },
  { form: /\bgithub_pat_\w{22}/g },
  { form: /\bxox[abeprs]-[a-zA-Z\d-]{10}/g },
  { form: /\b(?:AKIA|ASIA)[A-Z\d]{16}\b/g },
  { form: /\bAIza[\w-]{35}(?![\w-])/g },
  { form: /\bglpat-[\w-]{20}/g },
  { form: /\bhf_[a-zA-Z\d]{30}/g },
  { form: /\b[rs]k_live_[a-zA-Z\d]{20}/g },
  { form: /-----BEGIN [A-Z\d ]*PRIVATE KEY-----/g },
  { form: /\bbearer\s+([\w.~+/-]{24,}=*)/gi, isRandom: true },
];

const looksRandom = (text: string): boolean =>
  /[a-z]/i.test(text) && /\d/.test(text) && new Set(text).size > 4;

export const looksLikeCredential = (text: string): boolean =>
  CREDENTIALS.some(({ form, isRandom }) =>
    isRandom
      ? Array.from(text.matchAll(form)).some(([, token = '']) => looksRandom(token))
      : text.search(form) >= 0,
  );
