/*
 * Shows one long Markdown text that exercises the renderer, and below it a user's text that only
 * has its links made active. A button replays the Markdown as if it were arriving as a stream, by
 * growing the length of the slice that is rendered. The three contexts supply the parts for
 * favicons, diagrams and the copy button, so they have to enclose both texts.
 */
import { useState } from 'react';

import { useTheme } from '../../appearance/theme';
import { ChatMarkdown } from '../../markdown/chatMarkdown';
import { CodeCopyButton } from '../../markdown/codeFences';
import { MermaidDiagram } from '../../markdown/diagramView';
import {
  CodeCopyButtonContext,
  LinkFaviconsContext,
  MermaidDiagramContext,
} from '../../markdown/markdownContexts';
import { LinkifiedText } from '../../markdown/markdownLinks';
import { NativeActionButton } from '../../ui/actionButton';
import { NativeSymbol } from '../../ui/symbol';

/**
 * Inserted into the text below as an image address, so that this picture loads without a network.
 */
const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAQAAAACCAYAAAB/qH1jAAAAFklEQVR4nGNkYPj/n4GBgYGJAQoYAAAlLgMBpJ3LzwAAAABJRU5ErkJggg==';

/**
 * The lines start at the left margin because indentation has meaning in Markdown: four extra
 * spaces would turn a paragraph into code. Backticks and the dollar sign of the code sample are
 * escaped to stay literal, whereas PICTURE near the end is meant to be filled in.
 */
const TEXT = `# A heading of the first rank
## One of the second
### And one of the third
#### The fourth is small

Some **bold** words, _leaning_ ones, ~~wrong~~ ones and \`code\` between them.
A line of its own, with a very long German word: Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft.

Links: https://www.shop.example.com/a/rather/long/path/to/a/product/page/, [a **bold** one](https://docs.example.org), [a mail](mailto:ada@example.com), [an unsafe one](javascript:alert(1)), [Quarterly report](page:report), and [Ada](wemblet-mention:ada) is named.

- First
- Second, which is long enough to reach the end of the line and go on below its own beginning
  - Within it
    1. Deeper
    2. And on
- [x] Done
- [ ] Still open

9. Nine, with code that is wider than its place:
   \`\`\`sh
   curl --silent --show-error https://example.com/a/long/address/of/a/file | tar -xz
   \`\`\`
10. Ten, with a table:

    | One column | Another column | A third column |
    |---|---|---|
    | a | b | c |

> A quotation with **emphasis**
>
> - and a list

| Name | Amount | Remark |
|---|---:|---|
| Rent | 1,200 | due on the first<br>of each month |
| Water | 35 | |

| One column | Another column | A third column of this table | A fourth with many words |
|---|---|---|---|
| It scrolls | sideways | since it does not fit | and holds **bold** words |

\`\`\`ts
// Says hello.
export const greet = (name: string): string => \`Hello, \${name}! This line is too long for a phone.\`;

greet('Ada');
\`\`\`

\`\`\`text
Words in a fence are words to read, and so they wrap at the end of the line.
\`\`\`

    indented code

\`\`\`mermaid
graph LR; Ask --> Think --> Answer
\`\`\`

![A cat on a mat](https://pictures.example.com/cat.png)

[![A cat that links](https://pictures.example.com/other.png)](https://cats.example.com/)

![A tiny picture](${PICTURE})

---

مرحبا بالعالم، هذا نص من اليمين إلى اليسار مع كلمة English في الوسط.

- عنصر أول
- عنصر ثان

שלום עולם
`;

/**
 * The asterisks are there to be seen: this text goes to LinkifiedText and not to ChatMarkdown.
 */
const USER_TEXT =
  '[Report](page:report) What a user writes has **no** markup, but links: https://example.com/a.';

/**
 * Kept outside the component so that the context value stays the same object. Built during render,
 * it would notify its consumers on each step of the stream.
 */
const favicons = {
  endpoint: 'gallery',
  // Answers at once with no icon for any link, so no request is made.
  load: async () => ({ icon: null }),
  globe: (color: string) => <NativeSymbol android="globe-outline" size={16} color={color} />,
};

export function MarkdownSheet() {
  const { tokens, appearance } = useTheme();
  // The number of characters shown. It starts at the full length, so the text is complete and not
  // marked as streaming until the button is pressed.
  const [length, setLength] = useState(TEXT.length);
  // Starts again from nothing and reveals 12 characters every 30 ms, about 400 a second. The cuts
  // fall anywhere, so the renderer also meets half-finished links, tables and fences.
  const stream = () => {
    setLength(0);
    const timer = setInterval(
      () =>
        setLength((current) => {
          // The check looks at the length before this step, so the count runs past the end. With a
          // text of 100 characters, 96 grows to 108, and the next tick stops the timer and leaves
          // 120. That is harmless to the result, as slice ends at the end of the text and
          // streaming is already false at 108.
          if (current >= TEXT.length) clearInterval(timer);
          return current + 12;
        }),
      30,
    );
  };
  return (
    <LinkFaviconsContext value={favicons}>
      <MermaidDiagramContext value={MermaidDiagram}>
        <CodeCopyButtonContext value={CodeCopyButton}>
          <NativeActionButton label="Stream it" prominence="secondary" onPress={stream} />
          <ChatMarkdown
            palette={tokens}
            colorScheme={appearance}
            streaming={length < TEXT.length}
            onOpenPage={() => {}}
          >
            {TEXT.slice(0, length)}
          </ChatMarkdown>
          <LinkifiedText
            color={tokens.foreground}
            linkColor={tokens.foreground}
            palette={tokens}
            onOpenPage={() => {}}
          >
            {USER_TEXT}
          </LinkifiedText>
        </CodeCopyButtonContext>
      </MermaidDiagramContext>
    </LinkFaviconsContext>
  );
}
