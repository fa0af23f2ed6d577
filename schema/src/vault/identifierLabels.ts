/** Words for user identifiers in English, Spanish and Hebrew, without accents. */
const IDENTIFIER_WORDS = new Set(
  `
  id user username login email mail phone mobile cell tel telephone account member customer
  usuario correo telefono celular movil cuenta cliente miembro socio identificacion identidad
  documento rfc curp dni rut cedula nif cif matricula זהות תז טלפון נייד פלאפון סלולרי מייל
  אימייל דואל משתמש חשבון לקוח חבר
  `.match(/\S+/g),
);
/** Additional words that such labels may contain. */
const FILLER_WORDS = new Set(
  `
  number no num name address or and of your the last first digit digits national tax employee
  e numero nro nombre direccion o u y de del la el tu su electronico empleado fiscal nacional
  ultimo ultimos primer primeros digito digitos תעודת מספר שם כתובת או של ו אחרונות ספרות
  לאומי עובד מס
  `.match(/\S+/g),
);
const HEBREW_ARTICLE = '\u05d4';

/**
 * Does a login field with this label contain an identifier, which can be shown, instead of a
 * secret?
 */
export function isIdentifierLabel(label: string): boolean {
  const plain = label
    .normalize('NFKC')
    .normalize('NFD')
    .replace(/[\p{M}\p{Cf}]/gu, '')
    .toLowerCase();
  // Symbols other than punctuation and spaces are separate tokens, which make a label unknown.
  const tokens = plain.match(/[\p{L}\p{N}.'"\u05f3\u05f4]+|[^\p{L}\p{N}\p{Z}\p{P}\s]/gu) ?? [];
  const words = tokens.map((token) => token.replace(/[.'"\u05f3\u05f4]/g, '')).filter(Boolean);
  const isIn = (list: ReadonlySet<string>, word: string) =>
    list.has(word) || (word.startsWith(HEBREW_ARTICLE) && list.has(word.slice(1)));
  return (
    words.some((word) => isIn(IDENTIFIER_WORDS, word)) &&
    words.every(
      (word) => isIn(IDENTIFIER_WORDS, word) || isIn(FILLER_WORDS, word) || /^\p{N}+$/u.test(word),
    )
  );
}
