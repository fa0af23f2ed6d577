import type { ProcedureReply } from '@wemblix/schema/contract';
import { useEffect, useState } from 'react';

import { externalAddress } from '../platform/externalAddress';
import { rpcIn } from '../server/spaceCall';

type CreativeWorkflows = Pick<
  ProcedureReply<'creativeWorkflows/list'>,
  'localWorkflows' | 'previewOrigin'
>;

const UNKNOWN: CreativeWorkflows = { localWorkflows: [] };

/** Workflows of a bot and the base URL of previews; empty until loaded and after an error. */
export function useCreativeWorkflows(botId: string, spaceId: string | null): CreativeWorkflows {
  const [known, setKnown] = useState({ botId, workflows: UNKNOWN });
  useEffect(() => {
    let isUnmounted = false;
    rpcIn(spaceId)('creativeWorkflows/list', { botId }).then(
      ({ localWorkflows = [], previewOrigin = '' }) => {
        // The response isn't validated, and relative URLs can't be resolved against every scheme.
        const workflows = {
          localWorkflows,
          previewOrigin: externalAddress(previewOrigin) ?? undefined,
        };
        if (!isUnmounted) setKnown({ botId, workflows });
      },
      () => {},
    );
    return () => {
      isUnmounted = true;
    };
  }, [botId, spaceId]);
  return known.botId === botId ? known.workflows : UNKNOWN;
}
