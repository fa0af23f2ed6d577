import { isMap, isScalar, Lexer, parseDocument, visit } from 'yaml';

const MAX_NESTING = 40;
const MAX_INDENTATION = 200;
/** The lexer emits this before each scalar. */
const SCALAR_MARK = '\u001f';

/**
 * The YAML parser is recursive: deep nesting overflows the stack and can end the process.
 * Therefore, nesting and size are checked with the lexer first.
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
  /** Limits the work. A line of a config file has about eight tokens. */
  maxTokens?: number;
  /** Uses only the core schema and ignores tags. */
  coreOnly?: boolean;
  /** The maximum number of aliases to the same node. */
  maxAliasCount?: number;
}

/** Parses untrusted YAML. Returns undefined if it is invalid or unsafe. */
export function readUntrustedYaml(
  source: string,
  { maxTokens = 10_000, coreOnly, maxAliasCount = 100 }: YamlOptions = {},
): unknown {
  if (!isReadable(source, maxTokens)) return undefined;
  const document = parseDocument(source, {
    // Log messages must not quote the text, which may contain keys.
    logLevel: 'error',
    prettyErrors: false,
    // The parser's own check takes quadratic time.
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
    // The parser counts the anchor itself, too.
    return document.toJS({ maxAliasCount: maxAliasCount + 1 });
  } catch {
    return undefined;
  }
}
