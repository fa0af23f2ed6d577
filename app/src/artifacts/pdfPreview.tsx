import { withSandboxedArtifactCsp } from '@wemblix/client/artifacts';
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
  /** What screen readers say of it. */
  name: string;
}

/** A phone's web view refuses much longer scripts. Whole groups of four, as base64 needs. */
const PIECE_LENGTH = 1_000_000;

/** Phones show no PDF by themselves: a page does, which can load and send nothing. */
export function PdfPreview({ file, name }: PdfPreviewProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  const view = useRef<WebViewHandle>(null);
  const [viewer, setViewer] = useState<string>();
  const [outcome, setOutcome] = useState<'shown' | 'failed'>();
  const fail = () => setOutcome('failed');

  useEffect(() => {
    readBundledText(require('../../assets/pdfViewer.html')).then(
      (html) => setViewer(withSandboxedArtifactCsp(html)),
      () => setOutcome('failed'),
    );
  }, []);

  const showFile = async () => {
    const content = (await readBase64(file)) ?? '';
    for (let start = 0; start < content.length; start += PIECE_LENGTH)
      view.current?.run(`addPiece('${content.slice(start, start + PIECE_LENGTH)}')`);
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
  // In a browser: a page that follows another scheme than its frame is painted white.
  fill: { flex: 1, ...{ colorScheme: 'light' } },
});
