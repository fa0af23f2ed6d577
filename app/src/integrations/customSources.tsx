/*
 * Lets the user add an integration by hand: a menu picks the kind, then `CustomSource` shows the
 * matching form. The repository form sends nothing itself and just opens a preview page, while the
 * tool source form submits its fields and closes on success. The repository address belongs to the
 * caller and outlasts the form; the tool source fields are local state and are lost when it
 * unmounts.
 */
import {
  emptyToolSourceForm,
  gitImportParams,
  type ToolSourceAuth,
  type ToolSourceForm,
  type ToolSourceKind,
} from '@wemblix/client/integrations';
import type { t as translate } from '@wemblix/i18n';
import { SAMPLE_PLUGIN_URL } from '@wemblix/schema/shared';
import { router } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { NativeActionButton } from '../ui/actionButton';
import { useBackPress } from '../ui/backPress';
import { useTask } from '../ui/busyAction';
import { MenuPicker } from '../ui/menuPicker';
import { ActionsRow } from '../ui/menuRows';
import { keyInput } from '../ui/secretInput';
import { FormError, SettingsGroup, SettingsInputRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';
import { newSourceAttempt } from './sourceActions';
import type { IntegrationsScreenState } from './useIntegrations';

/** What can be added manually: a plugin from a repository, or a tool source. */
export type CustomKind = 'github' | ToolSourceKind;

/**
 * A function because the labels need the current `t`. The key order is the order in the menu, and
 * the `Record` type turns a new `ToolSourceKind` without a label into a type error.
 */
const customKinds = (t: typeof translate): Readonly<Record<CustomKind, string>> => ({
  github: t('From GitHub'),
  mcp: t('MCP server'),
  api: 'OpenAPI',
  graphql: 'GraphQL',
  executor: 'Executor',
  treg: 'Treg',
});

/**
 * The menu deals in plain string ids. Casting them back to `CustomKind` holds because they are the
 * keys of `customKinds`.
 */
export function AddCustomMenu({ onChoose }: { onChoose: (kind: CustomKind) => void }) {
  const { t } = useI18n();
  const { tokens } = useTheme();
  return (
    <SettingsGroup>
      <ActionsRow
        title={t('Add custom')}
        tinted
        leading={<NativeSymbol android="add" color={tokens.link} />}
        actions={Object.entries(customKinds(t)).map(([id, title]) => ({ id, title }))}
        onAction={(kind) => onChoose(kind as CustomKind)}
      />
    </SettingsGroup>
  );
}

interface RepositoryFormProps {
  /** Kept by the screen when the form is closed. */
  address: string;
  onChangeAddress: (address: string) => void;
  autoFocus?: boolean;
  /**
   * Handed on to the preview page as a route parameter; it changes nothing in the form itself.
   */
  skillsOnly?: boolean;
}

/**
 * The repository form alone uses `address` and `onChangeAddress`. The props that aren't picked out
 * by name reach `SourceForm` through the rest object `form`.
 */
interface CustomSourceProps extends Pick<RepositoryFormProps, 'address' | 'onChangeAddress'> {
  integrations: IntegrationsScreenState;
  kind: CustomKind;
  /** The bot for an MCP server; undefined for all bots. */
  botId?: string;
  onClose: () => void;
}

/** The form for the selected kind. It can't be closed while it is sent. */
export function CustomSource({ kind, address, onChangeAddress, ...form }: CustomSourceProps) {
  const { t } = useI18n();
  // Created here and not in `SourceForm`, because the "Back" button and the back handler must know
  // about a running request too.
  const adding = useTask();
  // Returns true even while busy: the press then counts as handled, so it neither closes the form
  // nor leaves the screen during the request.
  useBackPress(() => {
    if (!adding.busy) form.onClose();
    return true;
  });
  return (
    <>
      <NativeActionButton
        variant="text"
        fill={false}
        label={t('Back')}
        icon={{ android: 'chevron-back' }}
        disabled={adding.busy}
        onPress={form.onClose}
      />
      {kind === 'github' ? (
        <RepositoryForm address={address} onChangeAddress={onChangeAddress} />
      ) : (
        <SourceForm {...form} kind={kind} adding={adding} />
      )}
    </>
  );
}

/** Opens a preview of the plugin in a repository. */
export function RepositoryForm(props: RepositoryFormProps) {
  const { address, onChangeAddress, autoFocus, skillsOnly } = props;
  const { t } = useI18n();
  // Whitespace alone counts as empty, so "  " keeps the button disabled.
  const isBlank = address.trim() === '';
  const preview = () => {
    // The "Go" key of the keyboard calls this as well, and it isn't disabled together with the
    // button.
    if (isBlank) return;
    // Spreading `false` or `undefined` adds no key, so the route gets `skillsOnly` just when it is
    // set, and as '1' because route parameters are strings.
    const params = { ...gitImportParams(address), ...(skillsOnly && { skillsOnly: '1' }) };
    router.navigate({ pathname: '/plugin', params });
  };
  return (
    <View style={{ gap: 12 }}>
      <SettingsGroup>
        <SettingsInputRow
          accessibilityLabel={t('Plugin GitHub URL')}
          placeholder={SAMPLE_PLUGIN_URL}
          autoFocus={autoFocus}
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="url"
          maxLength={2048}
          returnKeyType="go"
          value={address}
          onChangeText={onChangeAddress}
          onSubmitEditing={preview}
        />
      </SettingsGroup>
      <NativeActionButton label={t('Preview')} disabled={isBlank} onPress={preview} />
    </View>
  );
}

interface SourceFormProps extends Pick<CustomSourceProps, 'integrations' | 'botId' | 'onClose'> {
  kind: ToolSourceKind;
  /**
   * The task of `CustomSource`. Running the request in a task of its own would leave "Back"
   * enabled meanwhile.
   */
  adding: ReturnType<typeof useTask>;
}

function SourceForm({ integrations, kind, adding, botId, onClose }: SourceFormProps) {
  const { t } = useI18n();
  const { data, sources } = integrations;
  // Runs on mount only, so the fields fit the kind the form was mounted with. Showing another kind
  // takes a new mount, which the screen gets by closing the form before the menu can be used
  // again.
  const [form, setForm] = useState(() => emptyToolSourceForm(kind));
  // Passed as a function, so React calls it once on mount. Pressing "Verify and add" again without
  // an edit, for example after an error, sends the same attempt.
  const [attempt, setAttempt] = useState(newSourceAttempt);
  // Inputs pass just their own field, and the updater merges it into the latest state, so two
  // edits in one batch don't undo each other.
  const edit = (change: Partial<ToolSourceForm>) => {
    setForm((current) => ({ ...current, ...change }));
    // A changed form is a new request.
    setAttempt(newSourceAttempt());
  };
  // Doesn't close the form itself: `addSource` receives `onClose`, and the text of an error is
  // read from `data.addError`. The form therefore keeps its input when the endpoint is rejected.
  const add = () => sources.addSource(form, attempt, onClose, botId);

  const texts = sourceTexts(t)[kind];
  // These two get no authentication menu. `form.auth` keeps the value from `emptyToolSourceForm`,
  // which then decides whether the credential field is shown.
  const isOwn = kind === 'treg' || kind === 'executor';
  const editable = !adding.busy;
  // For URLs and header names, which a capital letter or autocorrection would alter. `as const`
  // keeps 'none' a literal type instead of widening it to `string`.
  const plainText = { editable, autoCapitalize: 'none', autoCorrect: false } as const;
  // A label that belongs to the kind wins over the chosen method. `graphql` has none, so it reads
  // "API key" for `header` and "Bearer token" otherwise; with `none` the field isn't shown at all.
  const credentialLabel =
    texts.token ?? (form.auth === 'header' ? t('API key') : t('Bearer token'));
  return (
    <View style={{ gap: 12 }}>
      <SettingsGroup label={texts.title}>
        <SettingsInputRow
          accessibilityLabel={t('Display name')}
          placeholder={t('Display name')}
          editable={editable}
          value={form.name}
          onChangeText={(name) => edit({ name })}
        />
        {texts.sample && (
          <SettingsInputRow
            {...plainText}
            accessibilityLabel={texts.sample}
            placeholder={texts.sample}
            keyboardType="url"
            value={form.endpoint}
            onChangeText={(endpoint) => edit({ endpoint })}
          />
        )}
        {!isOwn && (
          <MenuPicker
            label={t('Authentication')}
            value={form.auth}
            disabled={!editable}
            choices={[
              { key: 'none', label: t('No auth') },
              { key: 'bearer', label: t('Bearer') },
              { key: 'header', label: t('API key') },
              ...(kind === 'mcp' ? [{ key: 'oauth', label: t('OAuth') }] : []),
            ]}
            onChange={(auth) => edit({ auth: auth as ToolSourceAuth })}
          />
        )}
        {form.auth === 'header' && (
          <SettingsInputRow
            {...plainText}
            accessibilityLabel={t('API key header name')}
            placeholder="x-api-key"
            value={form.headerName}
            onChangeText={(headerName) => edit({ headerName })}
          />
        )}
        {(form.auth === 'bearer' || form.auth === 'header') && (
          <SettingsInputRow
            {...keyInput}
            accessibilityLabel={credentialLabel}
            placeholder={credentialLabel}
            editable={editable}
            value={form.credential}
            onChangeText={(credential) => edit({ credential })}
          />
        )}
      </SettingsGroup>
      {data.addError && <FormError>{data.addError}</FormError>}
      <NativeActionButton
        label={t('Verify and add')}
        busy={adding.busy}
        onPress={() => void adding.run(add)}
      />
      <NativeActionButton
        label={t('Cancel')}
        prominence="plain"
        fill
        disabled={adding.busy}
        onPress={onClose}
      />
    </View>
  );
}

/**
 * Leaving out `sample` removes the endpoint field from the form, as for `treg`. Leaving out
 * `token` merely falls back to a label that follows the authentication method.
 */
interface SourceTexts {
  title: string;
  /** Placeholder of the endpoint field, if there is one. */
  sample?: string;
  /** Label of the credential field. */
  token?: string;
}

/**
 * A sample is also the accessibility label of its field. The screen test finds the MCP endpoint by
 * that text, so the two have to change together.
 */
const sourceTexts = (t: typeof translate): Readonly<Record<ToolSourceKind, SourceTexts>> => ({
  treg: { title: t('Connect Treg'), token: t('Treg token') },
  executor: {
    title: t('Connect Executor'),
    sample: t('https://executor.example.com/mcp'),
    token: t('Executor token'),
  },
  mcp: { title: t('Remote MCP server'), sample: t('https://mcp.example.com/mcp') },
  graphql: { title: t('GraphQL endpoint'), sample: t('https://api.example.com/graphql') },
  api: { title: t('OpenAPI JSON'), sample: t('https://api.example.com/openapi.json') },
});
