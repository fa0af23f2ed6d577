import { jsonOnOneLine } from '../skills/jsonOnOneLine';

const MAX_NAME_LENGTH = 80;

/** The last number used per name, so that finding names for many duplicates takes linear time. */
const lastNumbers = new WeakMap<Set<string>, Map<string, number>>();

/** Makes a name unique and adds it to `taken`. Numbers precede the suffix: "notes-2.md". */
export function freeName(wanted: string, taken: Set<string>, suffix = ''): string {
  const key = wanted.toLowerCase();
  const base = suffix && key.endsWith(suffix) ? wanted.slice(0, -suffix.length) : wanted;
  const numbers = lastNumbers.get(taken) ?? new Map<string, number>();
  lastNumbers.set(taken, numbers);

  let name = wanted;
  let number = numbers.get(key) ?? 1;
  while (taken.has(name.toLowerCase())) {
    const tail = `-${++number}${wanted.slice(base.length)}`;
    name = base.slice(0, Math.max(1, MAX_NAME_LENGTH - tail.length)) + tail;
  }
  numbers.set(key, number);
  taken.add(name.toLowerCase());
  return name;
}

/** Whether YAML parses the unquoted name as this string. */
const isPlainYamlText = (name: string): boolean =>
  /^[a-z\d][\w .-]*$/i.test(name) &&
  name.trimEnd() === name &&
  !/^(?:true|false|null|yes|no|on|off|\d+(?:\.\d*)?)$/i.test(name);

const LINE_BREAK = '(?:\\r\\n|\\r(?!\\n)|\\n)';
const FRONT_MATTER = new RegExp(`^(\\uFEFF?---${LINE_BREAK})([\\s\\S]*?)${LINE_BREAK}---`);
const NAME_KEY = /(?:^|[\r\n])name[ \t]*:/;
const ONE_LINE = /^[^\r\n]*/;
/** A line and the following lines that are indented or empty. */
const BLOCK = new RegExp(`^[^\\r\\n]*(?:${LINE_BREAK}(?:[ \\t][^\\r\\n]*|(?=[\\r\\n]|$)))*`);

export function renameSkillMd(text: string, name: string): string {
  const [, opening = '', frontMatter = ''] = FRONT_MATTER.exec(text) ?? [];
  const key = NAME_KEY.exec(frontMatter);
  if (!key) return text;
  const start = key.index + key[0].length;
  const value = frontMatter.slice(start);
  const isBlock = /^[ \t]*[|>]/.test(value);
  const end = start + ((isBlock ? BLOCK : ONE_LINE).exec(value)?.[0].length ?? 0);
  const written = isPlainYamlText(name) ? name : jsonOnOneLine(name);
  return `${text.slice(0, opening.length + start)} ${written}${text.slice(opening.length + end)}`;
}
