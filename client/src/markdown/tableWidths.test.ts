/*
 * Parses small tables to check the widths that their content asks for, how spare room is shared
 * out, and when shown columns change.
 */
import { markdownTree } from './markdownParser';
import { contentColumnWidths, fittedColumnWidths, steadyColumnWidths } from './tableWidths';

const tableOf = (...rows: string[]) =>
  markdownTree([rows[0], '|-|-|', ...rows.slice(1)].join('\n'))[0]!;
const widthsOf = (...rows: string[]) => contentColumnWidths(tableOf(...rows));

test('columns fit their widest text, within limits', () => {
  expect(widthsOf('| Name | |', '| Bob | |')).toEqual([66, 64]);
  expect(widthsOf('| a | b |', `| **${'e'.repeat(30)}** | \`W\`<br>i |`)).toEqual([220, 64]);
  expect(widthsOf('| 港の通り | |', '| 三番地 | 항구 |')).toEqual([86, 64]);
  // The scale applies to the text but not to the 16 of room in a cell, so 66 becomes 81 rather
  // than 86.
  expect(contentColumnWidths(tableOf('| Name | |', '| Bob | |'), 1.3)).toEqual([81, 64]);
});

// At 301, 171 are spare: each column gets 85, and the last one also the odd 1.
test.each([
  [300, [151, 149]],
  [301, [151, 150]],
  [100, [66, 64]],
  [0, [66, 64]],
])('distributes a width of %d', (viewport, widths) => {
  expect(fittedColumnWidths([66, 64], viewport)).toEqual(widths);
});

test.each([
  ['Corner Store', 100, [120, 100]],
  ['Lindholm & Daughters', 100, [208, 100]],
  ['Lindholm & Daughters', 400, [208, 100]],
])(
  'with "%s" in a width of %d, only columns that are too narrow change',
  (text, viewport, widths) => {
    // The first text fits into 120 on two lines, so its column stays. The longer one doesn't, and
    // gets its one-line width of 208.
    expect(
      steadyColumnWidths([120, 100], tableOf('| a | b |', `| ${text} | c |`), viewport),
    ).toEqual(widths);
  },
);
