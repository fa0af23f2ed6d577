/*
 * Renders fenced and indented code, with an optional copy button and, for Mermaid, a diagram.
 * MarkdownFence reads the info string and picks the view: prose wraps line by line, while other
 * code scrolls sideways and is highlighted unless its block is marked plain or is too long. For
 * Mermaid, that view becomes the fallback of the diagram. The copy button and the diagram
 * component come from contexts, and the code is shown without them if they are not provided.
 */
import type { Appearance } from '@wemblix/client/appearance';
import {
  isMermaidFence,
  isProseFence,
  type MarkdownNode,
  withoutLastBreak,
} from '@wemblix/client/markdown';
import { isSameValue } from '@wemblix/client/state';
import { Highlight, type PrismTheme, type RenderProps } from 'prism-react-renderer';
import { type CSSProperties, type ReactNode, useContext } from 'react';
import { Pressable, StyleSheet, Text, type TextStyle, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { useCopied } from '../ui/copied';
import { NativeSymbol } from '../ui/symbol';
import { codeLanguage, codeTheme } from './codeColors';
import { inOrder } from './inOrder';
import {
  CodeCopyButtonContext,
  MarkdownRendererContext,
  MermaidDiagramContext,
  PlainCodeContext,
  StreamingContext,
} from './markdownContexts';
import { farSide, useMarkdownStyles } from './markdownStyles';
import { SidewaysScrollView } from './sidewaysScroll';

export function MarkdownFence({ node }: { node: MarkdownNode }) {
  const styles = useMarkdownStyles();
  const { colorScheme } = useContext(MarkdownRendererContext);
  const info = node.note ?? '';
  const code = withoutLastBreak(node.content);
  // Only the first word counts as the language: 'ts title=a' gives 'ts', and an empty info string
  // gives ''.
  const [language = ''] = info.trim().split(/\s+/);
  // Children of a fence node only signal that the cursor belongs here; they are not rendered
  // themselves.
  const isWriting = node.children.length > 0;
  const end = isWriting && <View aria-hidden style={styles.cursor} />;
  const fence = isProseFence(language) ? (
    <ProseFence code={code} language={language} end={end} />
  ) : (
    <CodeFence code={code} language={language} colorScheme={colorScheme} end={end} />
  );
  // Tests the whole info string, not just its first word. The finished fence is passed along, so
  // the source stays readable whenever the diagram can't be shown.
  return isMermaidFence(info) ? <MermaidFence source={code} fallback={fence} /> : fence;
}

/** Code indented by four spaces. */
export function IndentedCode({ code }: { code: string }) {
  const styles = useMarkdownStyles();
  return (
    <View style={styles.fence}>
      <CodeScrollView code={code}>
        <Text style={[styles.fence_code, styles.fence_token]}>{code}</Text>
      </CodeScrollView>
    </View>
  );
}

function FenceHeader({ language }: { language: string }) {
  const styles = useMarkdownStyles();
  if (!language) return null;
  return (
    <View style={styles.fence_header}>
      <Text style={styles.fence_language_label}>{language}</Text>
    </View>
  );
}

/** Adds a copy button to a code block, unless it is empty. */
function WithCopyButton({ code, children }: { code: string; children: ReactNode }) {
  const CopyButton = useContext(CodeCopyButtonContext);
  if (!CopyButton || !code.trim()) return children;
  return (
    <View style={layout.withButton}>
      {children}
      <CopyButton code={code} />
    </View>
  );
}

/**
 * The copy button is a sibling of the scroll view, so it stays in place while long lines scroll.
 */
const CodeScrollView = ({ code, children }: { code: string; children: ReactNode }) => (
  <WithCopyButton code={code}>
    <SidewaysScrollView style={layout.code}>{children}</SidewaysScrollView>
  </WithCopyButton>
);

/** Maximum length for syntax highlighting, which would block a phone for longer code. */
const MAX_HIGHLIGHTED = 6000;

interface CodeFenceProps {
  code: string;
  language: string;
  colorScheme: Appearance;
  /** Rendered after the last character. */
  end: ReactNode;
}

function CodeFence({ code, language, colorScheme, end }: CodeFenceProps) {
  const styles = useMarkdownStyles();
  // The context is read before the length is compared, so the hook runs on each render. Code of
  // exactly 6000 characters is still highlighted; from 6001 on it is rendered as a single string.
  const isPlain = useContext(PlainCodeContext) || code.length > MAX_HIGHLIGHTED;
  const theme = codeTheme(colorScheme);
  return (
    <View style={styles.fence}>
      <FenceHeader language={language} />
      <CodeScrollView code={code}>
        <Text style={[styles.fence_code, styles.fence_token, { color: theme.plain.color }]}>
          {isPlain ? code : <HighlightedCode code={code} language={language} theme={theme} />}
          {end}
        </Text>
      </CodeScrollView>
    </View>
  );
}

type HighlightedCodeProps = Pick<CodeFenceProps, 'code' | 'language'> & { theme: PrismTheme };

/** Neighboring tokens with the same style. */
interface CodeRun {
  text: string;
  style?: TextStyle;
}

/** Nested texts rather than views, which would be slow. */
function HighlightedCode({ code, language, theme }: HighlightedCodeProps) {
  const renderCode = ({ tokens: lines, getTokenProps }: RenderProps): ReactNode => {
    // Starts with an empty unstyled run, so that `last` below always exists and leading plain text
    // or spaces have a run to join.
    const runs: CodeRun[] = [{ text: '' }];
    const add = (text: string, { color, fontStyle, fontWeight }: CSSProperties = {}) => {
      // A token in the theme's base color needs no nested text, because it inherits that color
      // from the surrounding one. Treating it as unstyled lets it merge with plain neighbors.
      const isPlain = (!color || color === theme.plain.color) && !fontStyle && !fontWeight;
      const style = isPlain ? undefined : ({ color, fontStyle, fontWeight } as TextStyle);
      const last = runs.at(-1)!;
      // Spaces look the same in all colors.
      if (!text.trim() || isSameValue(style, last.style)) last.text += text;
      else runs.push({ text, style });
    };
    for (const [index, line] of lines.entries()) {
      // Lines arrive without their breaks, so these are put back between them. A break is
      // whitespace and therefore joins the current run: a styled 'if', a break and a plain 'x'
      // give the runs '', 'if\n' and 'x'.
      if (index > 0) add('\n');
      for (const token of line)
        if (!token.empty) add(token.content, getTokenProps({ token }).style);
    }
    // Unstyled runs stay bare strings, which keeps the number of nested texts low.
    const renderRun = ({ text, style }: CodeRun) =>
      style ? <Text style={style}>{text}</Text> : text;
    return inOrder(runs.map(renderRun));
  };
  // The language is resolved while the props are evaluated, so an extra grammar is registered
  // before Highlight looks it up.
  return (
    <Highlight code={code} language={codeLanguage(language)} theme={theme}>
      {(lines) => <>{renderCode(lines)}</>}
    </Highlight>
  );
}

/** Each line is a view, so that it can have its own text direction. */
const MAX_PROSE_LINES = 1000;

/** Prose in a fence wraps instead of scrolling horizontally. */
function ProseFence({ code, language, end }: Omit<CodeFenceProps, 'colorScheme'>) {
  const styles = useMarkdownStyles();
  // Up to 1000 lines get a text each; with 1001, the whole code becomes one text with a single
  // direction. An empty line is rendered as a space so that it keeps its height.
  const lines = code.split('\n');
  const renderLine = (line: string): ReactNode => (
    <Text style={[styles.fence_prose, farSide(line)]}>{line || ' '}</Text>
  );
  return (
    <View style={styles.fence}>
      <FenceHeader language={language} />
      <WithCopyButton code={code}>
        <View style={[styles.fence_code, layout.prose]}>
          {inOrder((lines.length > MAX_PROSE_LINES ? [code] : lines).map(renderLine))}
          {end}
        </View>
      </WithCopyButton>
    </View>
  );
}

/** Renders a diagram once its source is complete; otherwise the fallback. */
function MermaidFence({ source, fallback }: { source: string; fallback: ReactNode }) {
  const Diagram = useContext(MermaidDiagramContext);
  const isStreaming = useContext(StreamingContext);
  const { palette, colorScheme } = useContext(MarkdownRendererContext);
  // Stands after all hooks, so their order is the same whichever branch is taken. A source that is
  // still streaming may be cut off in the middle of a statement, so no diagram is attempted until
  // the stream ends.
  if (!Diagram || isStreaming || !source.trim()) return fallback;
  return (
    <Diagram source={source} palette={palette} colorScheme={colorScheme} fallback={fallback} />
  );
}

const COPIED_MS = 2000;

/**
 * The label and the icon both follow `isCopied`, so a screen reader gets the same feedback as the
 * eye. The press area is 40 by 40 although the icon measures only 15.
 */
export function CodeCopyButton({ code }: { code: string }) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const { isCopied, copy } = useCopied(COPIED_MS);
  return (
    <Pressable
      role="button"
      accessibilityLabel={isCopied ? t('Copied') : t('Copy code')}
      onPress={() => void copy(code)}
      style={({ pressed }) => [layout.copyButton, pressed && layout.pressed]}
    >
      <NativeSymbol
        android={isCopied ? 'checkmark' : 'copy-outline'}
        size={15}
        color={tokens.mutedForeground}
      />
    </Pressable>
  );
}

/**
 * `prose` must be able to shrink, which React Native views don't do by default; otherwise long
 * lines would push the copy button out of the row instead of wrapping.
 */
const layout = StyleSheet.create({
  withButton: { flexDirection: 'row', alignItems: 'flex-start' },
  code: { flexGrow: 1 },
  prose: { flexGrow: 1, flexShrink: 1, minWidth: 0 },
  copyButton: {
    width: 40,
    height: 40,
    paddingEnd: 10,
    alignItems: 'flex-end',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
});
