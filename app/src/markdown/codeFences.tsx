import type { Appearance } from '@wemblix/client/appearance';
import {
  isMermaidFence,
  isProseFence,
  type MarkdownNode,
  withoutLastBreak,
} from '@wemblix/client/markdown';
import { Highlight, type PrismTheme, type RenderProps } from 'prism-react-renderer';
import { type ReactNode, useContext } from 'react';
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

/** A block between fences: code, words to read, or a diagram. */
export function MarkdownFence({ node }: { node: MarkdownNode }) {
  const styles = useMarkdownStyles();
  const { colorScheme } = useContext(MarkdownRendererContext);
  const info = node.note ?? '';
  const code = withoutLastBreak(node.content);
  const [language = ''] = info.trim().split(/\s+/);
  const isWriting = node.children.length > 0;
  const end = isWriting && <View aria-hidden style={styles.cursor} />;
  const fence = isProseFence(language) ? (
    <ProseFence code={code} language={language} end={end} />
  ) : (
    <CodeFence code={code} language={language} colorScheme={colorScheme} end={end} />
  );
  return isMermaidFence(info) ? <MermaidFence source={code} fallback={fence} /> : fence;
}

/** Code without fences, set in by four spaces. */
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

/** A block of code with the button that copies it, where there is something to copy. */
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

const CodeScrollView = ({ code, children }: { code: string; children: ReactNode }) => (
  <WithCopyButton code={code}>
    <SidewaysScrollView style={layout.code}>{children}</SidewaysScrollView>
  </WithCopyButton>
);

/** Characters of code that a phone finds the colours of without a pause. */
const MAX_HIGHLIGHTED = 6000;

interface CodeFenceProps {
  code: string;
  language: string;
  colorScheme: Appearance;
  /** Stands behind the last character. */
  end: ReactNode;
}

function CodeFence({ code, language, colorScheme, end }: CodeFenceProps) {
  const styles = useMarkdownStyles();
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

type CodeToken = RenderProps['tokens'][number][number];
type HighlightedCodeProps = Pick<CodeFenceProps, 'code' | 'language'> & { theme: PrismTheme };

/** One text for the whole block: a view for each word of it would cost a phone dearly. */
function HighlightedCode({ code, language, theme }: HighlightedCodeProps) {
  const draw = ({ tokens: lines, getTokenProps }: RenderProps): ReactNode => {
    const drawToken = (token: CodeToken): ReactNode => {
      const { color, fontStyle, fontWeight } = getTokenProps({ token }).style ?? {};
      const isPlain = !token.content.trim() || !(color || fontStyle || fontWeight);
      if (isPlain) return token.empty ? '' : token.content;
      return <Text style={{ color, fontStyle, fontWeight } as TextStyle}>{token.content}</Text>;
    };
    return inOrder(lines.flatMap((line, index) => [index ? '\n' : '', ...line.map(drawToken)]));
  };
  return (
    <Highlight code={code} language={codeLanguage(language)} theme={theme}>
      {(lines) => <>{draw(lines)}</>}
    </Highlight>
  );
}

/** Each is a view of its own, so that it can run in its own direction. */
const MAX_PROSE_LINES = 1000;

/** Words in a fence wrap, since nobody reads sideways. */
function ProseFence({ code, language, end }: Omit<CodeFenceProps, 'colorScheme'>) {
  const styles = useMarkdownStyles();
  const lines = code.split('\n');
  const drawLine = (line: string): ReactNode => (
    <Text style={[styles.fence_prose, farSide(line)]}>{line || ' '}</Text>
  );
  return (
    <View style={styles.fence}>
      <FenceHeader language={language} />
      <WithCopyButton code={code}>
        <View style={[styles.fence_code, layout.prose]}>
          {inOrder((lines.length > MAX_PROSE_LINES ? [code] : lines).map(drawLine))}
          {end}
        </View>
      </WithCopyButton>
    </View>
  );
}

/** A diagram, once its source is complete and something can draw it. */
function MermaidFence({ source, fallback }: { source: string; fallback: ReactNode }) {
  const Diagram = useContext(MermaidDiagramContext);
  const isStreaming = useContext(StreamingContext);
  const { palette, colorScheme } = useContext(MarkdownRendererContext);
  if (!Diagram || isStreaming || !source.trim()) return fallback;
  return (
    <Diagram source={source} palette={palette} colorScheme={colorScheme} fallback={fallback} />
  );
}

const COPIED_MS = 2000;

/** Copies a block of code, and says so for a moment. */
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
