/*
 * Turns one block node of a parsed Markdown text into native views, choosing the component by the
 * node's kind. Quotes and lists call back into `renderBlocks` for their children, so nesting
 * recurses through `MarkdownBlock`, and the text style handed down gathers the overrides of the
 * enclosing blocks. Tables, code and rules don't receive that style.
 */
import { type MarkdownNode, withoutLastBreak } from '@wemblix/client/markdown';
import { memo, type ReactNode } from 'react';
import { type StyleProp, type TextStyle, View } from 'react-native';

import { IndentedCode, MarkdownFence } from './codeFences';
import { inOrder } from './inOrder';
import { MarkdownList } from './markdownLists';
import { useMarkdownStyles } from './markdownStyles';
import { TableScrollView } from './markdownTables';
import { MarkdownWords } from './markdownWords';

interface MarkdownBlockProps {
  node: MarkdownNode;
  textStyle: StyleProp<TextStyle>;
}

export const MarkdownBlock = memo(function MarkdownBlock({ node, textStyle }: MarkdownBlockProps) {
  const styles = useMarkdownStyles();
  const { kind, children } = node;
  switch (kind) {
    case 'heading1':
    case 'heading2':
    case 'heading3':
    case 'heading4':
    case 'heading5':
    case 'heading6':
      // The heading's own style comes last, so it wins over the inherited one. Levels 4 to 6 add
      // no colour, which leaves them muted within a quote.
      return <MarkdownWords nodes={children} role="heading" style={[textStyle, styles[kind]]} />;
    case 'blockquote':
      return (
        <View style={styles.blockquote}>
          {renderBlocks(children, [textStyle, styles.blockquote_text])}
        </View>
      );
    case 'bullet_list':
    case 'ordered_list':
      // Handing over `renderBlocks` lets a list render nested blocks without a circular import. It
      // is a module constant, so it never defeats the memo of the list items.
      return <MarkdownList list={node} textStyle={textStyle} renderBlocks={renderBlocks} />;
    case 'table':
      return <TableScrollView table={node} />;
    case 'fence':
      return <MarkdownFence node={node} />;
    case 'code_block':
      return <IndentedCode code={withoutLastBreak(node.content)} />;
    case 'hr':
      return <View style={styles.hr} />;
    case 'textgroup':
      return <MarkdownWords nodes={[node]} style={textStyle} />;
    default:
      return <MarkdownWords nodes={children} style={textStyle} />;
  }
});

const renderBlocks = (
  blocks: readonly MarkdownNode[],
  textStyle: StyleProp<TextStyle>,
): ReactNode => {
  const renderNode = (node: MarkdownNode): ReactNode => (
    <MarkdownBlock node={node} textStyle={textStyle} />
  );
  return inOrder(blocks.map(renderNode));
};
