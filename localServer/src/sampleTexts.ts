// Long replies with rich formatting.

export const TABLE = `Here are the offers side by side:

| Shop | Chairs | Price each | Delivery | Rating |
|:--|--:|--:|:--|:-:|
| Harbour Supplies | 12 | $84.00 | Friday | ★★★★ |
| Corner Store | 12 | $79.50 | in two weeks | ★★★ |
| Lindholm & Daughters | 10 | $112.00 | tomorrow, to the second floor | ★★★★★ |

**Corner Store** is the cheapest, but late.`;

/**
 * Backticks are escaped because the text is itself a template literal, which they would end. In
 * the sample code, paid invoices are filtered out and the sum starts at 0, so an empty list also
 * gives 0.
 */
export const CODE = `This adds up the open invoices:

\`\`\`ts
interface Invoice {
  customer: string;
  amount: number;
  paidAt: Date | null;
}

function openAmount(invoices: readonly Invoice[]): number {
  return invoices.filter(({ paidAt }) => paidAt === null).reduce((sum, { amount }) => sum + amount, 0);
}
\`\`\`

Run it with \`openAmount(invoices)\`; a paid invoice counts as **0**.`;

/**
 * The fence names mermaid as its language, which marks the lines inside as a diagram. Both
 * branches of the question meet at Pack.
 */
export const DIAGRAM = `The way of an order:

\`\`\`mermaid
flowchart TD
  Order --> Stock{In stock?}
  Stock -- yes --> Pack --> Ship
  Stock -- no --> Supplier --> Pack
\`\`\``;

/**
 * Pairs of title and text; their order gives the chapter numbers.
 */
const CHAPTERS = [
  ['Where we stand', 'The shop is open six days a week, and mornings are the busiest.'],
  ['What guests say', '“The best bread in the harbour, but the queue!”'],
  ['What it costs', 'Flour went up by 8%, rent stays as it is until autumn.'],
  ['What could change', 'A second till, and orders by phone before nine.'],
  ['Next steps', 'Decide about the till this week; the rest can wait.'],
];
/**
 * Built once when the module loads, so CHAPTERS must stand above. The pair at index 0 becomes
 * chapter 1, with a link ending in autumn/1. Lines start at the margin because indentation is part
 * of the text, where two spaces nest a list item. Each chapter ends with a line break and join
 * adds another, so a blank line separates the quote from the next heading.
 */
export const LONG_TEXT = `# A plan for the autumn\n\n${CHAPTERS.map(
  ([title, text], index) => `## ${index + 1}. ${title}

${text} I went through the last three months day by day, and compared them with the year before. Most of the difference comes from *two* things: the weather, and the road works in front of the door.

- Mondays are quiet: **23 guests** on average
- Saturdays are not: **140 guests**, most of them before noon
  - half of them take away
  - a third pays in cash
- [The whole list](https://harbour.example/autumn/${index + 1}) has every day

> Whoever waits longer than five minutes comes back less often.
`,
).join('\n')}`;

export const PICTURE_ID = 'artifact-harbour';
/**
 * The pieces join into one base64 string without separators or line breaks.
 */
export const PICTURE_BASE64 =
  'iVBORw0KGgoAAAANSUhEUgAAAPAAAACWBAMAAAAS1hjmAAAAG1BMVEX/1pn/snj0hGTIYG54Rnj/8MgoPG48WpYUHjxQ' +
  '61oMAAABcElEQVR42u3VzU0DMRAF4LmkAA40QAu0QAHhENGBlQaiydF7AZcNQgo/wbt+TuyZDX7vuit9emONLU9OEcKE' +
  'CRMmTJgwYXv40SmECRMmTJgwYcIO8INTCBMmTJgwYcKEHeC7Rtl95hn+vxF8vzvFFv52YVkazrlq2tK6MFpZmrugLI0H' +
  'DQ/7luHzSWOzRuCprjBW+Xr4b2GoMgKndcIZF5k1BE9ecFojnDti5JAxeBoOTh1gIB9wnP24ycLSJJ5wGg+OXnAaD47D' +
  'wbOzzrnblnAcDk4Vhyz/A8ZnvW0L45XFBpZehb/guDZ4c9GkQzknOIWGkTL3I68W8D4DmzQOXQsvwfuehZfg0LNwEJ3P' +
  '8QzO/5V7nV60mCVYf7tvdvARKKyHDKxXwlAIo3BwCmHC/WDtsE9qssd+sF7wRBC2hHmBEOZdXd4naJv0tuFD9RNB2BLm' +
  'BUKYd3Vxn9Rwj/1grX0iCFvCvEAI864u7BO6TfoOADvwZo5RbPMAAAAASUVORK5CYII=';
