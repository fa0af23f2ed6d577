/*
 * Renders links as pressable text, for bots' Markdown and for users' plain text. `MarkdownLink`
 * tries an address as a page, then as a mention, then as a web URL, and shows just the words if
 * none fits. `LinkifiedText` splits a plain string into parts instead, and opens URLs through its
 * own confirm hook rather than the renderer context. Both share `LinkText` for presses,
 * `WebLinkLabel` for the icon before a website's name and `MarkdownPageChip` for pages.
 */
import { fontWeight, type Tokens, typeScale } from '@wemblix/client/appearance';
import {
  type LinkPart,
  linkFaviconOrigin,
  linkLabel,
  type MarkdownNode,
  markdownMentionId,
  markdownPageId,
  PAGE_ICON,
  plainTextLinkParts,
  sanitizeMarkdownUrl,
} from '@wemblix/client/markdown';
import { limitStackedMarks } from '@wemblix/client/text';
import { memo, type ReactNode, useContext } from 'react';
import {
  Pressable,
  type PressableProps,
  type StyleProp,
  Text,
  type TextProps,
  type TextStyle,
  type ViewStyle,
} from 'react-native';

import { pressedByInnerClicks } from '../platform/innerClicks';
import { InlineBox } from '../ui/inlineBox';
import { inOrder } from './inOrder';
import { LinkFavicon } from './linkFavicon';
import { useNativeLinkConfirm } from './linkPrompt';
import {
  MarkdownLongPressContext,
  MarkdownRendererContext,
  type OpenPage,
} from './markdownContexts';
import { farSide, useMarkdownStyles } from './markdownStyles';
import { PageIcon } from './pageIcon';

/** Pressable text that forwards long presses to the message. */
function LinkText(props: TextProps) {
  // The caller's props are spread last, so they win over the role and the handlers set before
  // them.
  return (
    <Text
      role="link"
      onLongPress={useContext(MarkdownLongPressContext)}
      {...pressedByInnerClicks(props.onPress)}
      {...props}
    />
  );
}

interface NativeLinkProps extends Pick<TextProps, 'accessibilityLabel' | 'children'> {
  href: string;
  style?: StyleProp<TextStyle>;
}

export function NativeLink({ href, ...props }: NativeLinkProps) {
  const { openLink } = useContext(MarkdownRendererContext);
  return <LinkText onPress={() => openLink(href)} {...props} />;
}

interface NativeBlockLinkProps extends Pick<PressableProps, 'children'> {
  href: string;
  style?: StyleProp<ViewStyle>;
}

/** A link that contains an image. `href` is a URL or the address of a page. */
export function NativeBlockLink({ href, ...props }: NativeBlockLinkProps) {
  const { openLink, onOpenPage } = useContext(MarkdownRendererContext);
  const longPress = useContext(MarkdownLongPressContext);
  const pageId = markdownPageId(href);
  // Page addresses never reach `openLink`: without a page handler, pressing one does nothing.
  const open = () => (pageId ? onOpenPage?.(pageId) : openLink(href));
  return <Pressable role="link" onPress={open} onLongPress={longPress} {...props} />;
}

// Keeps the icon on the line of the first word, and isolates the text direction of a URL.
const WORD_JOINER = '\u2060';
/**
 * Opens a first strong isolate: the label takes its direction from its own first strong character
 * and doesn't reorder the words around it.
 */
const ISOLATE = '\u2068';
/**
 * Has to follow each `ISOLATE`, or the isolation would last until the end of the paragraph.
 */
const END_ISOLATE = '\u2069';

interface WebLinkLabelProps {
  href: string;
  plate: StyleProp<ViewStyle>;
  iconColor: string;
  children: ReactNode;
}

/**
 * Returns a fragment, so that icon and label flow within the text of the surrounding link, which
 * supplies the style and the press handler.
 */
const WebLinkLabel = ({ href, plate, iconColor, children }: WebLinkLabelProps) => (
  <>
    <LinkFavicon href={href} plate={plate} color={iconColor} />
    {WORD_JOINER + ISOLATE}
    {children}
    {END_ISOLATE}
  </>
);

/**
 * The words of a link if all its children are plain text, so `foo` and ` bar` give `foo bar`. A
 * single formatted child gives null, but no children at all give an empty string, since `every`
 * holds for an empty list.
 */
const wordsOf = ({ children }: MarkdownNode): string | null =>
  children.every(({ kind }) => kind === 'text')
    ? children.map(({ content }) => content).join('')
    : null;

