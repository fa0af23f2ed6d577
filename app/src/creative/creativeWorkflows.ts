import type { ProcedureReply } from '@wemblix/schema/contract';
import { useEffect, useState } from 'react';

import { externalAddress } from '../platform/externalAddress';
import { rpcIn } from '../server/spaceCall';

type CreativeWorkflows = Pick<
  ProcedureReply<'creativeWorkflows/list'>,
  'localWorkflows' | 'previewOrigin'
>;

const UNKNOWN: CreativeWorkflows = { localWorkflows: [] };

/** What a bot can make itself, and where previews lie. Nothing until the server answers, if it does. */
export function useCreativeWorkflows(botId: string, spaceId: string | null): CreativeWorkflows {
  const [known, setKnown] = useState({ botId, workflows: UNKNOWN });
  useEffect(() => {
    let isLeft = false;
    rpcIn(spaceId)('creativeWorkflows/list', { botId }).then(
      ({ localWorkflows = [], previewOrigin = '' }) => {
        // The reply is unchecked, and a path can't be resolved against every kind of address.
        const workflows = {
          localWorkflows,
          previewOrigin: externalAddress(previewOrigin) ?? undefined,
        };
        if (!isLeft) setKnown({ botId, workflows });
      },
      () => {},
    );
    return () => {
      isLeft = true;
    };
  }, [botId, spaceId]);
  return known.botId === botId ? known.workflows : UNKNOWN;
}
