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
import { useScreenReader } from '../platform/screenReader';
import { inOrder } from './inOrder';
import { useMarkdownStyles } from './markdownStyles';
import { MarkdownWords } from './markdownWords';
import { SidewaysScrollView } from './sidewaysScroll';

/** A table whose columns share the screen, or scroll sideways where they need more. */
export function TableScrollView({ table }: { table: MarkdownNode }) {
  const styles = useMarkdownStyles();
  const [viewport, setViewport] = useState(0);
  const widths = useColumnWidths(table, viewport);
  const width = totalWidth(widths);
  const rows = tableRows(table);
  const isHeard = useScreenReader();
  const drawRow = (row: MarkdownNode): ReactNode => (
    <TableRow
      row={row}
      widths={widths}
      width={width}
      isLast={row === rows.at(-1)}
      label={isHeard ? tableRowLabel(row, rows[0]) : undefined}
    />
  );
  return (
    <View style={styles.table}>
      <SidewaysScrollView contentWidth={width} onViewportWidth={setViewport}>
        {inOrder(rows.map(drawRow))}
      </SidewaysScrollView>
    </View>
  );
}

interface ShownColumns {
  table?: MarkdownNode;
  viewport: number;
  widths: readonly number[];
}

/** The columns stay where they are as far as they can while the table is being written. */
function useColumnWidths(table: MarkdownNode, viewport: number): readonly number[] {
  const [shown, setShown] = useState<ShownColumns>({ viewport, widths: [] });
  const isSamePlace = shown.viewport === viewport;
  if (isSamePlace && shown.table === table) return shown.widths;
  const widths = steadyColumnWidths(isSamePlace ? shown.widths : [], table, viewport);
  setShown({ table, viewport, widths });
  return widths;
}

/** While a table streams in, its finished rows stay as they are unless the columns change. */
const drawsTheSame = (before: TableRowProps, after: TableRowProps): boolean =>
  before.row === after.row &&
  before.isLast === after.isLast &&
  before.label === after.label &&
  String(before.widths) === String(after.widths);

interface TableRowProps {
  row: MarkdownNode;
  widths: readonly number[];
  width: number;
  isLast: boolean;
  /** What is read out in one go. */
  label?: string;
}

const TableRow = memo(function TableRow(props: TableRowProps) {
  const { row, widths, width, isLast, label } = props;
  const styles = useMarkdownStyles();
  const drawCell = (cell: MarkdownNode, column: number): ReactNode => (
    <TableCell cell={cell} width={widths[column] ?? MIN_COLUMN_WIDTH} />
  );
  return (
    <View
      accessible={label !== undefined}
      accessibilityLabel={label}
      style={[layout.row, { width }, !isLast && styles.tr]}
    >
      {inOrder(row.children.map(drawCell))}
    </View>
  );
}, drawsTheSame);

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

const layout = StyleSheet.create({
  // One cell may be taller than the others, and out of sight.
  row: { flexDirection: 'row', alignItems: 'center', flexShrink: 0 },
  cell: { flexGrow: 0, flexShrink: 0, paddingHorizontal: 8, paddingVertical: 6 },
});
