/*
 * Supplies the color themes and grammars for highlighting code with prism-react-renderer. Both are
 * prepared on first use: the two themes are built together and kept in a module variable, and an
 * extra grammar is required when a fence first names its language. Loading one changes the shared
 * `Prism.languages`, so later fences find it there.
 */
import type { Appearance } from '@wemblix/client/appearance';
import { Prism, type PrismTheme, themes } from 'prism-react-renderer';

/** Replaces theme colors whose contrast on the code background is too low. */
const READABLE: Readonly<Record<string, string>> = {
  'hsl(230, 4%, 64%)': '#626368',
  'hsl(35, 99%, 36%)': '#9A5000',
  'hsl(5, 74%, 59%)': '#BD3028',
  'hsl(119, 34%, 47%)': '#1E7321',
  'hsl(221, 87%, 60%)': '#275BD3',
  'hsl(198, 99%, 37%)': '#00699F',
  'hsl(220, 10%, 40%)': '#979EAC',
  'hsl(286, 60%, 67%)': '#D081E7',
  'hsl(355, 65%, 65%)': '#F27C84',
};

const readable = ({ plain, styles }: PrismTheme): PrismTheme => ({
  plain,
  styles: styles.map(({ types, style }) => {
    // The lookup needs the exact color string, so a style with another color, or with none, stays
    // unchanged.
    const color = READABLE[style.color ?? ''];
    return { types, style: color ? { ...style, color } : style };
  }),
});

let codeThemes: Record<Appearance, PrismTheme> | undefined;

export function codeTheme(appearance: Appearance): PrismTheme {
  codeThemes ??= { light: readable(themes.oneLight), dark: readable(themes.oneDark) };
  return codeThemes[appearance];
}

/** Languages not included in prism-react-renderer. */
const MORE_LANGUAGES: Readonly<Record<string, () => void>> = {
  bash: () => require('prismjs/components/prism-bash'),
  csharp: () => require('prismjs/components/prism-csharp'),
  diff: () => require('prismjs/components/prism-diff'),
  java: () => require('prismjs/components/prism-java'),
  // The PHP grammar uses the templating helpers, so prism-markup-templating has to be loaded
  // first.
  php() {
    require('prismjs/components/prism-markup-templating');
    require('prismjs/components/prism-php');
  },
  ruby: () => require('prismjs/components/prism-ruby'),
  toml: () => require('prismjs/components/prism-toml'),
};

const OTHER_NAMES: Readonly<Record<string, string>> = {
  'c#': 'csharp',
  console: 'bash',
  cs: 'csharp',
  patch: 'diff',
  rb: 'ruby',
  sh: 'bash',
  shell: 'bash',
  zsh: 'bash',
};

/** Returns Prism's name of a language, after loading its grammar. */
export function codeLanguage(written: string): string {
  const lowered = written.toLowerCase() || 'text';
  // The own-property checks keep a fence labelled 'constructor' from finding a member inherited
  // from Object.prototype. 'SH' becomes 'sh' and then 'bash'; a name in neither table is returned
  // in lower case.
  const name = Object.hasOwn(OTHER_NAMES, lowered) ? OTHER_NAMES[lowered]! : lowered;
  if (Object.hasOwn(MORE_LANGUAGES, name) && !Object.hasOwn(Prism.languages, name)) {
    // Grammar modules register themselves with the global `Prism`.
    Object.assign(globalThis, { Prism });
    MORE_LANGUAGES[name]!();
  }
  return name;
}
