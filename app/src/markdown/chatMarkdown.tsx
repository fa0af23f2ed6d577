import { type Appearance, darkTokens, type Tokens } from '@wemblix/client/appearance';
import {
  colouredBlocks,
  createMarkdownReader,
  growingMarkdown,
  isDrawable,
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
  /** The text still grows. */
  streaming?: boolean;
  renderMention?: RenderMention;
  onOpenPage?: OpenPage;
  palette?: Tokens;
  colorScheme?: Appearance;
}

/** What a bot wrote. Nothing of it is trusted: neither its links nor its pictures nor its diagrams. */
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
  // Colours would have to be found anew for the whole last block with each word that arrives.
  const coloured = Math.min(colouredBlocks(blocks), blocks.length - (streaming ? 1 : 0));
  const draw = (node: MarkdownNode, index: number): ReactNode => (
    <PlainCodeContext value={index >= coloured}>
      <MarkdownBlock node={node} textStyle={styles.text} />
    </PlainCodeContext>
  );
  if (!isDrawable(blocks)) return <PlainText text={text} color={palette.foreground} />;
  return (
    <MarkdownRendererContext value={renderer}>
      <StreamingContext value={streaming}>
        <LinkFaviconsPausedContext value={streaming}>
          <View style={styles.body}>{inOrder(shown.map(draw))}</View>
        </LinkFaviconsPausedContext>
      </StreamingContext>
    </MarkdownRendererContext>
  );
}
