/*
 * Shows the building blocks of settings screens with sample content: rows in their variants,
 * switches, input fields, the editor for header rows and the message for failed loading. Nothing
 * is saved. Local state keeps the switches, the name and the headers usable, and the other
 * controls get a handler that does nothing.
 */
import { useState } from 'react';

import { useMobileTokens } from '../../appearance/theme';
import { HeaderRowsEditor } from '../../ui/headerRowsEditor';
import { secretInput } from '../../ui/secretInput';
import {
  Checkmark,
  LoadFailure,
  SettingsGroup,
  SettingsInputRow,
  SettingsRow,
} from '../../ui/settingsRows';
import { NativeProgress, NativeSwitch, SettingsSwitch } from '../../ui/switch';
import { NativeSymbol } from '../../ui/symbol';

/**
 * Rows get this handler so that they are drawn as pressable ones; the first row has none and shows
 * the plain form.
 */
const nothing = () => {};

export function SettingsSheet() {
  // Needed for the tint of one switch, so that its color follows the theme.
  const tokens = useMobileTokens();
  // Shared by two switches, the labeled row and the tinted one. Flipping either moves both.
  const [isOn, setOn] = useState(true);
  const [name, setName] = useState('Ada');
  // Starts with one filled row. The editor gets the whole list and hands back a whole list on each
  // change.
  const [headers, setHeaders] = useState([{ name: 'x-gateway-key', value: 'secret' }]);
  // The long title and value check how a row divides its space when neither fits. The name field
  // is controlled by state, whereas the empty field and the key field have no `value` and keep
  // what is typed themselves. In the key field, `secretInput` is spread first, so the props after
  // it win. Retrying resolves at once, so the failure message stays.
  return (
    <>
      <SettingsGroup label="Account" footer="What the rows above do, in a sentence or two.">
        <SettingsRow title="Ada Lovelace" detail="ada@example.com" prominent />
        <SettingsRow title="Language" value="English" chevron="right" onPress={nothing} />
        <SettingsRow
          title="A title that is too long to share its line with a value"
          value="A value that is just as long as it"
          chevron="right"
          onPress={nothing}
        />
        <SettingsRow
          title="Computer"
          detail="Updating"
          leading={<NativeSymbol android="desktop-outline" size={22} />}
          below={<NativeProgress value={0.4} />}
        />
        <SettingsRow title="Chosen" mark={<Checkmark />} onPress={nothing} />
        <SettingsRow title="Advanced" chevron="down" aria-expanded onPress={nothing} />
        <SettingsRow title="Add something" tinted onPress={nothing} />
        <SettingsRow title="Dimmed" dimmed disabled onPress={nothing} />
        <SettingsRow title="Delete account" destructive onPress={nothing} />
      </SettingsGroup>
      <SettingsGroup label="Notifications">
        <SettingsSwitch
          label="When it finishes"
          detail="Or when it needs your input to go on with its work"
          value={isOn}
          onChange={setOn}
        />
        <SettingsSwitch label="Not for you" value={false} disabled onChange={nothing} />
        <SettingsRow
          title="In another colour"
          trailing={
            <NativeSwitch
              accessibilityLabel="In another colour"
              value={isOn}
              onValueChange={setOn}
              tintColor={tokens.link}
            />
          }
        />
      </SettingsGroup>
      <SettingsGroup label="Fields">
        <SettingsInputRow accessibilityLabel="Name" value={name} onChangeText={setName} />
        <SettingsInputRow accessibilityLabel="Empty" placeholder="A placeholder" />
        <SettingsInputRow
          {...secretInput}
          accessibilityLabel="Key"
          placeholder="API key"
          leading={<NativeSymbol android="key-outline" />}
        />
      </SettingsGroup>
      <HeaderRowsEditor rows={headers} onChange={setHeaders} />
      <LoadFailure message="Could not reach the server" onRetry={async () => {}} />
    </>
  );
}
