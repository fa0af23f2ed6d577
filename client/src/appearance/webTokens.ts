import { darkTokens, lightTokens, type Tokens } from './tokens';

// Web pages use a plainer background than the phone's screens.
export const webDarkOverrides = { background: '#0A0A0A' };
export const webLightOverrides = { background: '#FFFFFF' };
export const webDarkTokens: Tokens = { ...darkTokens, ...webDarkOverrides };
export const webLightTokens: Tokens = { ...lightTokens, ...webLightOverrides };

export const webTokensForAppearance = (appearance: string): Tokens =>
  appearance === 'light' ? webLightTokens : webDarkTokens;

export const RADIUS = '0.75rem';

/** `cardForeground` becomes "--card-foreground". */
export const cssVariableName = (name: string) =>
  `--${name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)}`;

const cssBlock = (selectors: string, scheme: string, values: Tokens) =>
  [
    `${selectors} {`,
    `  color-scheme: ${scheme};`,
    ...Object.entries(values).map(
      ([name, value]) => `  ${cssVariableName(name)}: ${value.toLowerCase()};`,
    ),
    `  --radius: ${RADIUS};`,
    '}',
  ].join('\n');

/** The web colors as CSS variables. Dark is the default until the page sets `data-theme`. */
export const renderTokensCss = () =>
  `${[
    '/* Generated from the design tokens. Do not edit. */',
    cssBlock(':root,\n[data-theme="dark"]', 'dark', webDarkTokens),
    cssBlock('[data-theme="light"]', 'light', webLightTokens),
  ].join('\n\n')}\n`;
