/*
 * Renders a plugin's skills as a heading with their count and a list that starts short and can be
 * expanded. The data comes from the state of `usePlugin`, and both button actions go back through
 * its `addPart` and `removePart`, so requests, errors and the reload afterwards are handled there.
 * The shared `SKILLS_KEY` links this button to the action that is running. A removal starts only
 * once `confirmRemoval` resolves to true.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { RowButton } from '../ui/rowButton';
import { SettingsGroup, SettingsLabel, SettingsRow } from '../ui/settingsRows';
import { SkillSymbol } from './spaceAvailability';
import { type PluginState, SKILLS_KEY } from './usePlugin';

const FIRST_SKILLS = 5;

interface PluginSkillsProps {
  plugin: PluginState;
  confirmRemoval: (title: string) => Promise<boolean>;
}

/** The skills of a plugin. If it has other parts, the skills can be added and removed separately. */
export function PluginSkills({ plugin, confirmRemoval }: PluginSkillsProps) {
  const { t } = useI18n();
  const [showsAll, setShowsAll] = useState(false);
  const { view, busyKey, isReady } = plugin;
  const { details, installedParts, skillsOnly } = view;
  const skills = details?.skills ?? [];
  // This also covers details that haven't loaded yet. The hooks stay above this return, so that
  // they run in the same order in every render.
  if (skills.length === 0) return null;

  const areInstalled = installedParts.includes('skills');
  const remove = async () => {
    if (await confirmRemoval(t('Remove skills')))
      await plugin.removePart('skills', SKILLS_KEY, t('Could not remove skills'));
  };
  const add = () => plugin.addPart('skills', SKILLS_KEY, t('Could not add skills'));
  // With 8 skills, 5 are visible and `hiddenCount` is 3, so the last row offers 3 more. With 5 or
  // fewer, `slice` returns them all, `hiddenCount` is 0 and that row is left out.
  const visible = showsAll ? skills : skills.slice(0, FIRST_SKILLS);
  const label = `${t('Skills')} ${skills.length}`;
  const hiddenCount = skills.length - visible.length;
  return (
    <View style={styles.group}>
      <View style={styles.heading}>
        <SettingsLabel>{label}</SettingsLabel>
        {!skillsOnly && (
          <RowButton
            label={areInstalled ? t('Remove skills') : t('Add skills')}
            prominence={areInstalled ? 'destructive' : 'secondary'}
            busy={busyKey === SKILLS_KEY}
            disabled={!isReady || busyKey !== undefined}
            onPress={() => void (areInstalled ? remove() : add())}
          />
        )}
      </View>
      <SettingsGroup>
        {visible.map(({ name, description }) => (
          <SettingsRow
            key={name}
            title={name}
            detail={description || undefined}
            detailLines={2}
            leading={<SkillSymbol size={17} />}
          />
        ))}
        {hiddenCount > 0 && (
          <SettingsRow
            title={t('{count} more', { count: hiddenCount })}
            tinted
            onPress={() => setShowsAll(true)}
          />
        )}
      </SettingsGroup>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: 7 },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
