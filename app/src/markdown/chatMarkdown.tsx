/*
 * Turns the Markdown text of a chat into native views, with plain text as the way out. The outer
 * component supplies the error boundary, whose fallback shows the raw text; the inner one parses
 * the text into blocks, wraps them in contexts and renders them in order. While the text is
 * streaming, it first passes through growingMarkdown, gets a cursor, pauses link favicons and
 * leaves its last block without highlighting.
 */
import { type Appearance, darkTokens, type Tokens } from '@wemblix/client/appearance';
import {
  colouredBlocks,
  createMarkdownReader,
  growingMarkdown,
  isRenderable,
  type MarkdownNode,
  withCursor,
} from '@wemblix/client/markdown';
import { memo, type ReactNode, useState } from 'react';
import { View } from 'react-native';

import { RenderBoundary } from '../monitoring/renderBoundary';
import { inOrder } from './inOrder';
import { useNativeLinkConfirm } from './linkPrompt';
import { MarkdownBlock } from './markdownBlocks';
import {
  LinkFaviconsPausedContext,
  type MarkdownRenderer,
  MarkdownRendererContext,
  type OpenPage,
  PlainCodeContext,
  type RenderMention,
  StreamingContext,
} from './markdownContexts';
import { markdownStyles } from './markdownStyles';
import { PlainText } from './plainText';

interface ChatMarkdownProps {
  children: string;
  /** True while the text is incomplete. */
  streaming?: boolean;
  renderMention?: RenderMention;
  onOpenPage?: OpenPage;
  palette?: Tokens;
  colorScheme?: Appearance;
}

/** Renders untrusted Markdown of a bot, with its links, images and diagrams. */
export const ChatMarkdown = memo(function ChatMarkdown(props: ChatMarkdownProps) {
  const { children: text, palette = darkTokens } = props;
  return (
    <RenderBoundary
      record={text}
      operation="markdown.render"
      fallback={<PlainText text={text} color={palette.foreground} />}
    >
      <FormattedText {...props} />
    </RenderBoundary>
  );
});

function FormattedText(props: ChatMarkdownProps) {
  const { children: text, streaming = false, renderMention, onOpenPage } = props;
  const { palette = darkTokens, colorScheme = 'dark' } = props;
  const openLink = useNativeLinkConfirm();
  // React calls createMarkdownReader for the first render and keeps the result, so one reader
  // serves each later version of the text. Creating it in the body would discard whatever a reader
  // keeps between calls.
  const [read] = useState(createMarkdownReader);
  const blocks = read(streaming ? growingMarkdown(text) : text, !streaming);
  const shown = streaming ? withCursor(blocks) : blocks;
  const styles = markdownStyles(palette);

  const renderer: MarkdownRenderer = {
    palette,
    colorScheme,
    renderMention,
    onOpenPage,
    openLink: (address) => void openLink(address),
  };
  // Skips highlighting in the last block while streaming, as it would run again for each token.
  const highlighted = Math.min(colouredBlocks(blocks), blocks.length - (streaming ? 1 : 0));
  // With 5 blocks while streaming, `highlighted` is at most 4, so the block at index 4 is plain
  // even if colouredBlocks allows all 5. Once streaming ends, only the limit from colouredBlocks
  // remains.
  const renderBlock = (node: MarkdownNode, index: number): ReactNode => (
    <PlainCodeContext value={index >= highlighted}>
      <MarkdownBlock node={node} textStyle={styles.text} />
    </PlainCodeContext>
  );
  // Falls back to the complete raw text, not to the version prepared for streaming.
  if (!isRenderable(blocks)) return <PlainText text={text} color={palette.foreground} />;
  return (
    <MarkdownRendererContext value={renderer}>
      <StreamingContext value={streaming}>
        <LinkFaviconsPausedContext value={streaming}>
          <View style={styles.body}>{inOrder(shown.map(renderBlock))}</View>
        </LinkFaviconsPausedContext>
      </StreamingContext>
    </MarkdownRendererContext>
  );
}
