import { markdownTree } from './markdownParser';
import { contentColumnWidths, fittedColumnWidths } from './tableWidths';

const widthsOf = (...rows: string[]) =>
  contentColumnWidths(markdownTree([rows[0], '|-|-|', ...rows.slice(1)].join('\n'))[0]!);

test('sizes columns by their widest text, within limits', () => {
  expect(widthsOf('| Name | |', '| Bob | |')).toEqual([66, 64]);
  expect(widthsOf('| a | b |', `| **${'e'.repeat(30)}** | \`W\`<br>i |`)).toEqual([220, 64]);
});

test.each([
  [300, [151, 149]],
  [301, [151, 150]],
  [100, [66, 64]],
  [0, [66, 64]],
])('shares out a place of %d', (viewport, widths) => {
  expect(fittedColumnWidths([66, 64], viewport)).toEqual(widths);
});