/** A link in a bot's text: to a website, a page or a bot, or plain text if it is unsafe. */
export function MarkdownLink({ node, children }: { node: MarkdownNode; children: ReactNode }) {
  const { palette } = useContext(MarkdownRendererContext);
  const styles = useMarkdownStyles();
  const words = wordsOf(node);
  const pageId = markdownPageId(node.address);
  if (pageId)
    return (
      <MarkdownPageChip pageId={pageId} titleStyle={styles.page_chip_title}>
        {children}
      </MarkdownPageChip>
    );
  const botId = markdownMentionId(node.address);
  // A mention with formatted words passes an empty name, as `wordsOf` has none to offer.
  if (botId)
    return (
      <MarkdownMention id={botId} name={words ?? ''}>
        {children}
      </MarkdownMention>
    );
  const href = sanitizeMarkdownUrl(node.address ?? '');
  // A refused address leaves the words readable, but without a role or a press handler.
  if (!href) return <Text>{children}</Text>;
  // An address without an origin for an icon gets the ordinary link style.
  if (!linkFaviconOrigin(href))
    return (
      <NativeLink href={href} style={styles.link}>
        {children}
      </NativeLink>
    );
  // Formatted words have no label: the children are then shown with their formatting, and no
  // accessibility label is set.
  const label = words === null ? undefined : linkLabel(words, href);
  return (
    <NativeLink href={href} style={styles.website_link} accessibilityLabel={label}>
      <WebLinkLabel
        href={href}
        plate={styles.link_favicon_plate}
        iconColor={palette.mutedForeground}
      >
        <Text style={styles.website_link_label}>{label ?? children}</Text>
      </WebLinkLabel>
    </NativeLink>
  );
}

function MarkdownMention(props: { id: string; name: string; children: ReactNode }) {
  const { renderMention } = useContext(MarkdownRendererContext);
  // `??` covers both a missing renderer and one that returns nothing for an unknown bot. The
  // link's words are shown in either case.
  return renderMention?.(props.id, props.name) ?? <Text>{props.children}</Text>;
}

interface MarkdownPageChipProps {
  pageId: string;
  titleStyle: StyleProp<TextStyle>;
  onOpenPage?: OpenPage;
  children: ReactNode;
}

/** A link to a page of the space. */
function MarkdownPageChip({ pageId, titleStyle, children, ...props }: MarkdownPageChipProps) {
  const renderer = useContext(MarkdownRendererContext);
  // A handler in the props wins over that of the renderer context. If neither exists, the chip is
  // reduced to its words.
  const onOpenPage = props.onOpenPage ?? renderer.onOpenPage;
  if (!onOpenPage) return <Text>{children}</Text>;
  return (
    <LinkText onPress={() => onOpenPage(pageId)}>
      <InlineBox
        width={CHIP_ICON_WIDTH + (CHIP_HEIGHT * 7) / 17}
        height={CHIP_HEIGHT}
        drop={(CHIP_HEIGHT * 2) / 17}
      >
        <PageIcon colors={renderer.palette} width={CHIP_ICON_WIDTH} />
      </InlineBox>
      <Text style={titleStyle}>{children}</Text>
    </LinkText>
  );
}

/**
 * At a body size of 16, the icon is 17 high, its box is 7 wider than the icon and the drop is 2.
 * Other sizes scale all three in proportion.
 */
const CHIP_HEIGHT = (typeScale.body.fontSize * 17) / 16;
/**
 * Follows from the icon's own proportions, so changing the height can't distort it.
 */
const CHIP_ICON_WIDTH = (CHIP_HEIGHT * PAGE_ICON.width) / PAGE_ICON.height;

interface LinkifiedTextProps {
  children: string;
  color: string;
  linkColor: string;
  palette: Tokens;
  renderText?: (text: string) => ReactNode;
  onOpenPage?: OpenPage;
}

/** Plain text of a user, in which only URLs and pages are links. */
export const LinkifiedText = memo(function LinkifiedText(props: LinkifiedTextProps) {
  const { children: text, color, linkColor, palette, renderText, onOpenPage } = props;
  const openLink = useNativeLinkConfirm();
  const underlined = { textDecorationLine: 'underline', textDecorationColor: linkColor } as const;

  const renderPart = (part: LinkPart): ReactNode => {
    // `renderText` lets the caller render the words between links; without it, the bare string is
    // used.
    if (part.type === 'text') return renderText ? renderText(part.value) : part.value;
    if (part.type === 'page')
      return (
        <MarkdownPageChip pageId={part.pageId} titleStyle={underlined} onOpenPage={onOpenPage}>
          {part.value}
        </MarkdownPageChip>
      );
    const { value, href } = part;
    const open = () => void openLink(href);
    if (!linkFaviconOrigin(href))
      return (
        <LinkText onPress={open} style={[underlined, { color: linkColor }]}>
          {value}
        </LinkText>
      );
    // The words are always a plain string here, so the label replaces them both on the screen and
    // for a screen reader.
    const label = linkLabel(value, href);
    const labelStyle = { color, fontWeight: fontWeight.medium };
    return (
      <LinkText onPress={open} style={labelStyle} accessibilityLabel={label}>
        <WebLinkLabel
          href={href}
          plate={{ backgroundColor: palette.faviconPlate, padding: 2 }}
          iconColor={color}
        >
          <Text style={[labelStyle, underlined]}>{label}</Text>
        </WebLinkLabel>
      </LinkText>
    );
  };
  // Stacked marks are limited before the text is split, so links are made from the limited text
  // too. The direction is taken from the text as it was passed in.
  return (
    <Text style={[typeScale.body, { color }, farSide(text)]}>
      {inOrder(plainTextLinkParts(limitStackedMarks(text)).map(renderPart))}
    </Text>
  );
});
