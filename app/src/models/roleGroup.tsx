/*
 * Renders the ordered models of one role as a settings group: a primary model, then its fallbacks,
 * with rows to add a fallback and to retry. A controller made once per mount holds the settings,
 * catalog and error, and the component redraws from its snapshots. Row menus and the picker don't
 * edit local state; they end in one save wrapper, which calls the controller and turns a failure
 * into a thrown error for the busy action. Settings have to be loaded before anything can be
 * edited.
 */
import {
  createModelRoleSettings,
  modelRoleListPatch,
  roleModelLabel,
  roleModels,
  roleProviderName,
  roleThinkingLevels,
} from '@wemblix/client/models';
import {
  connectedBackupOptions,
  MAX_MODEL_BACKUPS,
  type ModelCredential,
  type ModelRole,
  type ModelRoleChoice,
  moveBackupChoice,
} from '@wemblix/schema/models';
import type { SettingsScope } from '@wemblix/schema/shared';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { currentApiBase } from '../session/serverAddress';
import { useBusyAction } from '../ui/busyAction';
import { FormError, SettingsGroup, SettingsRow } from '../ui/settingsRows';
import type { ModelProvider } from './modelProviderList';
import type { ModelRequests } from './modelRequests';
import { rolePickerRequest } from './rolePicker';
import { RoleRow, RowNumber } from './roleRow';
import { modelRoleCalls, modelRoleTransport } from './roleTransport';

interface ModelRoleSettingsProps {
  userId: string;
  spaceId: string;
  scope: SettingsScope;
  modelRole: ModelRole;
  credentials: readonly ModelCredential[];
  title: string;
  /** Shown if there is no primary model. */
  defaultLabel: string;
  /** Providers that aren't connected yet. */
  providers: readonly ModelProvider[];
  requests: ModelRequests;
  /** Called when the primary model has changed. */
  onChanged?: () => void;
}

