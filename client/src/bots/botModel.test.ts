/*
 * Checks that thinking levels can come from a stored connection alone: the catalog is empty and no
 * connection is chosen, yet one under either provider id is found for an `azure` key, and `off` is
 * dropped.
 */
import type { ModelCredential } from '@wemblix/schema/models';

import { botThinkingLevels } from './index';

test.each(['azure', 'azure-openai-responses'])(
  'offers the thinking levels of a model that only a connection of "%s" lists',
  (provider) => {
    const enabledModelIds = ['own-model'];
    const connection = { id: 'work', provider, enabledModelIds, thinkingLevels: ['off', 'high'] };
    const options = { catalog: [], connections: [connection as unknown as ModelCredential] };
    const chosen = { modelKey: 'azure::own-model', connectionId: '' };
    expect(botThinkingLevels(options, chosen)).toEqual(['high']);
  },
);
