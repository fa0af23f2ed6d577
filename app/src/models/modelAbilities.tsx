/*
 * Lets the user state what the models of a custom server can do. Values come from the form in the
 * controller's state and each change goes back through the controller's edit, so the component
 * keeps no state of its own.
 */
import {
  compatibleThinkingLevels,
  reasoningEdit,
  thinkingLevelLabel,
} from '@wemblix/client/models';
import type { ThinkingLevel } from '@wemblix/schema/shared';

import { useI18n } from '../appearance/language';
import { MenuPicker } from '../ui/menuPicker';
import { SettingsGroup } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';
import type { ConnectionProps } from './useModelConnection';

/** Abilities of a custom server's models, which the catalog doesn't contain. */
export function ModelAbilities({ controller, state, busy }: ConnectionProps) {
  const { t } = useI18n();
  // The reasoning value decides whether the effort menu shows, and the protocol decides which
  // levels it offers. A null level maps to the menu's empty key, labelled Default, and picking
  // that key turns back into null, so the menu never writes an empty string to the form.
  const { reasoning, thinkingLevel, supportsImages, apiProtocol } = state.form;
  return (
    <SettingsGroup>
      <SettingsSwitch
        label={t('Supports thinking')}
        value={reasoning}
        disabled={busy}
        onChange={(on) => controller.edit(reasoningEdit(on))}
      />
      {reasoning && (
        <MenuPicker
          label={t('Reasoning effort')}
          choices={[
            { key: '', label: t('Default') },
            ...compatibleThinkingLevels(apiProtocol).map((level) => ({
              key: level,
              label: thinkingLevelLabel(level, t),
            })),
          ]}
          value={thinkingLevel ?? ''}
          placeholder={thinkingLevelLabel(thinkingLevel ?? '', t)}
          disabled={busy}
          onChange={(key) =>
            controller.edit({ thinkingLevel: (key || null) as ThinkingLevel | null })
          }
        />
      )}
      <SettingsSwitch
        label={t('Supports images')}
        value={supportsImages}
        disabled={busy}
        onChange={(on) => controller.edit({ supportsImages: on })}
      />
    </SettingsGroup>
  );
}
