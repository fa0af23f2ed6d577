import { externalAddress } from '../platform/externalAddress';
import { useServerRead } from '../server/serverRead';
import { rpcIn } from '../server/spaceCall';

/** Workflows of a bot and the base URL of previews; empty until loaded and after an error. */
export function useCreativeWorkflows(botId: string, spaceId: string | null) {
  const { data } = useServerRead(['creativeWorkflows', spaceId, botId], () =>
    rpcIn(spaceId)('creativeWorkflows/list', { botId }),
  );
  // The response isn't validated, and relative URLs can't be resolved against every scheme.
  const previewOrigin = externalAddress(data?.previewOrigin ?? '') ?? undefined;
  return { localWorkflows: data?.localWorkflows ?? [], previewOrigin };
}
