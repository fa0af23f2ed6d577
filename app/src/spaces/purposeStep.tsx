/*
 * Form for the purpose and name of a new space, with rows of presets and templates to start from.
 * It keeps no state: typed text leaves through `change`, a tapped row through `pick`, and the
 * result comes back in `draft`. The marked row and the text selection on focus are derived from
 * that draft at each render.
 */
import {
  isStart,
  type NewSpaceDraft,
  type SpaceTemplate,
  type StartingPoint,
} from '@wemblix/client/spaces';
import { wordFor } from '@wemblix/i18n';
import { type EnvironmentPreset, SPACE_PURPOSE_MAX_LENGTH } from '@wemblix/schema/spaces';
import { Keyboard } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { FormField } from '../ui/formField';
import { focusNextField } from '../ui/nextField';
import { Checkmark, SettingsGroup, SettingsInputRow, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol, type SymbolName } from '../ui/symbol';

/**
 * Keyed by preset id. An id without an entry falls back to `OTHER_PRESET_ICON`, so a new preset
 * still gets a row with an icon.
 */
const presetIcons: Readonly<Record<string, SymbolName>> = {
  marketing: 'megaphone-outline',
  accounting: 'calculator-outline',
  tenders: 'document-text-outline',
  sales: 'trending-up-outline',
};
const OTHER_PRESET_ICON = 'grid-outline';
const TEMPLATE_ICON = 'albums-outline';

interface PurposeStepProps {
  draft: NewSpaceDraft;
  presets: readonly EnvironmentPreset[];
  templates: readonly SpaceTemplate[];
  /**
   * Gets just the field that was edited, so the receiver has to merge it into the draft.
   */
  change: (changes: Partial<Pick<NewSpaceDraft, 'name' | 'purpose'>>) => void;
  pick: (start: StartingPoint) => void;
  submit: () => void;
}

/** Name and purpose of the space, entered or from a preset. */
export function PurposeStep(props: PurposeStepProps) {
  const { draft, presets, templates, change, pick, submit } = props;
  const { t, locale } = useI18n();
  // Never for an empty field: Android would select the first letter that is typed.
  const selectsSuggestion = (field: 'name' | 'purpose') =>
    draft[field] !== '' && draft[field] === draft.written[field];
  // The mark comes from the draft, not from the press, so a row shows as selected once the parent
  // has stored the pick.
  const row = (start: StartingPoint, title: string, icon: SymbolName) => (
    <StartRow
      key={`${start.kind}:${start.id}`}
      title={title}
      icon={icon}
      selected={isStart(draft, start)}
      onPress={() => {
        // A field selects its text only when it gains focus.
        Keyboard.dismiss();
        // Runs after the fields have lost focus, so the next tap on one focuses it anew and can
        // select the suggested text.
        pick(start);
      }}
    />
  );
  // Enter in the purpose field submits if the name has visible characters. A name of two spaces
  // trims to an empty string, so the focus moves on instead. The name field calls `submit` even
  // when it is empty, so `submit` has to handle that.
  return (
    <>
      <SettingsGroup>
        <SettingsInputRow
          accessibilityLabel={t('What is it for?')}
          placeholder={t('What is it for?')}
          maxLength={SPACE_PURPOSE_MAX_LENGTH}
          returnKeyType="next"
          submitBehavior="submit"
          selectTextOnFocus={selectsSuggestion('purpose')}
          value={draft.purpose}
          onChangeText={(purpose) => change({ purpose })}
          // The required name is below the rows, where the keyboard covers it.
          onSubmitEditing={draft.name.trim() ? submit : focusNextField}
        />
      </SettingsGroup>
      <SettingsGroup>
        {presets.map(({ id, label }) =>
          row({ kind: 'preset', id }, label, presetIcons[id] ?? OTHER_PRESET_ICON),
        )}
        {templates.map(({ id, name }) => row({ kind: 'template', id }, name, TEMPLATE_ICON))}
      </SettingsGroup>
      <FormField
        title={wordFor('nameOfThing', locale)}
        maxLength={60}
        autoCapitalize="words"
        returnKeyType="next"
        submitBehavior="submit"
        selectTextOnFocus={selectsSuggestion('name')}
        value={draft.name}
        onChangeText={(name) => change({ name })}
        onSubmitEditing={submit}
      />
    </>
  );
}

interface StartRowProps {
  title: string;
  icon: SymbolName;
  selected: boolean;
  onPress: () => void;
}

/**
 * Selection is conveyed twice: by the checkmark for the eye and by `aria-selected` for screen
 * readers.
 */
function StartRow({ title, icon, selected, onPress }: StartRowProps) {
  const { native } = useTheme();
  return (
    <SettingsRow
      title={title}
      aria-selected={selected}
      leading={<NativeSymbol android={icon} size={20} color={native.secondaryLabel} />}
      mark={selected && <Checkmark />}
      onPress={onPress}
    />
  );
}
