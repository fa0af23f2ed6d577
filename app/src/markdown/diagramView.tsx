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
import { useAvatarOnScreen } from '../avatars/avatarVisibility';
import { useNearWindow } from '../platform/nearWindow';
import { DocumentWebView } from '../platform/webView';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { useDrawingTurn } from './drawingTurns';
import type { MermaidDiagramProps } from './markdownContexts';

/** A diagram, drawn by the server's library in a page that can do nothing else. */
export function MermaidDiagram({ source, palette, colorScheme, fallback }: MermaidDiagramProps) {
  const { t } = useI18n();
  const apiBase = useSyncExternalStore(subscribeApiBase, currentApiBase);
  const html = diagramDocument(diagramScriptUrl(apiBase));
  const script = diagramBootScript(
    source,
    chatMermaidConfig(palette, colorScheme, { surface: palette.background }),
  );
  const page = `${html}\n${script}`;

  // What an earlier page tells late is none of this one's business.
  const [outcome, setOutcome] = useState<{ page: string; height: number | 'failed' }>();
  const height = outcome?.page === page ? outcome.height : undefined;
  const hasFailed = height === 'failed';
  const isOnScreen = useAvatarOnScreen();
  const [place, isNear] = useNearWindow(isOnScreen && !hasFailed);
  const drawing = useDrawingTurn(isNear && !hasFailed, page);
  const end = (result: number | 'failed') => {
    setOutcome({ page, height: result });
    drawing.finish();
  };
  useEffect(() => {
    if (!drawing.isBusy) return;
    const giveUp = () => setOutcome({ page, height: 'failed' });
    const timer = setTimeout(giveUp, DIAGRAM_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [drawing.isBusy, page]);

  const hear = (text: string) => {
    const message = parseDiagramMessage(text);
    if (message) end(message.type === 'drawn' ? message.height : 'failed');
  };
  if (hasFailed) return fallback;
  const isDrawn = height !== undefined;
  const colors = { borderColor: palette.border, backgroundColor: palette.background };
  return (
    <View ref={place} style={styles.box}>
      {!isDrawn && fallback}
      <View
        {...(isDrawn
          ? { role: 'img', 'aria-label': t('Diagram'), accessible: true }
          : { 'aria-hidden': true, importantForAccessibility: 'no-hide-descendants' })}
        style={isDrawn ? [styles.card, colors] : styles.hidden}
      >
        {/* It keeps its height while it is far out of view and not drawn. */}
        <View style={{ height: height ?? 1 }}>
          {drawing.isBegun && (
            <DocumentWebView
              key={page}
              html={html}
              scriptAfter={script}
              onMessage={hear}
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
  /** Draws unseen, above the code that stands there meanwhile. */
  hidden: { position: 'absolute', top: 0, left: 0, right: 0, opacity: 0, pointerEvents: 'none' },
  card: {
    // In a browser: a page that follows another scheme than its frame is painted white.
    ...{ colorScheme: 'light' },
    width: '100%',
    padding: 8,
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 8,
  },
});
