/*
 * Shows one group of switches per bot of the draft, leader first, and reports each change through
 * `toggle` without keeping state.
 */
import {
  type NewSpaceDraft,
  skillsTakenBy,
  TEAM_LEADER_KEY,
  type TeamSkill,
} from '@wemblix/client/spaces';

import { SettingsGroup } from '../ui/settingsRows';
import { SettingsSwitch } from '../ui/switch';

interface SkillsStepProps {
  draft: NewSpaceDraft;
  skills: readonly TeamSkill[];
  /**
   * `isTaken` is the new state of the switch, not a request to flip it.
   */
  toggle: (botKey: string, skillId: string, isTaken: boolean) => void;
}

/** Selects the skills of each bot. */
export function SkillsStep({ draft, skills, toggle }: SkillsStepProps) {
  // The leader isn't in `draft.team`, so it is added here under its fixed key, which `toggle` then
  // receives like a member's key.
  const bots = [{ key: TEAM_LEADER_KEY, name: draft.leaderName }, ...draft.team];
  return bots.map(({ key, name }) => {
    const taken = skillsTakenBy(draft, skills, key);
    return (
      <SettingsGroup key={key} label={name} accessibilityLabel={name}>
        {skills.map((skill) => (
          <SettingsSwitch
            key={skill.id}
            label={skill.name}
            value={taken.has(skill.id)}
            onChange={(isTaken) => toggle(key, skill.id, isTaken)}
          />
        ))}
      </SettingsGroup>
    );
  });
}
