/*
 * Draws a table whose cells have computed, fixed widths, so that columns line up across separate
 * rows. The scroll view reports its own width, `useColumnWidths` turns that and the table into
 * column widths, and their sum goes back to the scroll view as the content width. While a table
 * grows, the widths on screen feed into the next computation, and rows with equal props aren't
 * rendered again.
 */
import { MAX_FONT_SCALE } from '@wemblix/client/appearance';
import {
  type MarkdownNode,
  MIN_COLUMN_WIDTH,
  steadyColumnWidths,
  tableRowLabel,
  tableRows,
  totalWidth,
} from '@wemblix/client/markdown';
import { memo, type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useTextScale } from '../appearance/systemTextScale';
import { useScreenReader } from '../platform/screenReader';
import { inOrder } from './inOrder';
import { useMarkdownStyles } from './markdownStyles';
import { MarkdownWords } from './markdownWords';
import { SidewaysScrollView } from './sidewaysScroll';

/** A table that fits its columns to the screen, or scrolls horizontally if they are too wide. */
export function TableScrollView({ table }: { table: MarkdownNode }) {
  const styles = useMarkdownStyles();
  // Stays 0 until the scroll view has reported its width; the widths are then computed afresh.
  const [viewport, setViewport] = useState(0);
  const widths = useColumnWidths(table, viewport);
  const width = totalWidth(widths);
  const rows = tableRows(table);
  // Labels are only built for a screen reader. A label also makes the row a single accessible
  // element, read with the first row as its header.
  const hasScreenReader = useScreenReader();
  const renderRow = (row: MarkdownNode): ReactNode => (
    <TableRow
      row={row}
      widths={widths}
      width={width}
      isLast={row === rows.at(-1)}
      label={hasScreenReader ? tableRowLabel(row, rows[0]) : undefined}
    />
  );
  return (
    <View style={styles.table}>
      <SidewaysScrollView contentWidth={width} onViewportWidth={setViewport}>
        {inOrder(rows.map(renderRow))}
      </SidewaysScrollView>
    </View>
  );
}

/**
 * The inputs of the last computation and its result. `table` is missing only before the first one.
 */
interface ColumnState {
  table?: MarkdownNode;
  viewport: number;
  textScale: number;
  widths: readonly number[];
}

/** Keeps column widths as stable as possible while the table is streaming. */
function useColumnWidths(table: MarkdownNode, viewport: number): readonly number[] {
  const textScale = Math.min(useTextScale(), MAX_FONT_SCALE);
  const [current, setCurrent] = useState<ColumnState>({ viewport, textScale, widths: [] });
  const isSameLayout = current.viewport === viewport && current.textScale === textScale;
  // Has to return before `setCurrent`: setting state while rendering makes React render again at
  // once, and this match ends the loop.
  if (isSameLayout && current.table === table) return current.widths;
  // Widths made for another viewport or text scale are no use as a starting point.
  const shown = isSameLayout ? current.widths : [];
  const widths = steadyColumnWidths(shown, table, viewport, textScale);
  setCurrent({ table, viewport, textScale, widths });
  return widths;
}

/** Avoids rerendering complete rows while a table is streaming. */
const areRowPropsEqual = (before: TableRowProps, after: TableRowProps): boolean =>
  before.row === after.row &&
  before.isLast === after.isLast &&
  before.label === after.label &&
  String(before.widths) === String(after.widths);

/**
 * The comparison above joins the widths, so a new array with equal numbers counts as unchanged. It
 * omits `width`, which is their sum. A prop added here has to be compared there as well, or its
 * changes go unnoticed.
 */
interface TableRowProps {
  row: MarkdownNode;
  widths: readonly number[];
  width: number;
  isLast: boolean;
  label?: string;
}

const TableRow = memo(function TableRow(props: TableRowProps) {
  const { row, widths, width, isLast, label } = props;
  const styles = useMarkdownStyles();
  // A cell beyond the computed columns gets the minimum width.
  const renderCell = (cell: MarkdownNode, column: number): ReactNode => (
    <TableCell cell={cell} width={widths[column] ?? MIN_COLUMN_WIDTH} />
  );
  return (
    <View
      accessible={label !== undefined}
      accessibilityLabel={label}
      style={[layout.row, { width }, !isLast && styles.tr]}
    >
      {inOrder(row.children.map(renderCell))}
    </View>
  );
}, areRowPropsEqual);

function TableCell({ cell, width }: { cell: MarkdownNode; width: number }) {
  const styles = useMarkdownStyles();
  const text = cell.kind === 'th' ? styles.th : styles.td;
  return (
    <View style={[layout.cell, { width }]}>
      <MarkdownWords
        nodes={cell.children}
        style={cell.align ? [text, { textAlign: cell.align }] : text}
      />
    </View>
  );
}

/**
 * Cells neither grow nor shrink, and their width includes the padding: a column of 100 leaves 84
 * for its words.
 */
const layout = StyleSheet.create({
  // Centered vertically, since a tall cell may be scrolled out of view.
  row: { flexDirection: 'row', alignItems: 'center', flexShrink: 0 },
  cell: { flexGrow: 0, flexShrink: 0, paddingHorizontal: 8, paddingVertical: 6 },
});
