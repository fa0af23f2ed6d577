/*
 * Measures three ways of processing a long Markdown reply, each as a multiple of the time that a
 * plain `MarkdownIt` needs to parse the same text once. They are building the render tree,
 * extracting the visible text, and reading the reply as it grows.
 */
import MarkdownIt from 'markdown-it';
import { createMarkdownReader, markdownTree } from '../src/markdown/markdownParser';
import { visibleTextFromMarkdown } from '../src/markdown/visibleText';
import { leastTime } from '../src/testing/leastTime';

// Compares processing the Markdown of a bot, before rendering, with parsing alone.

const section = (number: number) => `## Part ${number}

Some **bold** words, a [link](https://site${number}.example/path), \`code\` and https://plain.example/${number}.
A second line, for [Ada](wemblet-mention:ada) and _others_, which makes the paragraph a usual one.

1. First of all
   - [x] done
   - [ ] still open
2. Then this

| Name | Number |
|---|---:|
| Row *one* | ${number} |
| Row two | 2<br>3 |

\`\`\`ts
export const value = ${number};
\`\`\`
`;

const REPLY_LENGTH = 50_000;
const CHUNK_LENGTH = 20;

/**
 * Whole sections are added until the length is reached, so the text ends slightly above 50,000
 * characters and never inside a section.
 */
function longReply(): string {
  let text = '';
  for (let number = 1; text.length < REPLY_LENGTH; number += 1) text += `${section(number)}\n`;
  return text;
}

const ATTEMPTS = 20;

export default async function markdown() {
  const text = longReply();
  const plain = new MarkdownIt();
  const parse = leastTime(ATTEMPTS, () => plain.parse(text, {}));
  // Each run needs a new reader, so that nothing kept from the previous run speeds it up. The
  // reader gets the whole text so far, not just the new 20 characters.
  const stream = () => {
    const read = createMarkdownReader();
    // Stops before the full length, which is left to the final call with `true`.
    for (let end = CHUNK_LENGTH; end < text.length; end += CHUNK_LENGTH)
      read(text.slice(0, end), false);
    read(text, true);
  };
  // Parsing each of the 2,500 prefixes anew would cost about 1,250 full parses, as they average
  // half the length; the streaming goal of 300 is well below that.
  return [
    {
      name: 'render tree of a reply of 50 KB vs. parsing alone',
      ratio: leastTime(ATTEMPTS, () => markdownTree(text)) / parse,
      goal: 4,
    },
    {
      name: 'its visible text for quotes vs. parsing alone',
      ratio: leastTime(ATTEMPTS, () => visibleTextFromMarkdown(text)) / parse,
      goal: 3,
    },
    {
      name: 'the reply, streamed in 2,500 chunks, vs. parsing it once',
      ratio: leastTime(3, stream) / parse,
      goal: 300,
    },
  ];
}
