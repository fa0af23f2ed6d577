/*
 * Lists the rules that decide whether a tool may act without asking, and lets the user add, change
 * or remove them. The rules come from a server read; each edit is first sent to the server, and
 * the list in memory is adjusted only when that succeeds. All edits share one busy state and one
 * error, which shows in the dialog while it is open and otherwise on the page.
 */
import {
  isSameSubject,
  ruleEffectLabel,
  ruleTitle,
  toolNameFromInput,
  withAddedRule,
  withChangedRule,
} from '@wemblix/client/approvals';
import { settleDeletion } from '@wemblix/client/server';
import { type SettingsTarget, settingsTarget } from '@wemblix/client/spaces';
import type { ProcedureInput } from '@wemblix/schema/contract';
import type { ActionApprovalRule } from '@wemblix/schema/integrations';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';
import { SettingsPage } from '../settings/settingsPage';
import { settingsRpc } from '../settings/settingsRpc';
import { useBusyAction } from '../ui/busyAction';
import { trailingHeaderOptions } from '../ui/headerButtons';
import type { MenuAction } from '../ui/menu';
import { ActionsRow } from '../ui/menuRows';
import { FormError, LoadFailure, SettingsGroup } from '../ui/settingsRows';
import { TextFieldDialog } from '../ui/textFieldDialog';

const TOOL_NAME_MAX_LENGTH = 253;
/**
 * Serves as the order of the menu and as the list of choices that `choose` accepts.
 */
const EFFECTS = ['always_allow', 'require_approval', 'deny'] as const;

/** Rules of the account, or of the space in the route. */
export function ApprovalRulesScreen() {
  const { spaceId } = useLocalSearchParams();
  const target = settingsTarget(spaceId);
  // Another space gets a new key and so a fresh component, without the open dialog, typed text or
  // error of the one before.
  return <ApprovalRules key={target.scope === 'space' ? target.spaceId : ''} target={target} />;
}

function ApprovalRules({ target }: { target: SettingsTarget }) {
  const { t } = useI18n();
  const { scope } = target;
  const call = settingsRpc(target);
  const rules = useServerRead(['approvalRules/list', target], () =>
    call('approvalRules/list', { scope }),
  );
  const set = (wanted: Omit<ProcedureInput<'approvalRules/set'>, 'scope'>) =>
    call('approvalRules/set', { scope, ...wanted });
  const saving = useBusyAction();
  /** Tool name of the rule to add; undefined while the dialog is closed. */
  const [newTool, setNewTool] = useState<string>();
  // Runs every edit through the same busy state, with one message for failures.
  const save = (task: () => Promise<unknown>) =>
    saving.run(task, t('Could not save that preference'));

  // `choice` is the id of a menu item: an effect or `remove`.
  const choose = (rule: ActionApprovalRule, choice: string) => {
    const { id, matchKind, matchValue } = rule;
    if (choice === 'remove')
      return save(async () => {
        await settleDeletion(() => call('approvalRules/remove', { scope, id }));
        // Reached only after the deletion has settled, so a rule that couldn't be removed stays in
        // the list.
        rules.change((current) => current.filter((other) => other.id !== id));
      });
    const effect = EFFECTS.find((known) => known === choice);
    // Sends nothing for an unknown choice, for the effect that the rule already has, or for a
    // category.
    if (!effect || effect === rule.effect || matchKind === 'category') return;
    return save(async () => {
      const saved = await set({ effect, matchKind, matchValue });
      // Puts the server's answer in the place of the old rule, as the saved one may differ from
      // what was sent.
      rules.change((current) => withChangedRule(current, rule, saved));
    });
  };
  const add = (typed: string) =>
    save(async () => {
      // Converted within the task, so an error thrown here rejects it just like a failed request.
      const subject = { matchKind: 'tool', matchValue: toolNameFromInput(typed, t) } as const;
      // An existing rule for the tool is left alone: adding a tool that is set to `deny` doesn't
      // turn it into `require_approval`. The dialog just closes.
      if (!rules.data?.some((rule) => isSameSubject(rule, subject))) {
        const added = await set({ effect: 'require_approval', ...subject });
        rules.change((current) => withAddedRule(current, added));
      }
      // Skipped if anything above fails, so the dialog stays open with the typed name.
      setNewTool(undefined);
    });

  // A failed edit takes priority over a failed load. Without data the failure replaces the list
  // and offers a retry; with data it is shown above the list.
  const failure = saving.error ?? rules.error;
  // Adding needs a loaded list, since `add` looks in it for an existing rule.
  const canAdd = rules.data !== undefined && rules.error === undefined;
  return (
    <SettingsPage>
      <Stack.Screen
        options={
          canAdd
            ? trailingHeaderOptions(t('Add rule'), () => {
                // Otherwise the dialog would open with the error of an earlier edit.
                saving.setError(undefined);
                // The empty string opens the dialog; only undefined closes it.
                setNewTool('');
              })
            : { headerRight: undefined }
        }
      />
      {failure && !rules.data && <LoadFailure message={failure} onRetry={() => rules.reload()} />}
      {failure && rules.data && newTool === undefined && <FormError>{failure}</FormError>}
      <SettingsGroup>
        {rules.data?.map((rule) => (
          <RuleRow
            key={rule.id}
            rule={rule}
            busy={saving.busy}
            onChoose={(choice) => void choose(rule, choice)}
          />
        ))}
      </SettingsGroup>
      {newTool !== undefined && (
        <TextFieldDialog
          title={t('Add rule')}
          label={t('Tool name')}
          submitLabel={t('Save')}
          value={newTool}
          error={saving.error}
          saving={saving.busy}
          input={{ autoCapitalize: 'none', autoCorrect: false, maxLength: TOOL_NAME_MAX_LENGTH }}
          onChange={setNewTool}
          onSubmit={(typed) => void add(typed)}
          onClose={() => setNewTool(undefined)}
        />
      )}
    </SettingsPage>
  );
}

interface RuleRowProps {
  rule: ActionApprovalRule;
  /**
   * True while any rule is being saved, not just this one.
   */
  busy: boolean;
  /**
   * Receives an effect or `remove`.
   */
  onChoose: (choice: string) => void;
}

function RuleRow({ rule, busy, onChoose }: RuleRowProps) {
  const { t } = useI18n();
  const title = ruleTitle(rule);
  const value = ruleEffectLabel(rule.effect);
  // The server determines which tools belong to a category: such a rule can only be removed.
  const effects: MenuAction[] = (rule.matchKind === 'category' ? [] : EFFECTS).map((effect) => ({
    id: effect,
    title: ruleEffectLabel(effect),
    state: effect === rule.effect ? 'on' : 'off',
  }));
  // Offered for each rule, and the only action for a category.
  const remove = { id: 'remove', title: t('Remove'), attributes: { destructive: true } };
  return (
    <ActionsRow
      title={title}
      value={value}
      dimmed={busy}
      accessibilityLabel={title}
      aria-valuetext={value}
      actions={[...effects, remove]}
      onAction={(action) => {
        // The menu can still report a choice while the row is dimmed, so a second edit is stopped
        // here.
        if (!busy) onChoose(action);
      }}
    />
  );
}
