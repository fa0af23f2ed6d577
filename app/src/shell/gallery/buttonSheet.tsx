/*
 * Shows the button components of the app side by side in their variants. The first rows are
 * produced by crossing the list of prominences with five fixed states: labelled, with icon,
 * disabled, busy and compact. After them come full-width buttons, text and header buttons, and
 * icon buttons. Presses do nothing except on the On/Off button, which flips the only state kept
 * here.
 */
import { useState } from 'react';

import { useMobileTokens } from '../../appearance/theme';
import { type ActionProminence, NativeActionButton } from '../../ui/actionButton';
import { GlassIconButton } from '../../ui/glass';
import { HeaderTextButton } from '../../ui/headerButtons';
import { SheetCloseButton } from '../../ui/sheet';
import { AppMark, NativeSymbol } from '../../ui/symbol';
import { Line } from './line';

/**
 * One row is drawn for each entry, in this order. The array type does not demand completeness, so
 * a prominence added to ActionProminence has to be added here by hand to be seen.
 */
const prominences: ActionProminence[] = ['primary', 'secondary', 'destructive', 'plain', 'quiet'];
/**
 * A shared handler for samples that should look pressable. The disabled and busy samples in the
 * prominence rows are given no handler at all.
 */
const nothing = () => {};

export function ButtonSheet() {
  // Starts as true, so the selected look is visible before anything is pressed. The label follows
  // the state: the button reads "On" first and "Off" after one press.
  const [selected, setSelected] = useState(true);
  const tokens = useMobileTokens();
  // Passed as fallbackStyle to the Add and Send buttons only. Search and Speak go without it, so
  // the icon buttons can be compared with and without a plate of their own. It is built inside the
  // component because the colours come from the current theme.
  const plate = {
    backgroundColor: tokens.glassFill,
    borderWidth: 1,
    borderColor: tokens.glassStroke,
  };
  return (
    <>
      {prominences.map((prominence) => (
        <Line key={prominence}>
          <NativeActionButton
            label={prominence}
            prominence={prominence}
            fill={false}
            onPress={nothing}
          />
          <NativeActionButton
            label="Icon"
            prominence={prominence}
            fill={false}
            icon={{ android: 'sparkles-outline' }}
            onPress={nothing}
          />
          <NativeActionButton label="Disabled" prominence={prominence} fill={false} disabled />
          <NativeActionButton label="Busy" prominence={prominence} fill={false} busy />
          <NativeActionButton
            label="Compact"
            prominence={prominence}
            fill={false}
            size="compact"
            icon={{ android: 'add' }}
            onPress={nothing}
          />
        </Line>
      ))}
      <NativeActionButton label="Fills its container" onPress={nothing} />
      <NativeActionButton label="Delete everything" prominence="destructive" onPress={nothing} />
      <NativeActionButton
        label="A button with a very long label that does not fit on the one line that it has"
        prominence="secondary"
        fill
        icon={{ android: 'globe-outline' }}
        onPress={nothing}
      />
      <Line>
        <NativeActionButton label="Text button" variant="text" fill={false} onPress={nothing} />
        <NativeActionButton
          label="Delete"
          variant="text"
          prominence="destructive"
          fill={false}
          onPress={nothing}
        />
        <NativeActionButton
          label={selected ? 'On' : 'Off'}
          fill={false}
          selected={selected}
          onPress={() => setSelected(!selected)}
        />
        <HeaderTextButton label="Cancel" edge="leading" onPress={nothing} />
        <HeaderTextButton label="Next" edge="trailing" emphasis onPress={nothing} />
        <HeaderTextButton label="Done" edge="trailing" emphasis disabled onPress={nothing} />
      </Line>
      <Line>
        <GlassIconButton android="search" accessibilityLabel="Search" onPress={nothing} />
        <GlassIconButton
          android="add"
          accessibilityLabel="Add"
          fallbackStyle={plate}
          onPress={nothing}
        />
        <GlassIconButton android="mic" accessibilityLabel="Speak" selected onPress={nothing} />
        <GlassIconButton
          android="arrow-up"
          accessibilityLabel="Send"
          size={56}
          iconSize={24}
          fallbackStyle={plate}
          disabled
          onPress={nothing}
        />
        <SheetCloseButton onPress={nothing} />
        <NativeSymbol android="settings-outline" />
        <NativeSymbol android="warning" size={24} color={tokens.warning} />
        <AppMark />
      </Line>
    </>
  );
}
