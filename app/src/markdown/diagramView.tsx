/*
 * Draws a Mermaid diagram in a web view and shows the fallback until a height is reported. The web
 * view is mounted only while the diagram is near the visible area and holds one of the limited
 * drawing turns. Its message, a failure or a timeout sets the outcome, which is stored with the
 * page it belongs to. A failure leaves the fallback in place for that page, while a drawn diagram
 * keeps its height even when scrolling away unmounts the web view.
 */
import {
  chatMermaidConfig,
  DIAGRAM_TIMEOUT_MS,
  diagramBootScript,
  diagramDocument,
  diagramScriptUrl,
  parseDiagramMessage,
} from '@wemblix/client/markdown';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useOnScreen } from '../avatars/avatarVisibility';
import { useNearWindow } from '../platform/nearWindow';
import { DocumentWebView } from '../platform/webView';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { useDrawingTurn } from './drawingTurns';
import type { MermaidDiagramProps } from './markdownContexts';

/** Renders a Mermaid diagram in a sandboxed web view, with a script from the server. */
export function MermaidDiagram({ source, palette, colorScheme, fallback }: MermaidDiagramProps) {
  const { t } = useI18n();
  const apiBase = useSyncExternalStore(subscribeApiBase, currentApiBase);
  const html = diagramDocument(diagramScriptUrl(apiBase));
  const script = diagramBootScript(
    source,
    chatMermaidConfig(palette, colorScheme, { surface: palette.background }),
  );
  // Changes with the source, the configuration or the server address. It serves as the identity of
  // one drawing: a new value makes the old outcome stale, requests a new turn and, as the key,
  // remounts the web view.
  const page = `${html}\n${script}`;

  // `page` identifies the result, to ignore stale messages of a previous page.
  const [outcome, setOutcome] = useState<{ page: string; height: number | 'failed' }>();
  const height = outcome?.page === page ? outcome.height : undefined;
  const hasFailed = height === 'failed';
  const isOnScreen = useOnScreen();
  const [view, isNear] = useNearWindow(isOnScreen && !hasFailed);
  // A failed page no longer wants a turn, so its slot is released and the web view is not mounted
  // again.
  const drawing = useDrawingTurn(isNear && !hasFailed, page);
  const end = (result: number | 'failed') => {
    setOutcome({ page, height: result });
    drawing.finish();
  };
  // The time limit starts with the turn, so waiting in the queue doesn't count. The timeout needs
  // no `finish`: marking the page as failed withdraws the request, and the cleanup in
  // useDrawingTurn frees the slot.
  useEffect(() => {
    if (!drawing.isBusy) return;
    const fail = () => setOutcome({ page, height: 'failed' });
    const timer = setTimeout(fail, DIAGRAM_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [drawing.isBusy, page]);

  const handleMessage = (text: string) => {
    // Text that can't be parsed as a diagram message is ignored; a parsed message of any type but
    // 'drawn' counts as a failure.
    const message = parseDiagramMessage(text);
    if (message) end(message.type === 'drawn' ? message.height : 'failed');
  };
  if (hasFailed) return fallback;
  // Compares with undefined, so that a reported height of 0 would still count as rendered.
  const isRendered = height !== undefined;
  const colors = { borderColor: palette.border, backgroundColor: palette.background };
  return (
    <View ref={view} style={styles.box}>
      {!isRendered && fallback}
      <View
        {...(isRendered
          ? { role: 'img', 'aria-label': t('Diagram'), accessible: true }
          : { 'aria-hidden': true, importantForAccessibility: 'no-hide-descendants' })}
        style={isRendered ? [styles.card, colors] : styles.hidden}
      >
        {/* Keeps its height while the web view is unmounted far out of view. */}
        <View style={{ height: height ?? 1 }}>
          {drawing.isBegun && (
            <DocumentWebView
              key={page}
              html={html}
              scriptAfter={script}
              // The library has 1 MB.
              caches
              onMessage={handleMessage}
              onFailure={() => end('failed')}
              backgroundColor="transparent"
            />
          )}
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { width: '100%' },
  /** Renders invisibly above the code shown meanwhile. */
  hidden: { position: 'absolute', top: 0, left: 0, right: 0, opacity: 0, pointerEvents: 'none' },
  card: {
    // Browsers give an iframe a white background if its color scheme differs from the page's.
    ...{ colorScheme: 'light' },
    width: '100%',
    padding: 8,
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 8,
  },
});
