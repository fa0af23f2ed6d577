import type { SpaceTemplate } from '@wemblix/client/spaces';
import type { AccountItem } from '@wemblix/schema/skills';
import type { EnvironmentPreset } from '@wemblix/schema/spaces';
import { useEffect, useState } from 'react';

import type { rpc } from '../server/procedureCall';

interface NewSpaceOffers {
  presets: readonly EnvironmentPreset[];
  templates: readonly SpaceTemplate[];
  /** What the account has, skills among it; nothing until the server has answered. */
  items?: readonly AccountItem[];
}

/** What a new space can be made of. A part that can't be loaded is not offered. */
export function useNewSpaceOffers(call: typeof rpc): NewSpaceOffers {
  const [offers, setOffers] = useState<NewSpaceOffers>({ presets: [], templates: [] });
  useEffect(() => {
    let isOpen = true;
    const add = (part: Partial<NewSpaceOffers>) => {
      if (isOpen) setOffers((current) => ({ ...current, ...part }));
    };
    call('spaces/presets').then(
      (presets) => add({ presets }),
      () => {},
    );
    call('spaces/listTemplates').then(
      (templates) => add({ templates }),
      () => {},
    );
    call('availability/items').then(
      (items) => add({ items }),
      () => add({ items: [] }),
    );
    return () => {
      isOpen = false;
    };
  }, [call]);
  return offers;
}
