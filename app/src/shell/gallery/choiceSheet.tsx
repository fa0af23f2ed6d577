/*
 * Shows the controls for picking one value out of several: segmented controls, menu pickers, a
 * menu and an action sheet. They share one piece of state, so a choice made in one is reflected in
 * the others that offer it. The same four names are turned into the different option shapes these
 * controls take.
 */
import { useState } from 'react';

import { useResolvedAppearance } from '../../appearance/theme';
import { NativeActionButton } from '../../ui/actionButton';
import { presentMessageActionSheet } from '../../ui/actionSheet';
import { GlassIconButton } from '../../ui/glass';
import { MenuView } from '../../ui/menu';
import { MenuPicker } from '../../ui/menuPicker';
import { NativeSegmentedControl } from '../../ui/segmentedControl';
import { SettingsGroup } from '../../ui/settingsRows';
import { Line } from './line';

/**
 * The last name is far longer than the rest, which shows how a control copes with text that does
 * not fit.
 */
const names = ['Automatic', 'Fast', 'Thorough', 'Whatever it takes, however long that may be'];
const choices = names.map((label) => ({ key: label, label }));
/**
 * Segments show only the first word but keep the full name as value, so "Whatever it takes,
 * however long that may be" appears as "Whatever" and still matches the state.
 */
const segments = names.map((value) => ({ value, label: value.split(' ')[0]! }));

export function ChoiceSheet() {
  const appearance = useResolvedAppearance();
  // Holds a full name, not an index. The first segmented control is given only three of the four
  // segments, so it has no option for the last name. The action sheet needs an index and looks it
  // up with indexOf, which yields 1 for "Fast" and -1 for a string that is not among the names.
  const [chosen, setChosen] = useState('Fast');
  return (
    <>
      <NativeSegmentedControl
        accessibilityLabel="Effort"
        value={chosen}
        options={segments.slice(0, 3)}
        onChange={setChosen}
      />
      <NativeSegmentedControl
        accessibilityLabel="Effort, again"
        value={chosen}
        options={segments}
        onChange={setChosen}
        disabled
      />
      <SettingsGroup>
        <MenuPicker label="Effort" choices={choices} value={chosen} onChange={setChosen} />
        <MenuPicker
          label="Opens a screen"
          choices={choices}
          value={chosen}
          onChange={setChosen}
          onPress={() => {}}
        />
      </SettingsGroup>
      <MenuPicker
        plain
        showLabel={false}
        label="Effort"
        choices={choices}
        value={chosen}
        onChange={setChosen}
      />
      <Line>
        <MenuView
          onPressAction={({ nativeEvent }) => setChosen(nativeEvent.event)}
          actions={[
            { title: 'Rename' },
            { title: 'Silence', state: 'on' },
            {
              title: 'Move to',
              subactions: [{ title: 'Work' }, { title: 'Home', attributes: { disabled: true } }],
            },
            {
              title: 'Danger',
              displayInline: true,
              subactions: [{ title: 'Delete', attributes: { destructive: true } }],
            },
          ]}
        >
          <GlassIconButton android="ellipsis-horizontal" accessibilityLabel="More" />
        </MenuView>
        <NativeActionButton
          label="Action sheet"
          prominence="secondary"
          fill={false}
          onPress={() =>
            presentMessageActionSheet({
              title: 'How much effort?',
              colorScheme: appearance,
              cancel: 'Cancel',
              more: 'More',
              selected: names.indexOf(chosen),
              actions: names.map((text) => ({ text, onPress: () => setChosen(text) })),
            })
          }
        />
      </Line>
    </>
  );
}
