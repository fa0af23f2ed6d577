import { type ArtifactPreview, computePreview } from '@wemblix/client/artifacts';
import { isServerUnreachable } from '@wemblix/client/server';
import { bytesOfBase64 } from '@wemblix/client/text';
import {
  isVideoTimelineArtifactName,
  type VideoTimelineSummary,
  videoTimelineSummary,
} from '@wemblix/client/video';
import type { Artifact, ArtifactWithContent } from '@wemblix/schema/artifacts';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { fileExists, readBase64 } from '../platform/deviceFiles';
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

/** Without a preview if that is a text, since reports can have several megabytes. */
type RecentArtifact = Omit<LoadedArtifact, 'preview'> & Partial<LoadedArtifact>;

const MAX_RECENT = 10;

/** The last opened files by ID, the latest last. Their content never changes. */
const recent = new Map<string, RecentArtifact>();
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
  // A file that isn't listed may have been deleted.
  const mayShowCopy = isListed(selectedId) || isServerUnreachable(listed.cause);

  const { data, error } = useServerRead(
    ['artifact', selectedId],
    async ({ signal }) =>
      (mayShowCopy && (await recentArtifact(selectedId))) || loadArtifact(selectedId ?? '', signal),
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

async function recentArtifact(id = ''): Promise<LoadedArtifact | undefined> {
  const known = recent.get(id);
  if (!known || !fileExists(known.file)) return;
  // Before reading, since the user may sign out meanwhile.
  remember(id, known);
  const { preview, ...stored } = known;
  if (preview) return { ...stored, preview };
  const contentBase64 = await readBase64(known.file);
  if (contentBase64 === null) return;
  const { mimeType } = known.artifact;
  return { ...stored, preview: computePreview({ mimeType, contentBase64 }) };
}

function remember(id: string, opened: RecentArtifact) {
  recent.delete(id);
  recent.set(id, opened);
  const [oldest = ''] = recent.keys();
  if (recent.size > MAX_RECENT) recent.delete(oldest);
}

async function loadArtifact(id: string, signal: AbortSignal): Promise<LoadedArtifact> {
  const content = await getArtifactById(id, { signal });
  const { contentBase64, ...artifact } = content;
  const stored = { artifact, file: writeArtifactCacheFile(id, artifact.mimeType, contentBase64) };
  const preview = timelinePreview(content) ?? computePreview(content);
  remember(id, 'text' in preview ? stored : { ...stored, preview });
  return { ...stored, preview };
}

/** Returns the summary of a video timeline; undefined for other and invalid files. */
function timelinePreview({ name, contentBase64 }: ArtifactWithContent) {
  if (!isVideoTimelineArtifactName(name)) return;
  const summary = videoTimelineSummary(bytesOfBase64(contentBase64));
  return summary && { kind: 'video-timeline' as const, summary };
}
