import type { ProcedureReply } from '@wemblix/schema/contract';
import { useEffect, useState } from 'react';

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
      (workflows) => !isLeft && setKnown({ botId, workflows }),
      () => {},
    );
    return () => {
      isLeft = true;
    };
  }, [botId, spaceId]);
  return known.botId === botId ? known.workflows : UNKNOWN;
}
