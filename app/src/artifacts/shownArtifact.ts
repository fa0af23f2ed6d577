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
import { fileExists } from '../platform/deviceFiles';
import type { FilePath } from '../platform/filePath';
import { useServerRead } from '../server/serverRead';
import { registerUserCache } from '../session/sessionHooks';
import { writeArtifactCacheFile } from './artifactCache';
import { getArtifactById, listArtifactVersions } from './artifactRequests';

export interface LoadedArtifact {
  artifact: Artifact;
  file: FilePath;
  preview: ArtifactPreview | { kind: 'video-timeline'; summary: VideoTimelineSummary };
}

const MAX_RECENT = 10;

/** The last opened files by ID, the latest last. Their content never changes. */
const recent = new Map<string, LoadedArtifact>();
registerUserCache(() => recent.clear());

/** Open files are neither refetched nor cached, since the system may delete their copy on disk. */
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
  const isListed = (version = '') => versions?.some(({ id }) => id === version);
  const openedId = isExact && isListed(artifactId) ? artifactId : (versions?.[0]?.id ?? artifactId);
  const selectedId = chosenId ?? (versions && openedId);

  const { data, error } = useServerRead(
    ['artifact', selectedId],
    // A file that isn't listed may have been deleted.
    async ({ signal }) =>
      (isListed(selectedId) && recentArtifact(selectedId)) ||
      loadArtifact(selectedId ?? '', signal),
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

function recentArtifact(id = ''): LoadedArtifact | undefined {
  const known = recent.get(id);
  return known && fileExists(known.file) ? remember(id, known) : undefined;
}

function remember(id: string, opened: LoadedArtifact): LoadedArtifact {
  recent.delete(id);
  recent.set(id, opened);
  const [oldest = ''] = recent.keys();
  if (recent.size > MAX_RECENT) recent.delete(oldest);
  return opened;
}

async function loadArtifact(id: string, signal: AbortSignal): Promise<LoadedArtifact> {
  const content = await getArtifactById(id, { signal });
  const { contentBase64, ...artifact } = content;
  return remember(id, {
    artifact,
    file: writeArtifactCacheFile(id, artifact.mimeType, contentBase64),
    preview: timelinePreview(content) ?? computePreview(content),
  });
}

/** Returns the summary of a video timeline; undefined for other and invalid files. */
function timelinePreview({ name, contentBase64 }: ArtifactWithContent) {
  if (!isVideoTimelineArtifactName(name)) return;
  const summary = videoTimelineSummary(bytesOfBase64(contentBase64));
  return summary && { kind: 'video-timeline' as const, summary };
}
