/*
 * Renders one loaded file in the view that suits its preview kind. ArtifactPreview handles
 * markdown and plain text itself, because there the header scrolls with the words, and hands the
 * remaining kinds to MediaPreview, which fills a rounded frame below a fixed header. MediaPreview
 * chooses a component by kind and falls back to a note. PicturePreview adds a flag for pictures
 * that fail to load and a press that opens the '/image' route.
 */
import { typeScale } from '@wemblix/client/appearance';
import { artifactThreadTarget } from '@wemblix/client/artifacts';
import { videoTimelineSummaryLine } from '@wemblix/client/video';
import { Image } from 'expo-image';
import { router } from 'expo-router';
import { type ReactElement, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { readableColumn } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { type Theme, useThemedStyles } from '../appearance/theme';
import { MarkdownDocument } from '../markdown/markdownDocument';
import { fileAddress } from '../platform/deviceFiles';
import { PdfPreview } from './pdfPreview';
import { PreviewNote } from './previewNote';
import { SandboxedHtmlPreview } from './sandboxedHtml';
import type { LoadedArtifact } from './shownArtifact';
import { VideoPreview } from './videoPreview';

interface ArtifactPreviewProps extends LoadedArtifact {
  /** Shown above the preview. Scrolls with it if the file is a text. */
  header?: ReactElement;
}

/** Preview of a file, depending on its type. */
export function ArtifactPreview({ header, ...loaded }: ArtifactPreviewProps) {
  const styles = useThemedStyles(createStyles);
  const { preview } = loaded;
  if (preview.kind === 'markdown')
    return (
      <View style={styles.fill}>
        <MarkdownDocument header={header} contentContainerStyle={[styles.text, styles.column]}>
          {preview.text}
        </MarkdownDocument>
      </View>
    );
  if (preview.kind === 'text')
    return (
      <View style={styles.fill}>
        <ScrollView contentContainerStyle={styles.text}>
          {header}
          <Text selectable style={styles.code}>
            {preview.text}
          </Text>
        </ScrollView>
      </View>
    );
  // The header stays outside the frame here, so it keeps its place while the media takes the
  // remaining height.
  return (
    <>
      {header}
      <View style={styles.frame}>
        <MediaPreview {...loaded} />
      </View>
    </>
  );
}

/**
 * Expects the kinds that ArtifactPreview hasn't already returned for. A markdown or text preview
 * passed in directly would end in the default note.
 */
function MediaPreview({ artifact, file, preview }: LoadedArtifact) {
  const { t } = useI18n();
  const { name, mimeType } = artifact;
  switch (preview.kind) {
    case 'html':
      return <SandboxedHtmlPreview html={preview.text} label={name} />;
    case 'pdf':
      return <PdfPreview file={file} name={name} />;
    case 'video':
      return <VideoPreview uri={fileAddress(file, mimeType)} name={name} />;
    case 'image':
      // The key ties the damaged flag to one artifact. Without it, a failed picture would leave
      // the next one showing the error note.
      return <PicturePreview key={artifact.id} artifact={artifact} file={file} />;
    case 'video-timeline':
      return <PreviewNote>{videoTimelineSummaryLine(preview.summary, t)}</PreviewNote>;
    default:
      return <PreviewNote>{t('No preview for this file type.')}</PreviewNote>;
  }
}

/** Picture that opens the image viewer. */
function PicturePreview({ artifact, file }: Pick<LoadedArtifact, 'artifact' | 'file'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  // Set by the image's onError and not reset here, so the note stays until the component is
  // mounted anew.
  const [isDamaged, setDamaged] = useState(false);
  const { id, name, mimeType } = artifact;
  // The chat target is spread into the route params, where the viewer needs it to load the
  // picture. Without a target the press is disabled, as the viewer couldn't tell which chat to
  // ask.
  const owner = artifactThreadTarget(artifact);
  const open = () =>
    router.navigate({
      pathname: '/image',
      params: { artifactId: id, name, mimeType, ...owner },
    });
  if (isDamaged) return <PreviewNote>{t('Could not open image')}</PreviewNote>;
  return (
    <Pressable
      role="button"
      accessibilityLabel={name}
      disabled={!owner}
      onPress={open}
      style={styles.picture}
    >
      <Image
        source={fileAddress(file, mimeType)}
        contentFit="contain"
        onError={() => setDamaged(true)}
        style={styles.fill}
      />
    </Pressable>
  );
}

/**
 * The frame clips its child, as the rounded corners wouldn't cut off the media otherwise. Only
 * markdown gets the readable column; plain text keeps the full width for its monospace lines.
 */
const createStyles = ({ native }: Theme) =>
  StyleSheet.create({
    frame: { flex: 1, borderRadius: 16, overflow: 'hidden' },
    fill: { flex: 1 },
    picture: { flex: 1, backgroundColor: native.fill },
    text: { gap: 12, paddingBottom: 24 },
    column: readableColumn,
    code: { ...typeScale.caption, fontFamily: 'monospace', color: native.label },
  });
