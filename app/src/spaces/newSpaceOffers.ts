import type { SpaceTemplate } from '@wemblix/client/spaces';
import type { AccountItem } from '@wemblix/schema/skills';
import type { EnvironmentPreset } from '@wemblix/schema/spaces';

import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';

interface NewSpaceOffers {
  presets: readonly EnvironmentPreset[];
  templates: readonly SpaceTemplate[];
  /** What the account has, skills among it; nothing until the server has answered. */
  items?: readonly AccountItem[];
}

/** What a new space can be made of. A part that can't be loaded is not offered. */
export function useNewSpaceOffers(call: typeof rpc): NewSpaceOffers {
  const presets = useServerRead(['spaces/presets'], () => call('spaces/presets'));
  const templates = useServerRead(['spaces/listTemplates'], () => call('spaces/listTemplates'));
  const items = useServerRead(['availability/items'], () => call('availability/items'));
  return {
    presets: presets.data ?? [],
    templates: templates.data ?? [],
    items: items.data ?? (items.error === undefined ? undefined : []),
  };
}
