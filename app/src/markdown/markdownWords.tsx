/*
 * Turns parsed markdown nodes into React Native elements. Each top-level node becomes an image, a
 * block link or a Text, and renderWords then descends through the children of such a Text to build
 * nested styled spans. Block links call MarkdownWords again on their own children, passing
 * themselves along as the link, so that images and bold text inside know they are part of one.
 */
import {
  cellPlainText,
  type MarkdownNode,
  markdownPageId,
  remoteMarkdownImage,
  sanitizeMarkdownUrl,
} from '@wemblix/client/markdown';
import { type ReactNode, useContext } from 'react';
import { type StyleProp, Text, type TextProps, type TextStyle, View } from 'react-native';

import { inOrder } from './inOrder';
import { MarkdownRendererContext } from './markdownContexts';
import { LinkedRemoteImage, MarkdownImage } from './markdownImages';
import { MarkdownLink, NativeBlockLink } from './markdownLinks';
import { BLOCK_GAP, farSide, useMarkdownStyles } from './markdownStyles';

type Styles = ReturnType<typeof useMarkdownStyles>;

interface MarkdownWordsProps extends Pick<TextProps, 'role'> {
  nodes: readonly MarkdownNode[];
  style: StyleProp<TextStyle>;
  link?: MarkdownNode;
}

/** Inline content of a block: text, with images between. */
export function MarkdownWords({ nodes, role, style, link }: MarkdownWordsProps) {
  const styles = useMarkdownStyles();
  const renderNode = (node: MarkdownNode): ReactNode => {
    if (node.kind === 'image') return <MarkdownImage node={node} link={link} />;
    if (node.kind === 'blocklink') return <BlockLink node={node} style={style} />;
    // farSide gets the plain text of the whole node, not of a single word, so its style applies to
    // the Text as a unit.
    return (
      <Text role={role} style={[style, farSide(cellPlainText(node))]}>
        {renderWords(node, styles, !!link)}
      </Text>
    );
  };
  return inOrder(nodes.map(renderNode));
}

/**
 * Recursive: each styled span renders its own children with the same styles. isInLink becomes true
 * below a link and stays true further down, so bold text inside a link gets strong_in_link at
 * whatever depth.
 */
function renderWords({ children }: MarkdownNode, styles: Styles, isInLink: boolean): ReactNode {
  const renderNode = (word: MarkdownNode): ReactNode => {
    switch (word.kind) {
      case 'softbreak':
      case 'hardbreak':
        return '\n';
      case 'code_inline':
        return <Text style={styles.code_inline}>{word.content}</Text>;
      case 'strong':
        return (
          <Text style={isInLink ? styles.strong_in_link : styles.strong}>
            {renderWords(word, styles, isInLink)}
          </Text>
        );
      case 'em':
      case 's':
        return <Text style={styles[word.kind]}>{renderWords(word, styles, isInLink)}</Text>;
      case 'link':
        return <MarkdownLink node={word}>{renderWords(word, styles, true)}</MarkdownLink>;
      case 'cursor':
        return <View aria-hidden style={styles.cursor} />;
      // Other kinds show just their content; any children they have are not visited.
      default:
        return word.content;
    }
  };
  return inOrder(children.map(renderNode));
}

function BlockLink({ node, style }: { node: MarkdownNode; style: StyleProp<TextStyle> }) {
  const styles = useMarkdownStyles();
  const { onOpenPage } = useContext(MarkdownRendererContext);
  const { address = '' } = node;
  // Both conditions are needed: without an onOpenPage handler, even a page address goes through
  // sanitizeMarkdownUrl like an ordinary one. If no href results, the children are shown without a
  // link around them.
  const isPage = onOpenPage !== undefined && markdownPageId(address) !== null;
  const href = isPage ? address : sanitizeMarkdownUrl(address);
  const content = <MarkdownWords nodes={node.children} link={node} style={style} />;
  if (!href) return content;

  // A link whose single child is a remote image becomes a LinkedRemoteImage. An image followed by
  // a text leaves one node in others, so that link takes the general path below, as does a page
  // link.
  const [picture, ...others] = node.children;
  const image =
    !isPage &&
    picture?.kind === 'image' &&
    !others.length &&
    remoteMarkdownImage(picture.address ?? '');
  if (image)
    return (
      <LinkedRemoteImage href={href} image={image} alt={picture.content} title={picture.title} />
    );
  return (
    <NativeBlockLink href={href} style={{ gap: BLOCK_GAP }}>
      <MarkdownWords nodes={node.children} link={node} style={[style, styles.link]} />
    </NativeBlockLink>
  );
}
