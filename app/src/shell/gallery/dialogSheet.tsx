/*
 * Opens the sheets, dialogs and alerts of the app from a row of buttons. The dialogs sit in a
 * record whose keys are both the button labels and the values of the open state, so at most one of
 * them is mounted. Closing sets that state back to undefined. The alert and the failing action
 * stand apart from the record, as neither is an element that could be mounted from it.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useMobileTokens } from '../../appearance/theme';
import { confirmInAlert } from '../../platform/alerts';
import { NativeActionButton } from '../../ui/actionButton';
import { useBusyAction } from '../../ui/busyAction';
import { NameDialog } from '../../ui/nameDialog';
import { FormError } from '../../ui/settingsRows';
import { NativeSheet, SheetCloseButton } from '../../ui/sheet';
import { TextFieldDialog } from '../../ui/textFieldDialog';
import { Line } from './line';

/**
 * Resolves after the given number of milliseconds and never rejects.
 */
const later = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export function DialogSheet() {
  const tokens = useMobileTokens();
  // A key of dialogs, or undefined when nothing is open.
  const [open, setOpen] = useState<string>();
  // Shared by the name dialog and the text dialog, so what is typed in one is the starting value
  // of the other. Closing does not reset it.
  const [text, setText] = useState('Ada');
  // The hook tracks the failing action below: busy goes to its button, and error is shown under
  // the row.
  const { busy, error, run } = useBusyAction();
  const close = () => setOpen(undefined);

  // These elements are created on each render, but creating one does not mount it. Only the entry
  // picked by open is returned, so a dialog starts with fresh inner state when it is opened after
  // a close. A new entry gets its button without further changes, in the order of the keys.
  const dialogs: Record<string, ReactNode> = {
    Sheet: (
      <NativeSheet label="A sheet" onClose={close}>
        <View style={styles.sheet}>
          <View style={styles.head}>
            <Text style={{ fontSize: 17, color: tokens.foreground }}>A sheet</Text>
            <SheetCloseButton onPress={close} />
          </View>
          <Text style={{ color: tokens.mutedForeground }}>
            {'It holds what it shows. '.repeat(12)}
          </Text>
          <NativeActionButton label="Done" onPress={close} />
        </View>
      </NativeSheet>
    ),
    'Long sheet': (
      <NativeSheet label="A long sheet" onClose={close}>
        <Text style={[styles.sheet, { color: tokens.foreground }]}>{'Line\n'.repeat(80)}</Text>
      </NativeSheet>
    ),
    'Name dialog': (
      <NameDialog draft={text} saving={false} onChange={setText} onSave={close} onClose={close} />
    ),
    'Text dialog': (
      <TextFieldDialog
        title="Confirm that it is you"
        label="Code"
        submitLabel="Continue"
        value={text}
        error="That code has expired"
        saving={false}
        extraAction={{ label: 'Email me a code', onPress: close }}
        onChange={setText}
        onSubmit={close}
        onClose={close}
      />
    ),
  };

  return (
    <>
      <Line>
        {Object.keys(dialogs).map((name) => (
          <NativeActionButton
            key={name}
            label={name}
            prominence="secondary"
            fill={false}
            onPress={() => setOpen(name)}
          />
        ))}
        <NativeActionButton
          label="Alert"
          prominence="secondary"
          fill={false}
          onPress={() =>
            void confirmInAlert({
              title: 'Delete this bot?',
              message: 'Its chats go with it.',
              confirm: 'Delete',
              destructive: true,
            })
          }
        />
        <NativeActionButton
          label="Fail after a second"
          fill={false}
          busy={busy}
          onPress={() =>
            void run(async () => {
              // The wait keeps the action pending for a second, long enough to see the button
              // busy. The error is thrown only after that, inside the function given to run.
              await later(1000);
              throw new Error('The bot is asleep');
            })
          }
        />
      </Line>
      {error && <FormError>{error}</FormError>}
      {open && dialogs[open]}
    </>
  );
}

const styles = StyleSheet.create({
  sheet: { padding: 16, paddingTop: 0, gap: 16 },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
