import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { readBundledText } from '../platform/bundledText';
import { readBase64 } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { DocumentWebView, type WebViewHandle } from '../platform/webView';
import { PreviewNote } from './previewNote';

interface PdfPreviewProps {
  file: FilePath;
  /** Accessibility label. */
  name: string;
}

/** Web views reject much longer scripts. A multiple of four, as base64 requires. */
const CHUNK_LENGTH = 1_000_000;

/** Renders a PDF in a web view without network access, since phones have no viewer. */
export function PdfPreview({ file, name }: PdfPreviewProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const view = useRef<WebViewHandle>(null);
  const [viewer, setViewer] = useState<string>();
  const [outcome, setOutcome] = useState<'shown' | 'failed'>();
  const fail = () => setOutcome('failed');

  useEffect(() => {
    readBundledText(require('../../dist/pdfViewer.html')).then(setViewer, () =>
      setOutcome('failed'),
    );
  }, []);

  const showFile = async () => {
    const content = (await readBase64(file)) ?? '';
    for (let start = 0; start < content.length; start += CHUNK_LENGTH)
      view.current?.run(`addPiece('${content.slice(start, start + CHUNK_LENGTH)}')`);
    view.current?.run('showPdf()');
  };
  if (outcome === 'failed') return <PreviewNote>{t('Could not open this PDF.')}</PreviewNote>;
  return (
    <View style={[styles.fill, { backgroundColor: native.fill }]}>
      {viewer && (
        <DocumentWebView
          ref={view}
          html={viewer}
          label={name}
          backgroundColor="transparent"
          scriptAfter="ReactNativeWebView.postMessage('ready')"
          onMessage={(message) => {
            if (message === 'ready') showFile().catch(fail);
            if (message === 'shown' || message === 'failed') setOutcome(message);
          }}
          onFailure={fail}
        />
      )}
      {!outcome && <ActivityIndicator style={StyleSheet.absoluteFill} />}
    </View>
  );
}

const styles = StyleSheet.create({
  // Browsers paint an iframe white if its color scheme differs from that of the page.
  fill: { flex: 1, ...{ colorScheme: 'light' } },
});
