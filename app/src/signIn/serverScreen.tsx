/*
 * Shows a sheet for editing the server address and its extra headers, which are stored only after
 * the typed server has answered a probe. Saving and restoring the default both run as tasks of
 * `run` and end in `finish`, which throws the message of a failed result and closes the sheet
 * after a success. The `isOpen` ref is shared by these steps, so that a result arriving after the
 * sheet was closed neither navigates again nor reports an error.
 */
import type { ApiBaseResult } from '@wemblix/client/server';
import { serverHeadersFromRows } from '@wemblix/schema/server';
import { router } from 'expo-router';
import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';

import { FORM_COLUMN_WIDTH } from '../appearance/insets';
import { useI18n } from '../appearance/language';
import { resetApiBase, saveApiBase } from '../session/changeServer';
import {
  currentApiBase,
  defaultApiBase,
  probeApiBase,
  subscribeApiBase,
  usesCustomApiBase,
} from '../session/serverAddress';
import { serverHeaders } from '../session/serverHeaders';
import { NativeActionButton } from '../ui/actionButton';
import { LEAVING, useBusyAction } from '../ui/busyAction';
import { exactInput } from '../ui/formField';
import { FormScrollView } from '../ui/formScrollView';
import { HeaderTextButton } from '../ui/headerButtons';
import { HeaderRowsEditor } from '../ui/headerRowsEditor';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { SheetHeader } from '../ui/sheetHeader';

/** Changes the server, after checking that it responds. */
export function ServerScreen() {
  const { t } = useI18n();
  const { busy, error, setError, run } = useBusyAction();
  const current = useSyncExternalStore(subscribeApiBase, currentApiBase);
  // The current address is only the initial value, so a later change of `current` doesn't
  // overwrite what the user is typing.
  const [address, setAddress] = useState(current);
  // Rows are a list rather than a record, so half-typed or duplicate names can exist while
  // editing. A record `{ a: '1' }` becomes `[{ name: 'a', value: '1' }]`.
  const [headers, setHeaders] = useState(() =>
    Object.entries(serverHeaders(current)).map(([name, value]) => ({ name, value })),
  );
  // A ref, since a task started in an earlier render must see the latest value after its awaits.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again here because React's Strict Mode runs the cleanup and then the effect once more on
    // the same instance, which would otherwise stay closed.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const close = () => {
    // A second call would go back one screen too far.
    if (!isOpen.current) return;
    isOpen.current = false;
    if (router.canGoBack()) router.back();
    else router.replace('/sign-in');
  };
  const finish = (result: ApiBaseResult) => {
    if (!isOpen.current) return undefined;
    if (!result.ok) throw new Error(result.error);
    close();
    return LEAVING;
  };
  const save = () => {
    void run(async () => {
      // Converted inside the task, so that an exception also rejects the task instead of escaping
      // from the press handler.
      const custom = serverHeadersFromRows(headers);
      const checked = await probeApiBase(address, undefined, custom);
      // `finish` checks this too, but only after saving. Without this line, cancelling during the
      // probe would still change the server.
      if (!isOpen.current) return undefined;
      return finish(checked.ok ? await saveApiBase(checked.url, custom) : checked);
    });
  };
  const restoreDefault = () => {
    void run(async () => finish(await resetApiBase()));
  };

  // Trimmed, so that a stray space after the default address doesn't bring up the button.
  const isCustom = usesCustomApiBase(current) || address.trim() !== current;
  return (
    <View style={styles.sheet}>
      <SheetHeader
        title={t('Server')}
        leading={<HeaderTextButton label={t('Cancel')} onPress={close} edge="leading" />}
        trailing={
          <HeaderTextButton
            label={busy ? t('Checking…') : t('Save')}
            onPress={save}
            disabled={busy}
            edge="trailing"
            emphasis
          />
        }
      />
      <FormScrollView
        // Otherwise, scrolling back would close the sheet.
        nestedScrollEnabled
        contentContainerStyle={styles.page}
      >
        <View style={styles.column}>
          <SettingsGroup>
            <SettingsInputRow
              accessibilityLabel={t('Server')}
              placeholder={defaultApiBase()}
              keyboardType="url"
              {...exactInput}
              returnKeyType="go"
              readOnly={busy}
              selectTextOnFocus={!usesCustomApiBase(address)}
              value={address}
              onChangeText={(text) => {
                setAddress(text);
                setError(undefined);
              }}
              onSubmitEditing={save}
            />
          </SettingsGroup>
          <HeaderRowsEditor
            rows={headers}
            disabled={busy}
            onChange={(rows) => {
              setHeaders(rows);
              setError(undefined);
            }}
          />
          {error && <FormError>{error}</FormError>}
          {isCustom && (
            <NativeActionButton
              label={t('Use default server')}
              prominence="plain"
              disabled={busy}
              onPress={restoreDefault}
            />
          )}
        </View>
      </FormScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: { flex: 1 },
  page: { padding: 16, paddingBottom: 48, alignItems: 'center' },
  column: { width: '100%', maxWidth: FORM_COLUMN_WIDTH, gap: 16 },
});
