import type { SpaceTemplate } from '@wemblix/client/spaces';
import type { AccountItem } from '@wemblix/schema/skills';
import type { EnvironmentPreset } from '@wemblix/schema/spaces';

import type { rpc } from '../server/procedureCall';
import { useServerRead } from '../server/serverRead';

interface NewSpaceOffers {
  presets: readonly EnvironmentPreset[];
  templates: readonly SpaceTemplate[];
  /** Skills and other items of the account; undefined until loaded. */
  items?: readonly AccountItem[];
}

/** Loads the options for a new space. Options that fail to load are omitted. */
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