/** The primary model and the fallbacks of a role. Needs a different `key` for each scope. */
export function ModelRoleSettings(props: ModelRoleSettingsProps) {
  const { modelRole, credentials, title, providers, requests, onChanged } = props;
  const { t } = useI18n();
  // The initializer runs on the first render only, so later changes of userId, spaceId, scope or
  // modelRole don't reach the controller without a remount.
  const [{ controller, calls }] = useState(() => createRole(props));
  // Both functions are passed without their object, so they must not rely on "this". The snapshot
  // must stay the same object until something changes, or React would render again and again.
  const snapshot = useSyncExternalStore(controller.subscribe, controller.snapshot);
  const { runAlongside } = useBusyAction();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other connections have other models.
  useEffect(() => void controller.load(), [controller, credentials]);

  const { settings, catalog, error } = snapshot;
  // Missing settings count as busy too, so nothing can be edited before the first load. The retry
  // row looks at snapshot.busy alone, since it would otherwise stay disabled after a failed first
  // load.
  const busy = snapshot.busy || snapshot.stale || !settings;
  // After a failed first load there is an error without settings. The placeholder is skipped then,
  // so that the message and the retry row appear.
  if (!settings && !error) return <RolePlaceholder title={title} isMain={modelRole === 'main'} />;

  const options = connectedBackupOptions(catalog, credentials, modelRole === 'computer');
  const names = { catalog, options };
  const models = settings ? roleModels(settings) : [];
  const levels = settings ? roleThinkingLevels(modelRole, settings, catalog) : [];
  // An unset primary has a row of its own and counts as one. With no primary and one fallback the
  // sum is 1 + 1 = 2, so the rows are numbered; a lone primary gives 1 + 0 = 1 and gets no number.
  const isNumbered = models.length + (settings?.primary ? 0 : 1) > 1;

  // Saves through the controller and reports a failure by throwing inside the busy action. The
  // change is either an update or a function that makes one from the settings the controller
  // passes in.
  const save: typeof controller.save = (change) =>
    runAlongside(async () => {
      let changesPrimary = false;
      const isSaved = await controller.save((shown) => {
        const update = typeof change === 'function' ? change(shown) : change;
        // Recorded here because the update of a function is known only once the controller has
        // called it. The test is for the key, not the value: clearing the primary with null counts
        // as a change too.
        changesPrimary = 'primary' in update;
        return update;
      });
      // As long as the screen is visible, only the error of the controller is shown.
      if (!isSaved) throw new Error(controller.snapshot().error ?? '');
      // Reached only after a successful save. An update without a primary key doesn't notify the
      // parent.
      if (changesPrimary) onChanged?.();
    }, t('Could not save models'));
  // The slot is an index into models, 'primary' for the row of an unset primary, or 'fallback' for
  // a new entry.
  const pick = (slot: Parameters<typeof rolePickerRequest>[1]) =>
    requests.openPicker(
      rolePickerRequest(
        {
          role: modelRole,
          title,
          controller,
          save,
          credentials,
          readCredentials: calls.credentials,
          providers,
          requests,
        },
        slot,
      ),
    );

  // Moving and removing both build the complete new list, which is then turned into an update
  // against the settings of this render.
  const change = (edited: ModelRoleChoice[]) => {
    if (settings) void save(modelRoleListPatch(settings, edited));
  };

  const standard = settings?.deploymentPrimary;
  // With an unset primary, rank 1 belongs to the separate row above, so the first entry of models
  // is a fallback with rank 2.
  const firstNumber = settings?.primary ? 1 : 2;
  // Index 0 is the primary only if one is set. The check matters because onThink writes the row's
  // model to primary; from a fallback row it would replace the primary.
  const isMainModel = (index: number) =>
    modelRole === 'main' && index === 0 && Boolean(settings?.primary);
  return (
    <View style={styles.group}>
      <SettingsGroup label={title}>
        {settings && !settings.primary && (
          <SettingsRow
            key="primary"
            leading={<RowNumber value={isNumbered ? 1 : undefined} />}
            title={standard ? roleModelLabel(names, standard) : props.defaultLabel}
            detail={standard ? roleProviderName(names, standard, providers) : undefined}
            chevron="right"
            disabled={busy}
            onPress={() => pick('primary')}
          />
        )}
        {models.map((model, index) => (
          <RoleRow
            // biome-ignore lint/suspicious/noArrayIndexKey: rows are identified by their rank, not by their model.
            key={index}
            model={model}
            number={isNumbered ? firstNumber + index : undefined}
            isFirst={index === 0}
            isLast={index === models.length - 1}
            names={names}
            credentials={credentials}
            providers={providers}
            showsThinking={isMainModel(index)}
            thinkingLevels={isMainModel(index) ? levels : []}
            disabled={busy}
            onPress={() => pick(index)}
            onThink={(thinkingLevel) => void save({ primary: { ...model, thinkingLevel } })}
            onMove={(offset) => change(moveBackupChoice(models, index, offset))}
            onManage={requests.manage}
            onRemove={() => change(models.filter((_, place) => place !== index))}
          />
        ))}
        {settings && settings.backups.length < MAX_MODEL_BACKUPS && (
          <SettingsRow
            key="add"
            title={t('Add fallback')}
            tinted
            disabled={busy}
            onPress={() => pick('fallback')}
          />
        )}
        {error && (
          <SettingsRow
            key="retry"
            title={t('Retry')}
            tinted
            disabled={snapshot.busy}
            onPress={() => void controller.load()}
          />
        )}
      </SettingsGroup>
      {error && (
        <View style={styles.error}>
          <FormError>{error}</FormError>
        </View>
      )}
    </View>
  );
}

/**
 * Builds the calls and the controller together, so that both belong to the same user, space, scope
 * and role. The key also contains the server address, and JSON keeps its parts apart: 'a', 'bc'
 * and 'ab', 'c' give different strings.
 */
function createRole({ modelRole: role, userId, spaceId, scope }: ModelRoleSettingsProps) {
  const calls = modelRoleCalls({ role, userId, spaceId, scope });
  const scopeKey = JSON.stringify([currentApiBase(), userId, spaceId, scope, role]);
  return { calls, controller: createModelRoleSettings(modelRoleTransport(calls), scopeKey) };
}

/** Has the typical height of a role, so that the layout shifts little while the roles load. */
const RolePlaceholder = ({ title, isMain }: { title: string; isMain: boolean }) => (
  <SettingsGroup label={title}>
    <View aria-busy style={isMain ? styles.mainPlace : styles.place} />
  </SettingsGroup>
);

const styles = StyleSheet.create({
  group: { gap: 7 },
  error: { paddingHorizontal: 16 },
  place: { height: 105 },
  mainPlace: { height: 119 },
});
