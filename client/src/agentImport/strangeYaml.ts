import { isMap, isScalar, Lexer, parseDocument, visit } from 'yaml';

const MAX_NESTING = 40;
const MAX_INDENTATION = 200;
/** The lexer puts this before each scalar. */
const SCALAR_MARK = '\u001f';

/**
 * The YAML reader calls itself for every level: deep nesting ends the whole process, and no `catch`
 * helps. So the levels are counted first, as is the work that the text would make.
 */
function isReadable(source: string, maxTokens: number): boolean {
  let tokens = 0;
  let brackets = 0;
  let levelsOnLine = 0;
  let previous = '\n';
  for (const token of new Lexer().lex(source)) {
    if (++tokens > maxTokens) return false;
    if (previous === '\n' && token.length > MAX_INDENTATION && !token.trim()) return false;
    if (previous !== SCALAR_MARK) {
      if (token === '[' || token === '{') brackets++;
      else if (token === ']' || token === '}') brackets = Math.max(0, brackets - 1);
      else if (token === '-' || token === '?') levelsOnLine++;
      else if (token === '\n') levelsOnLine = 0;
      if (brackets + levelsOnLine > MAX_NESTING) return false;
    }
    previous = token;
  }
  return true;
}

interface YamlOptions {
  /** Bounds the work: a line of settings has some eight tokens. */
  maxTokens?: number;
  /** Reads values by the core schema alone, whatever tags they carry. */
  coreOnly?: boolean;
  /** References that a text may make to one of its parts. */
  maxAliasCount?: number;
}

/** The value of a YAML text that somebody else wrote; none for a text that can't be read. */
export function readStrangeYaml(
  source: string,
  { maxTokens = 10_000, coreOnly, maxAliasCount = 100 }: YamlOptions = {},
): unknown {
  if (!isReadable(source, maxTokens)) return undefined;
  const document = parseDocument(source, {
    // Errors and warnings must not quote the text: it may hold keys.
    logLevel: 'error',
    prettyErrors: false,
    // The reader's own check compares each key with all others.
    uniqueKeys: false,
    ...(coreOnly && { schema: 'core', resolveKnownTags: false }),
  });
  if (document.errors.length) return undefined;

  let isUnique = true;
  visit(document, {
    Map(_, map) {
      const keys = map.items.map(({ key }) => (isScalar(key) ? key.value : key));
      isUnique &&= new Set(keys).size === keys.length;
      return isUnique ? undefined : visit.BREAK;
    },
  });
  if (!isUnique || !isMap(document.contents)) return undefined;
  try {
    // The reader counts the part itself too.
    return document.toJS({ maxAliasCount: maxAliasCount + 1 });
  } catch {
    return undefined;
  }
}
