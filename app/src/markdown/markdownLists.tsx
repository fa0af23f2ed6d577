/*
 * Lays out bullet, numbered and task lists as rows of a mark and its content. `MarkdownList` works
 * out what its items share, which is the first number and one width for the number column, and
 * counts the nesting through the `ListDepth` context. Each `ListItem` puts its mark on the side
 * where its text starts and gives its children to `renderBlocks`, which leads back here for a
 * nested list.
 */
import { MAX_FONT_SCALE, typeScale } from '@wemblix/client/appearance';
import { cellPlainText, type MarkdownNode } from '@wemblix/client/markdown';
import { createContext, memo, type ReactNode, useContext } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';
import { inOrder } from './inOrder';
import { BLOCK_GAP, runsAgainstLayout, useMarkdownStyles } from './markdownStyles';

/** Renders the content of an item, which may contain nested lists. */
type RenderBlocks = (blocks: readonly MarkdownNode[], textStyle: StyleProp<TextStyle>) => ReactNode;

interface MarkdownListProps {
  list: MarkdownNode;
  textStyle: StyleProp<TextStyle>;
  renderBlocks: RenderBlocks;
}

export function MarkdownList({ list, textStyle, renderBlocks }: MarkdownListProps) {
  const styles = useMarkdownStyles();
  const fontScale = useTextScale();
  const depth = useContext(ListDepth);
  const isOrdered = list.kind === 'ordered_list';
  const first = list.start ?? 1;
  // Measured by the last number: a list of 5 items that starts at 98 ends at 98 + 5 - 1 = 102, so
  // all its items get room for three digits.
  const numberWidth = numberColumnWidth(first + list.children.length - 1, list.note, fontScale);
  // A bullet list passes no number, which is how `Marker` tells the two kinds apart.
  const renderItem = (item: MarkdownNode, index: number): ReactNode => (
    <ListItem
      item={item}
      number={isOrdered ? first + index : undefined}
      numberWidth={numberWidth}
      textStyle={textStyle}
      renderBlocks={renderBlocks}
    />
  );
  // The outermost list reads a depth of 0, so the seventh level is the first one to be pulled
  // back.
  return (
    <ListDepth value={depth + 1}>
      <View style={[styles.list, depth >= MAX_INDENTS && layout.outdented]}>
        {inOrder(list.children.map(renderItem))}
      </View>
    </ListDepth>
  );
}

/** Number of surrounding lists. */
const ListDepth = createContext(0);
/** Deeper lists aren't indented further, as phones are too narrow. */
const MAX_INDENTS = 6;

/**
 * Estimated for a font scale of 1. One value fits all digits because the number style uses tabular
 * figures.
 */
const DIGIT_WIDTH = 9.6;

/** Width for the last number of a list, so that all items are aligned. */
function numberColumnWidth(last: number, mark: string | undefined, fontScale: number): number {
  // At a scale of 1, `102.` needs 3 * 9.6 + 4.1 = 32.9, rounded up to 33, while `9.` needs 13.7
  // and gets the minimum of 18. An empty list that starts at 0 would end at -1, so `Math.max`
  // keeps the sign from counting as a digit.
  const text = String(Math.max(1, last)).length * DIGIT_WIDTH + (mark === ')' ? 5.6 : 4.1);
  return Math.max(18, Math.ceil(text * Math.min(fontScale, MAX_FONT_SCALE)));
}

interface ListItemProps {
  item: MarkdownNode;
  /** Numbered lists only. */
  number?: number;
  numberWidth: number;
  textStyle: StyleProp<TextStyle>;
  renderBlocks: RenderBlocks;
}

const isList = ({ kind }: MarkdownNode) => kind === 'bullet_list' || kind === 'ordered_list';

const ListItem = memo(function ListItem(props: ListItemProps) {
  const { item, textStyle, renderBlocks } = props;
  const text = cellPlainText(item);
  const isReversed = runsAgainstLayout(text);
  // If the item contains a nested list, only its mark is the checkbox, to keep the list accessible.
  const holdsList = item.children.some(isList);
  // With a nested list, only the item's first block names the checkbox.
  const taskText = holdsList && item.children[0] ? cellPlainText(item.children[0]) : text;
  // Falsy for an item that isn't a task, and spreading a falsy value adds no props. Otherwise
  // exactly one of the two views below becomes the checkbox.
  const checkbox = item.task && {
    accessible: true,
    role: 'checkbox' as const,
    'aria-checked': item.task === 'done',
    accessibilityLabel: taskText.trim(),
  };
  return (
    <View style={[layout.item, isReversed && layout.reversed]} {...(!holdsList && checkbox)}>
      <View
        style={isReversed ? layout.markerBehind : layout.markerBefore}
        {...(holdsList && checkbox)}
      >
        <Marker {...props} isReversed={isReversed} />
      </View>
      <View style={layout.content}>{renderBlocks(item.children, textStyle)}</View>
    </View>
  );
});

/** An empty line that gives the mark the height of a text line at any font scale. */
const LineHeight = () => <Text style={typeScale.body}>{'\u200b'}</Text>;

function Marker(props: ListItemProps & { isReversed: boolean }) {
  const { item, number, numberWidth, isReversed } = props;
  const styles = useMarkdownStyles();
  // Comes before the number, so a task in a numbered list shows its box instead.
  if (item.task)
    return (
      <View style={[layout.mark, isReversed ? { marginEnd: 4 } : { marginStart: 4 }]}>
        <LineHeight />
        <View style={[layout.box, styles.task_icon]}>
          {item.task === 'done' && (
            <Text maxFontSizeMultiplier={1} style={[layout.check, styles.task_mark]}>
              ✓
            </Text>
          )}
        </View>
      </View>
    );
  if (number === undefined)
    return (
      <View style={[layout.mark, isReversed ? { marginEnd: 13 } : { marginStart: 13 }]}>
        <LineHeight />
        <View style={[layout.dot, styles.bullet_list_icon]} />
      </View>
    );
  // Numbers lean towards the content, so `9.` and `10.` end at the same edge. A reversed item
  // mirrors this.
  return (
    <Text
      style={[
        styles.ordered_list_icon,
        { minWidth: numberWidth, textAlign: isReversed ? 'left' : 'right' },
        isReversed && { writingDirection: 'rtl' },
      ]}
    >
      {`${number}${item.note ?? '.'}`}
    </Text>
  );
}

/**
 * All marks take up 26 with their margins: 13 + 5 + 8 for a bullet, 4 + 14 + 8 for a checkbox and
 * 18 + 8 for the narrowest number column. `outdented` relies on that sum, so change them together,
 * including the margins set in `Marker`.
 */
const layout = StyleSheet.create({
  /** Width of a mark including its margins. */
  outdented: { marginStart: -26 },
  item: { flexDirection: 'row' },
  reversed: { flexDirection: 'row-reverse' },
  markerBefore: { marginEnd: 8 },
  markerBehind: { marginStart: 8 },
  /** No `flex: 1`: Android would fit the bubble to a text of width 0. */
  content: { flexGrow: 1, flexShrink: 1, minWidth: 0, gap: BLOCK_GAP },
  mark: { flexDirection: 'row', alignItems: 'center' },
  dot: { width: 5, height: 5, borderRadius: 2.5 },
  box: { width: 14, height: 14, borderWidth: 1.5, borderRadius: 4, alignItems: 'center' },
  check: { fontSize: 11, lineHeight: 13, fontWeight: '700', marginTop: -1 },
});
