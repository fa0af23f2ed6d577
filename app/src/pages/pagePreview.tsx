/*
 * Draws a small, still picture of a page by rendering its real HTML in a scaled web view.
 * `usePreviewDocument` turns the code of the page into a document, and `PagePreview` places it in
 * a frame that depends on the measured width. The web view exists only while the preview is near,
 * has a document and knows its width. A failed read and a failed build of the document end in the
 * same message.
 */
import { typeScale } from '@wemblix/client/appearance';
import { PAGE_PREVIEW_RATIO, pagePreviewLayout } from '@wemblix/client/pages';
import type { PageDetail } from '@wemblix/schema/artifacts';
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { lowerFade } from '../appearance/gradient';
import { useI18n } from '../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../appearance/theme';
import { SandboxedHtmlPreview } from '../artifacts/sandboxedHtml';
import { useServerReachable } from '../server/reachability';
import { currentApiBase } from '../session/serverAddress';
import { pageDocument } from './pageRuntime';

interface PagePreviewProps {
  /** Undefined while loading. */
  page?: PageDetail;
  /**
   * The page itself could not be read. A failure to build its document is tracked separately.
   */
  hasFailed: boolean;
  /** False while far off-screen. The page then isn't rendered, to save its web view. */
  isNear: boolean;
}

/** Shows the top of a page, without interaction. */
export function PagePreview({ page, hasFailed, isNear }: PagePreviewProps) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  const styles = useThemedStyles(createStyles);
  // Stays 0 until the first layout, and the web view waits for a real width.
  const [width, setWidth] = useState(0);
  // Without a page no document is built, so previews far off-screen cost no work.
  const document = usePreviewDocument(isNear ? page : undefined);
  // The page is laid out at the frame size and then scaled from its top left corner, so it keeps
  // the proportions of a larger screen instead of wrapping at card width.
  const { frameWidth, frameHeight, scale } = pagePreviewLayout(width);
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={styles.preview}
    >
      {hasFailed || document.hasFailed ? (
        <Text style={styles.failure}>{t("This page couldn't load")}</Text>
      ) : (
        isNear &&
        document.html &&
        width > 0 && (
          <View
            style={[
              styles.frame,
              { width: frameWidth, height: frameHeight, transform: [{ scale }] },
            ]}
          >
            <SandboxedHtmlPreview
              html={document.html}
              background={tokens.card}
              scrollEnabled={false}
            />
          </View>
        )
      )}
      <View style={styles.fade} />
    </View>
  );
}

interface PreviewDocument {
  /** The previous document is kept while a new one is created. */
  html?: string;
  /**
   * A failed build replaces the whole state, so the previous document is gone as well.
   */
  hasFailed: boolean;
}

function usePreviewDocument(page: PageDetail | undefined): PreviewDocument {
  const { t } = useI18n();
  const { appearance } = useTheme();
  const isReachable = useServerReachable();
  const [document, setDocument] = useState<PreviewDocument>({ hasFailed: false });
  // After an error, retries when the server is reachable again.
  const isWanted = isReachable || !document.hasFailed;
  // An error while the server is reachable leaves `isWanted` true, so the effect doesn't run again
  // and can't loop. An error while offline turns it false, and the return of the server turns it
  // true, which starts one new attempt.
  useEffect(() => {
    // Leaves the state alone when the page is taken away. A preview that comes near again can show
    // its old document at once while a new one is built.
    if (!page || !isWanted) return;
    let isStale = false;
    // Drops results for a page, appearance or language that has changed in the meantime, as an
    // older build may finish last.
    const show = (built: PreviewDocument) => {
      if (!isStale) setDocument(built);
    };
    // Colors and the error text are built into the document, so a change of appearance or language
    // needs a new one.
    pageDocument(currentApiBase(), page.code, appearance, t("This page couldn't be shown.")).then(
      (html) => show({ html, hasFailed: false }),
      () => show({ hasFailed: true }),
    );
    return () => {
      isStale = true;
    };
  }, [page, isWanted, appearance, t]);
  return document;
}

/**
 * The frame is positioned absolutely, so its unscaled size doesn't affect the layout of the card.
 */
const createStyles = ({ tokens: { card, mutedForeground } }: Theme) =>
  StyleSheet.create({
    preview: {
      width: '100%',
      aspectRatio: 1 / PAGE_PREVIEW_RATIO,
      justifyContent: 'center',
      overflow: 'hidden',
      pointerEvents: 'none',
      backgroundColor: card,
    },
    frame: { position: 'absolute', top: 0, left: 0, transformOrigin: 'top left' },
    failure: { ...typeScale.secondary, textAlign: 'center', color: mutedForeground },
    fade: { ...lowerFade(card), height: 100 },
  });
