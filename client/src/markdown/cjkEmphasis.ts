import type MarkdownIt from 'markdown-it';

const CJK = String.raw`(?:[\u2e80-\u2fff\u3001-\u9fff\uac00-\ud7af\uf900-\ufaff\uff01-\uffdc]|[\ud840-\ud8bf][\udc00-\udfff])`;
const ENDS_IN_CJK = new RegExp(`${CJK}$`);
const STARTS_WITH_CJK = new RegExp(`^${CJK}`);

/**
 * Markdown decides from the spaces and punctuation around an asterisk whether emphasis can start or
 * end there. Chinese, Japanese and Korean have no spaces between a quotation mark and the next
 * word, so beside their characters an asterisk can do both, as within a word.
 */
export function letEmphasisTouchCjk(parser: MarkdownIt): void {
  parser.inline.State = class extends parser.inline.State {
    override scanDelims(start: number, canSplitWord: boolean) {
      const found = super.scanDelims(start, canSplitWord);
      const end = start + found.length;
      const before = this.src.slice(Math.max(0, start - 2), start);
      const after = this.src.slice(end, Math.min(end + 2, this.posMax));
      if (!canSplitWord || !(ENDS_IN_CJK.test(before) || STARTS_WITH_CJK.test(after))) return found;
      return { ...found, can_open: /^\S/.test(after), can_close: /\S$/.test(before) };
    }
  };
}
