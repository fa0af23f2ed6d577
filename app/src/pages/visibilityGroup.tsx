/*
 * Shows the two choices for who can view a page as radio rows. It holds no state: the parent
 * passes the selected choice in and learns of taps through `onChoose`.
 */
import type { PageVisibility } from '@wemblix/schema/artifacts';

import { useI18n } from '../appearance/language';
import { Checkmark, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol, type SymbolName } from '../ui/symbol';

interface VisibilityGroupProps {
  /** Undefined while unknown. */
  shown?: PageVisibility;
  disabled: boolean;
  onChoose: (visibility: PageVisibility) => void;
}

export function VisibilityGroup({ shown, disabled, onChoose }: VisibilityGroupProps) {
  const { t } = useI18n();
  // Builds the props both rows share. With `shown` undefined neither row is checked, while 'link'
  // checks only the second.
  const choice = (visibility: PageVisibility, icon: SymbolName) => ({
    role: 'radio' as const,
    'aria-checked': shown === visibility,
    leading: <NativeSymbol android={icon} size={22} />,
    mark: shown === visibility && <Checkmark />,
    disabled,
    // Also reports a tap on the checked choice, so the parent has to ignore repeats.
    onPress: () => onChoose(visibility),
  });
  return (
    <SettingsGroup label={t('Who can view')}>
      <SettingsRow title={t('Only you')} {...choice('private', 'lock-closed-outline')} />
      <SettingsRow
        title={t('Anyone with the link')}
        detail={t('No sign-in needed')}
        {...choice('link', 'globe-outline')}
      />
    </SettingsGroup>
  );
}
