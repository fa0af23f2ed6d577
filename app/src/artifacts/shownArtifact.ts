import { type ArtifactPreview, computePreview } from '@wemblix/client/artifacts';
import { bytesOfBase64 } from '@wemblix/client/text';
import {
  isVideoTimelineArtifactName,
  type VideoTimelineSummary,
  videoTimelineSummary,
} from '@wemblix/client/video';
import type { Artifact, ArtifactWithContent } from '@wemblix/schema/artifacts';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import type { FilePath } from '../platform/filePath';
import { useServerRead } from '../server/serverRead';
import { writeArtifactCacheFile } from './artifactCache';
import { getArtifactById, listArtifactVersions } from './artifactRequests';

export interface LoadedArtifact {
  artifact: Artifact;
  file: FilePath;
  preview: ArtifactPreview | { kind: 'video-timeline'; summary: VideoTimelineSummary };
}

/**
 * Open files are neither refetched nor cached, since their copy on disk may not outlive the screen.
 */
const ONCE = { isKept: false, isStillNew: () => true };

/** Loads the selected version of a file, and the list of all versions. */
export function useShownArtifact(artifactId: string, isExact: boolean) {
  const { t } = useI18n();
  const [chosenId, setChosenId] = useState<string>();
  const listed = useServerRead(
    ['artifactVersions', artifactId],
    ({ signal }) => listArtifactVersions(artifactId, { signal }),
    ONCE,
  );
  // If the list can't be loaded, the file can still be shown.
  const versions = listed.data ?? (listed.error ? [] : undefined);
  const isListed = versions?.some(({ id }) => id === artifactId);
  const openedId = isExact && isListed ? artifactId : (versions?.[0]?.id ?? artifactId);
  const selectedId = chosenId ?? (versions && openedId);

  const { data, error } = useServerRead(
    ['artifact', selectedId],
    ({ signal }) => loadArtifact(selectedId ?? '', signal),
    { ...ONCE, enabled: selectedId !== undefined, failure: t('Could not load this artifact.') },
  );
  return {
    versions: versions ?? [],
    selectedId,
    selectVersion: setChosenId,
    loaded: data,
    failure: error,
  };
}

async function loadArtifact(id: string, signal: AbortSignal): Promise<LoadedArtifact> {
  const content = await getArtifactById(id, { signal });
  const { contentBase64, ...artifact } = content;
  return {
    artifact,
    file: writeArtifactCacheFile(id, artifact.mimeType, contentBase64),
    preview: timelinePreview(content) ?? computePreview(content),
  };
}

/** Returns the summary of a video timeline; undefined for other and invalid files. */
function timelinePreview({ name, contentBase64 }: ArtifactWithContent) {
  if (!isVideoTimelineArtifactName(name)) return;
  const summary = videoTimelineSummary(bytesOfBase64(contentBase64));
  return summary && { kind: 'video-timeline' as const, summary };
}
