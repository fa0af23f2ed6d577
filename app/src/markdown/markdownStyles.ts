/*
 * Builds the style sheet of a Markdown text from a colour palette and keeps one sheet for each
 * palette. Components read it through `useMarkdownStyles`, which takes the palette from the
 * renderer context, or through `markdownStyles` if they hold the palette already. Two helpers
 * compare the direction of a text with that of the layout, for lists and users' texts. Any
 * direction other than `rtl` counts as left to right there, so in a left-to-right layout only a
 * right-to-left text stands out.
 */
import { fontWeight, type Tokens, typeScale } from '@wemblix/client/appearance';
import { textDirection } from '@wemblix/client/text';
import { useContext } from 'react';
import { I18nManager, StyleSheet, type TextStyle } from 'react-native';

import { MarkdownRendererContext } from './markdownContexts';

/** Space between blocks, also within quotes and lists. */
export const BLOCK_GAP = 8;

/**
 * Takes just the font size from the caption scale. No line height is set, so inline code doesn't
 * change that of the line it stands in.
 */
const mono = { fontFamily: 'monospace', fontSize: typeScale.caption.fontSize } as const;

/** Named after the node kinds. */
const createMarkdownStyles = (palette: Tokens) =>
  StyleSheet.create({
    body: { width: '100%', minWidth: 0, gap: BLOCK_GAP },
    text: { ...typeScale.body, color: palette.foreground },
    heading1: { ...typeScale.title, color: palette.foreground },
    heading2: { ...typeScale.headline, color: palette.foreground },
    heading3: { ...typeScale.body, fontWeight: fontWeight.semibold, color: palette.foreground },
    heading4: { ...typeScale.secondary, fontWeight: fontWeight.semibold },
    heading5: { ...typeScale.secondary, fontWeight: fontWeight.semibold },
    heading6: { ...typeScale.secondary, fontWeight: fontWeight.semibold },
    strong: { fontWeight: fontWeight.semibold, color: palette.foreground },
    strong_in_link: { fontWeight: fontWeight.semibold },
    em: { fontStyle: 'italic' },
    s: { textDecorationLine: 'line-through' },
    code_inline: { ...mono, color: palette.foreground },
    cursor: {
      width: 8,
      height: 16,
      borderRadius: 2,
      backgroundColor: palette.mutedForeground,
      transform: [{ translateX: 2 }, { translateY: 3 }],
    },

    link: { color: palette.link, textDecorationLine: 'underline' },
    website_link: { color: palette.foreground, fontWeight: fontWeight.medium },
    // Android ignores `textDecorationColor` and uses the text color.
    website_link_label: {
      color: palette.foreground,
      fontWeight: fontWeight.medium,
      textDecorationLine: 'underline',
      textDecorationColor: palette.input,
    },
    link_favicon_plate: { backgroundColor: palette.faviconPlate, padding: 2 },
    page_chip_title: {
      textDecorationLine: 'underline',
      textDecorationColor: /^#[\da-f]{6}$/i.test(palette.foreground)
        ? `${palette.foreground}4D`
        : palette.input,
    },
    plain_text: { color: palette.foreground },

    blockquote: {
      borderStartWidth: 3,
      borderColor: palette.faintForeground,
      paddingStart: 12,
      gap: BLOCK_GAP,
    },
    blockquote_text: { color: palette.mutedForeground },
    hr: { height: StyleSheet.hairlineWidth, backgroundColor: palette.border },
    list: { gap: BLOCK_GAP },
    bullet_list_icon: { backgroundColor: palette.faintForeground },
    ordered_list_icon: {
      ...typeScale.secondary,
      lineHeight: typeScale.body.lineHeight,
      color: palette.faintForeground,
      fontVariant: ['tabular-nums'],
    },
    task_icon: { borderColor: palette.faintForeground },
    task_mark: { color: palette.faintForeground },

    table: { borderWidth: StyleSheet.hairlineWidth, borderColor: palette.input },
    tr: { borderBottomWidth: StyleSheet.hairlineWidth, borderColor: palette.input },
    th: { ...typeScale.caption, fontWeight: fontWeight.medium, color: palette.foreground },
    td: { ...typeScale.caption, color: palette.mutedForeground },

    fence: { borderRadius: 10, overflow: 'hidden', backgroundColor: palette.secondary },
    fence_header: {
      borderBottomWidth: StyleSheet.hairlineWidth,
      borderColor: palette.border,
      paddingHorizontal: 12,
      paddingVertical: 6,
    },
    fence_language_label: { ...mono, color: palette.foreground },
    fence_code: { paddingHorizontal: 12, paddingVertical: 10 },
    fence_token: { ...mono, color: palette.foreground },
    fence_prose: { ...typeScale.body, color: palette.foreground },

    linked_image: { width: '100%', alignItems: 'flex-start', gap: 4 },
    image_placeholder: {
      flexDirection: 'row',
      alignItems: 'center',
      alignSelf: 'flex-start',
      gap: 6,
      minHeight: 32,
      maxWidth: '100%',
      paddingHorizontal: 10,
      borderWidth: 1,
      borderRadius: 8,
      borderColor: palette.border,
      backgroundColor: palette.background,
    },
    image_placeholder_icon: {
      width: 14,
      height: 11,
      borderWidth: 1.5,
      borderRadius: 2,
      borderColor: palette.mutedForeground,
    },
    image_placeholder_alt: { flexShrink: 1, fontSize: 14, color: palette.foreground },
    image_placeholder_host: { flexShrink: 1, fontSize: 13, color: palette.mutedForeground },
  });

/**
 * Inferred from the builder, so its keys are checked wherever they are used. `MarkdownBlock` looks
 * up headings by their node kind, so `heading1` to `heading6` have to keep the names of the kinds.
 */
type MarkdownStyles = ReturnType<typeof createMarkdownStyles>;
/**
 * Keyed by the palette object, not by its colours: an equal copy gets a sheet of its own, and a
 * palette that is changed in place keeps its old sheet. The weak keys let a palette that is no
 * longer used be collected along with its styles.
 */
const built = new WeakMap<Tokens, MarkdownStyles>();

/**
 * Cheap enough to call on each render, and the styles keep their identity as long as the palette
 * does. The underline of a page link is derived while building: a foreground of `#` and six hex
 * digits gets `4D` appended, so `#ffffff` becomes `#ffffff4D`, an alpha of 77 out of 255 or about
 * 30%. Another notation can't take that suffix, so the input colour is used instead.
 */
export function markdownStyles(palette: Tokens): MarkdownStyles {
  const styles = built.get(palette) ?? createMarkdownStyles(palette);
  // Also runs after a hit, where it stores the same sheet again.
  built.set(palette, styles);
  return styles;
}

/**
 * Without a provider above the component, the default of the context supplies the dark tokens. A
 * new context value rerenders the caller, but it gets the same sheet if the palette is still the
 * same object.
 */
export const useMarkdownStyles = (): MarkdownStyles =>
  markdownStyles(useContext(MarkdownRendererContext).palette);

/** Whether the text's direction differs from the layout direction. */
export const runsAgainstLayout = (text: string): boolean =>
  (textDirection(text) === 'rtl') !== I18nManager.getConstants().isRTL;

/** Aligns a text with the opposite direction to the other side. */
export const farSide = (text: string): TextStyle | undefined =>
  runsAgainstLayout(text) ? { textAlign: 'right' } : undefined;
