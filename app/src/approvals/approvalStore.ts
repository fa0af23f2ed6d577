import { errorText, settleChange } from '@wemblix/client/server';
import type { SettingsTarget } from '@wemblix/client/spaces';
import { createObservableStore } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { ActionAutoReviewSettings, ApprovalMode } from '@wemblix/schema/integrations';

import { showAlert } from '../platform/alerts';
import { settingsRpc } from '../settings/settingsRpc';

export interface ApprovalState {
  /** Absent until they are loaded. */
  settings?: ActionAutoReviewSettings;
  ruleCount: number;
  loadError?: string;
  /** A new mode is being saved. */
  pending: boolean;
}

const EMPTY: ApprovalState = { ruleCount: 0, pending: false };

/**
 * What bots may do unasked, for the account or one space. A mode shows as soon as it is chosen; no
 * load that was under way may take it back.
 */
export function createApprovalStore(target: SettingsTarget) {
  const { scope } = target;
  const call = settingsRpc(target);
  const { update, getSnapshot, subscribe } = createObservableStore(EMPTY);
  const show = (shown: Partial<ApprovalState>) => update((state) => ({ ...state, ...shown }));
  /** Only the last load counts, and none that was dropped. */
  let loads = 0;
  let saves = 0;
  let isReloadWanted = false;
  /** Rises when the settings are no longer in use. */
  let epoch = 0;

  async function load() {
    if (getSnapshot().pending) {
      isReloadWanted = true;
      return;
    }
    loads += 1;
    const [load, savesBefore] = [loads, saves];
    const hasSaved = () => saves !== savesBefore;
    try {
      const [settings, rules] = await Promise.all([
        call('autoReview/get', { scope }),
        call('approvalRules/list', { scope }),
      ]);
      if (load !== loads) return;
      show({ ruleCount: rules.length });
      if (!hasSaved()) show({ settings, loadError: undefined });
    } catch (error) {
      if (load === loads && !hasSaved()) show({ loadError: errorText(error) });
    }
  }
  const dropLoad = () => {
    loads += 1;
  };

  return {
    getSnapshot,
    subscribe,
    load,
    dropLoad,
    clear() {
      epoch += 1;
      dropLoad();
      show({ ...EMPTY, settings: undefined, loadError: undefined, pending: getSnapshot().pending });
    },
    async setMode(mode: ApprovalMode) {
      const { settings: previous, pending } = getSnapshot();
      if (!previous || pending || mode === previous.mode) return;
      const begun = epoch;
      saves += 1;
      show({ settings: { ...previous, mode }, pending: true });
      try {
        const settings = await settleChange(call('autoReview/set', { scope, mode }), async () => {
          const current = await call('autoReview/get', { scope });
          return current.mode === mode ? current : undefined;
        });
        if (epoch === begun) show({ settings });
      } catch (error) {
        if (epoch === begun) {
          show({ settings: previous });
          void showAlert(t('Could not save that preference'), errorText(error, t('Try again.')));
          isReloadWanted = true;
        }
      }
      show({ pending: false });
      const isWanted = isReloadWanted;
      isReloadWanted = false;
      if (isWanted) await load();
    },
  };
}
