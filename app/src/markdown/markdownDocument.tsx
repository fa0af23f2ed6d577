/*
 * Shows a long Markdown text as a scrolling screen of its top-level blocks, of which the list
 * mounts only those near the viewport. It provides the renderer context itself, without handlers
 * for pages or mentions, so both appear here as plain text.
 */
import { createMarkdownReader } from '@wemblix/client/markdown';
import { type ReactElement, useState } from 'react';
import { FlatList, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

import { useTheme } from '../appearance/theme';
import { skipUnchangedRows } from '../ui/unchangedRows';
import { useNativeLinkConfirm } from './linkPrompt';
import { MarkdownBlock } from './markdownBlocks';
import { MarkdownRendererContext } from './markdownContexts';
import { BLOCK_GAP, markdownStyles } from './markdownStyles';

interface MarkdownDocumentProps {
  children: string;
  /** Scrolls with the text. */
  header?: ReactElement;
  contentContainerStyle?: StyleProp<ViewStyle>;
}

/** Renders a long text as a full screen, with a virtualized list of blocks. */
export function MarkdownDocument({
  children: text,
  header,
  contentContainerStyle,
}: MarkdownDocumentProps) {
  const { tokens: palette, appearance: colorScheme } = useTheme();
  const openLink = useNativeLinkConfirm();
  // The function is passed uncalled, so React runs it once and this component keeps the same
  // reader for its whole life.
  const [read] = useState(createMarkdownReader);
  // Uses the palette directly, since the context that `useMarkdownStyles` reads is only provided
  // below this component.
  const styles = markdownStyles(palette);
  return (
    <MarkdownRendererContext
      value={{ palette, colorScheme, openLink: (address) => void openLink(address) }}
    >
      <FlatList
        {...skipUnchangedRows}
        data={read(text, true)}
        // Blocks never move.
        keyExtractor={(_, index) => String(index)}
        renderItem={({ item }) => <MarkdownBlock node={item} textStyle={styles.text} />}
        ListHeaderComponent={header}
        contentContainerStyle={[layout.content, contentContainerStyle]}
      />
    </MarkdownRendererContext>
  );
}

const layout = StyleSheet.create({ content: { gap: BLOCK_GAP } });
