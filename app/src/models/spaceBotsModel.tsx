/*
 * Offers to clear the models that bots have set for themselves, so that they use the default of
 * their space. After a confirmation, a few workers share one queue of bots, send the updates and
 * collect the failures. The component then stores the number of switched bots and the failed ids,
 * lets the parent refresh, and only then reports the failures. Names and counts of the remaining
 * bots are derived from the bots prop, so the parent has to pass fresh bots after a switch.
 */
import { botsWithOwnModel } from '@wemblix/client/models';
import type { Bot } from '@wemblix/schema/bots';
import { useState } from 'react';
import { View } from 'react-native';

import { useI18n } from '../appearance/language';
import { confirmInAlert } from '../platform/alerts';
import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { useBusyAction } from '../ui/busyAction';
import { FormError, SettingsFooter, SettingsGroup, SettingsRow } from '../ui/settingsRows';

/** Maximum number of parallel requests. Hundreds at once would time out. */
const MAX_PARALLEL = 4;

/** Clears the bots' own models. Resolves to the bots for which this failed. */
async function returnToSpaceDefault(bots: readonly Bot[], spaceId: string): Promise<Bot[]> {
  // Started once and awaited by each worker, so that the requests share one context. The await is
  // inside the try block, so a failed capture counts each bot as failed instead of rejecting.
  const captured = captureApiRequestContext(spaceId);
  const failed: Bot[] = [];
  // A copy, because shift removes entries from the array.
  const waiting = [...bots];
  const switchNext = async () => {
    // Taking a bot is synchronous, so two workers can't get the same one. With 10 bots, 4 start at
    // once and the other 6 follow as workers become free.
    for (let bot = waiting.shift(); bot; bot = waiting.shift()) {
      const own = { botId: bot.id, modelProvider: null, modelId: null, thinkingLevel: null };
      try {
        await rpc('bots/update', own, { requestContext: await captured });
      } catch {
        // Caught for each bot, so that the worker goes on with the next one after a failure.
        failed.push(bot);
      }
    }
  };
  // With fewer than 4 bots, the spare workers find the queue empty and end at once.
  await Promise.all(Array.from({ length: MAX_PARALLEL }, switchNext));
  return failed;
}

interface SpaceBotsModelProps {
  bots: readonly Bot[];
  spaceId: string;
  onSwitched: () => Promise<unknown>;
}

/** Resets all bots with their own model to the default of the space. */
export function SpaceBotsModel({ bots, spaceId, onSwitched }: SpaceBotsModelProps) {
  const { t } = useI18n();
  const { busy: switching, run } = useBusyAction();
  const [switchedCount, setSwitchedCount] = useState(0);
  const [failedIds, setFailedIds] = useState<readonly string[]>([]);
  const own = botsWithOwnModel(bots);
  const count = own.length;
  // Failed ids are matched against the current bots, so a bot that has since been switched or
  // deleted disappears from the message.
  const failed = own.filter(({ id }) => failedIds.includes(id));
  const namesOf = (some: readonly Bot[]) => some.map(({ name }) => name).join(', ');
  const failureText = (some: readonly Bot[]) =>
    t('Could not switch {failedNames}. Try again.', { failedNames: namesOf(some) });

  const switchAll = async () => {
    const isSure = await confirmInAlert({
      title:
        count === 1
          ? t('Switch 1 bot to the space default?')
          : t('Switch {count} bots to the space default?', { count }),
      message: t('Their own model is cleared. You can pick one again in each bot.'),
      confirm: t('Switch'),
    });
    if (!isSure) return;
    await run(async () => {
      setSwitchedCount(0);
      setFailedIds([]);
      const kept = await returnToSpaceDefault(own, spaceId);
      // With 5 bots and 2 failures, this gives 3.
      setSwitchedCount(count - kept.length);
      setFailedIds(kept.map(({ id }) => id));
      // Comes before the throw, so that the parent also refreshes after a partial failure.
      await onSwitched();
      if (kept.length > 0) throw new Error(failureText(kept));
    });
  };

  // After a complete switch and refresh count is 0, but the success message still has to be shown.
  if (count === 0 && switchedCount === 0) return null;
  const summary =
    count === 1
      ? t('1 bot has its own model:')
      : t('{count} bots have their own model:', { count });
  return (
    <View style={{ gap: 7 }}>
      {count > 0 && (
        <SettingsGroup label={t('Bot models')} footer={`${summary} ${namesOf(own)}`}>
          <SettingsRow
            title={switching ? t('Switching…') : t('Use space default')}
            tinted
            dimmed={switching}
            disabled={switching}
            onPress={() => void switchAll()}
          />
        </SettingsGroup>
      )}
      {switchedCount > 0 && (
        <SettingsFooter>
          {switchedCount === 1
            ? t('1 bot now uses the space default.')
            : t('{count} bots now use the space default.', { count: switchedCount })}
        </SettingsFooter>
      )}
      {failed.length > 0 && (
        <View style={{ paddingHorizontal: 16 }}>
          <FormError>{failureText(failed)}</FormError>
        </View>
      )}
    </View>
  );
}
