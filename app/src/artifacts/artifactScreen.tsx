/*
 * Shows one artifact, with share and delete buttons in the header and a pill for switching
 * versions. ArtifactScreen reads the route and mounts ShownArtifact, which gets the versions, the
 * selection and the loaded file from useShownArtifact. The loaded file feeds the title, the
 * preview and the header actions alike, so these appear together. Deletion runs through the busy
 * action and leaves the screen only when it succeeds.
 */
import { errorText } from '@wemblix/client/server';
import { Stack, useLocalSearchParams } from 'expo-router';
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { useCoveredBottom } from '../appearance/coveredBottom';
import { useSideInsets } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { showAlert } from '../platform/alerts';
import { useBusyAction } from '../ui/busyAction';
import { GlassIconButton } from '../ui/glass';
import { trailingHeaderEdge } from '../ui/headerButtons';
import { useLeaveScreen } from '../ui/leaveScreen';
import { deleteArtifact } from './artifactActions';
import { ArtifactPreview } from './artifactPreview';
import { PreviewNote } from './previewNote';
import { shareLocalFile } from './shareArtifact';
import { type LoadedArtifact, useShownArtifact } from './shownArtifact';
import { VersionPill } from './versionPill';

/** Shows a file, and lets the user select a version. */
export function ArtifactScreen() {
  // Route params are strings, so `exact` counts only as '1'. A missing ID becomes an empty string.
  const { artifactId = '', exact } = useLocalSearchParams<{ artifactId: string; exact?: string }>();
  // The key mounts a new instance for another ID, so a selected version isn't carried over to a
  // different file.
  return <ShownArtifact key={artifactId} artifactId={artifactId} isExact={exact === '1'} />;
}

function ShownArtifact({ artifactId, isExact }: { artifactId: string; isExact: boolean }) {
  const { t } = useI18n();
  const bottom = useCoveredBottom();
  // A loaded file takes precedence over a failure in the content below. With neither, the spinner
  // is shown.
  const { versions, selectedId, selectVersion, loaded, failure } = useShownArtifact(
    artifactId,
    isExact,
  );
  const leave = useLeaveScreen();
  const { run } = useBusyAction();
  // Uses the ID from the route, not the one of the selected version. That makes no difference to
  // the result, since the deletion covers all versions; their number is passed along. If
  // deleteArtifact resolves to false, the screen stays open.
  const remove = async ({ artifact: { name } }: LoadedArtifact) => {
    if (await deleteArtifact({ id: artifactId, name }, versions.length)) leave();
  };
  // The preview is keyed by the selected version, so state such as a damaged picture or a scroll
  // position starts afresh on a switch. The pill is passed as the header only from two versions
  // on.
  return (
    <View style={[styles.screen, useSideInsets(), { paddingBottom: bottom + 12 }]}>
      <Stack.Screen
        options={{
          ...trailingHeaderEdge,
          title: loaded?.artifact.name ?? t('Artifact'),
          headerRight:
            loaded && (() => <Actions {...loaded} onDelete={() => run(() => remove(loaded))} />),
        }}
      />
      <View style={styles.content}>
        {loaded ? (
          <ArtifactPreview
            key={selectedId}
            {...loaded}
            header={
              versions.length > 1 ? (
                <VersionPill
                  shown={loaded.artifact}
                  versions={versions}
                  selectedId={selectedId}
                  onSelect={selectVersion}
                />
              ) : undefined
            }
          />
        ) : failure ? (
          <PreviewNote>{failure}</PreviewNote>
        ) : (
          <ActivityIndicator style={styles.fill} />
        )}
      </View>
    </View>
  );
}

/**
 * Rendered only once a file is loaded, because sharing needs the local file. A failed share ends
 * in an alert here, so the press handler leaves no rejected promise behind.
 */
function Actions({ artifact, file, onDelete }: LoadedArtifact & { onDelete: () => void }) {
  const { t } = useI18n();
  const { foreground, destructive } = useMobileTokens();
  const { mimeType, name } = artifact;
  const share = () =>
    shareLocalFile(file, mimeType, name).catch((error) =>
      showAlert(t('Could not share this artifact'), errorText(error, t('Try again.'))),
    );
  return (
    <View style={styles.actions}>
      <GlassIconButton
        android="share-social-outline"
        accessibilityLabel={t('Share')}
        iconSize={21}
        color={foreground}
        onPress={share}
      />
      <GlassIconButton
        android="trash-outline"
        accessibilityLabel={t('Delete')}
        iconSize={21}
        color={destructive}
        onPress={onDelete}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flex: 1, gap: 12, paddingHorizontal: 16, paddingTop: 8 },
  fill: { flex: 1 },
  actions: { flexDirection: 'row' },
});
