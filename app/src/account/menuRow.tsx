import type { ReactNode } from 'react';

import { useResolvedAppearance } from '../appearance/theme';
import { MenuView } from '../ui/menu';
import { SettingsRow } from '../ui/settingsRows';

interface MenuRowProps {
  title: string;
  detail?: string;
  dimmed?: boolean;
  /** The one thing that can be done with it, which takes it away. */
  action: string;
  onAction: () => void;
}

/** A row of a list that opens a menu when it is pressed. */
export function MenuRow({ title, detail, dimmed, action, onAction }: MenuRowProps): ReactNode {
  const appearance = useResolvedAppearance();
  return (
    <MenuView
      title={title}
      colorScheme={appearance}
      actions={[{ id: 'remove', title: action, attributes: { destructive: true } }]}
      onPressAction={onAction}
    >
      <SettingsRow
        title={title}
        detail={detail}
        dimmed={dimmed}
        role="button"
        accessible
        tabIndex={0}
      />
    </MenuView>
  );
}
