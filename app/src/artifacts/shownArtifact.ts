import { type ArtifactPreview, computePreview } from '@wemblix/client/artifacts';
import { bytesOfBase64 } from '@wemblix/client/text';
import {
  isVideoTimelineArtifactName,
  type VideoTimelineSummary,
  videoTimelineSummary,
} from '@wemblix/client/video';
import type { Artifact, ArtifactVersion, ArtifactWithContent } from '@wemblix/schema/artifacts';
import { useEffect, useState } from 'react';

import { useI18n } from '../appearance/language';
import type { FilePath } from '../platform/filePath';
import { useServerReturn } from '../server/serverReturn';
import { writeArtifactCacheFile } from './artifactCache';
import { getArtifactById, listArtifactVersions } from './artifactRequests';
import { type FailedLoad, failedLoad } from './failedLoad';

export interface LoadedArtifact {
  artifact: Artifact;
  file: FilePath;
  preview: ArtifactPreview | { kind: 'video-timeline'; summary: VideoTimelineSummary };
}

/** One version of a file, and which others there are. Give the screen a key for each file. */
export function useShownArtifact(artifactId: string, isExact: boolean) {
  const { t } = useI18n();
  const [versions, setVersions] = useState<readonly ArtifactVersion[]>([]);
  const [openedId, setOpenedId] = useState<string>();
  const [chosenId, setChosenId] = useState<string>();
  const selectedId = chosenId ?? openedId;
  const [outcome, setOutcome] = useState<{ id: string } & (LoadedArtifact | FailedLoad)>();
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try loads anew.
  useEffect(() => {
    let isClosed = false;
    listArtifactVersions(artifactId)
      // Without the list the file itself can still be shown.
      .catch(() => [])
      .then((listed) => {
        if (isClosed) return;
        setVersions(listed);
        const isListed = listed.some(({ id }) => id === artifactId);
        setOpenedId(isExact && isListed ? artifactId : (listed[0]?.id ?? artifactId));
      });
    return () => {
      isClosed = true;
    };
  }, [artifactId, isExact, tries]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: here too.
  useEffect(() => {
    if (!selectedId) return;
    const load = new AbortController();
    const show = (loaded: LoadedArtifact | FailedLoad) => {
      if (!load.signal.aborted) setOutcome({ id: selectedId, ...loaded });
    };
    loadArtifact(selectedId, load.signal).then(show, (error) =>
      show(failedLoad(error, t('Could not load this artifact.'))),
    );
    return () => load.abort();
  }, [selectedId, t, tries]);

  const shown = outcome?.id === selectedId ? outcome : undefined;
  const failed = shown && 'failure' in shown ? shown : undefined;
  useServerReturn(() => {
    if (failed) setTries(tries + 1);
  }, failed);
  return {
    versions,
    selectedId,
    selectVersion: setChosenId,
    loaded: shown && 'file' in shown ? shown : undefined,
    failure: failed?.failure,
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

/** A timeline is shown in a line; a damaged one as its type asks for. */
function timelinePreview({ name, contentBase64 }: ArtifactWithContent) {
  if (!isVideoTimelineArtifactName(name)) return;
  const summary = videoTimelineSummary(bytesOfBase64(contentBase64));
  return summary && { kind: 'video-timeline' as const, summary };
}
