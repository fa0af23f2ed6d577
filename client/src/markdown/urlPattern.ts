import LinkifyIt from 'linkify-it';
import { literalPattern } from '../text/literalPattern';

// What follows a URL without a space isn't always a part of it.

/** Part of a URL only in pairs, as in "/wiki/Mercury_(planet)". */
const PAIRS = '() [] {} "" „“ “” «» （） 「」 『』 【】 《》 〈〉 ‹›'.split(' ');
/** Part of a URL only if it continues after them. */
const MARKS = `.,:;!?'‘’…*~،؛؟।`;
const NEVER_IN_URLS = '<>｜。、，：；！？';
/**
 * Part of a URL only in a Chinese or Japanese title, as in "/wiki/春天2：新的开始". To take linear time, the lookbehind
 * comes after the colon, and goes back no further than to the previous one.
 */
const TITLE_COLON = '：(?!https?:)(?<=[\\u3040-\\u9fff：][^\\s/：]*：)';

const OTHERS = `[^\\s${NEVER_IN_URLS}${MARKS}${literalPattern(PAIRS.join(''))}]+`;
const IN_PAIRS = PAIRS.map((pair) => {
  const [open, close] = Array.from(pair, literalPattern);
  return `${open}[^\\s${close}]{0,1000}${close}`;
});
// Nothing separates the URL from the rest in "**https://a.example/b**를" and "<img src='https://a.example/b'/>".
// Must be the end of the pattern: if anything after it could fail, long URLs would backtrack.
const PATH = `(?:(?=[/?#])(?:(?:(?!\\*\\*|'/>)[${MARKS}]|${TITLE_COLON})*(?:${OTHERS}|${IN_PAIRS.join('|')}))+)?`;

/**
 * Returns the source of a regular expression that matches the part of a URL after "https:". Keep the
 * expression, since it takes long to compile.
 */
export function urlPattern(): string {
  const { re } = new LinkifyIt();
  // No top-level domain has both ASCII and other letters: "a.example查看" ends before "查看".
  const textFollows = `(?=[^\\s!-}])(?!(?:-|${re.src_pseudo_letter})*\\.${re.src_pseudo_letter})`;
  const hostBeforeText = `(?:${re.src_domain}\\.){0,10}[a-z][a-z\\d-]+(?::\\d+)?${textFollows}`;
  return `//${re.src_auth}(?:${hostBeforeText}|${re.src_host_port_strict}${PATH})`;
}
