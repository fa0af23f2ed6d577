/*
 * Loads the open work and the memory of a bot, and shows each as a card that is left out while its
 * list is empty. The hook is separate from the cards so that a parent can start the requests
 * before it renders them, and pass the result on as props. Adding and completing work goes to the
 * server first and then adjusts the loaded list through `items.change`. One busy state covers both
 * actions and disables the controls of the open work meanwhile.
 */
import { isEmptyBotMemory, type ScratchpadItem } from '@wemblix/schema/bots';
import { type ReactNode, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useTheme, useThemedStyles } from '../../appearance/theme';
import { showAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { useServerRead } from '../../server/serverRead';
import { useBusyAction } from '../../ui/busyAction';
import { useSecondTapGuard } from '../../ui/secondTap';
import { Chevron, FormError } from '../../ui/settingsRows';
import { NativeSymbol } from '../../ui/symbol';
import { useTextEditDialog } from '../../ui/textEditing';
import { Touchable } from '../../ui/touchable';
import { createOpenWork } from './openWork';
import { createBoxStyles, SettingsBox } from './settingsBox';

/**
 * With five items, all are shown without a button. With six, five are shown and "Show more"
 * follows.
 */
const SHOWN_AT_FIRST = 5;
const OPEN_WORK_MAX_LENGTH = 200;

/** Fetches the open work and the memory of a bot. */
export function useBotContext(botId: string, call: typeof rpc) {
  // Created once, with the `botId` of the first render. The caller has to remount for another bot,
  // as the settings screen does with its key.
  const [openWork] = useState(() => createOpenWork(botId, call));
  // The key contains the bot, so that the lists of different bots are kept apart.
  const items = useServerRead(['openWork', botId], openWork.list);
  const documents = useServerRead(['botMemory', botId], async () => {
    const all = await call('memory/list', { botId, scope: 'bot' });
    // Empty documents are dropped here and not when rendering, so a bot that has nothing else gets
    // no memory card at all.
    return all.filter((document) => !isEmptyBotMemory(document));
  });
  // In `isComplete`, an error counts only when nothing is loading, so a retry after a failure is
  // incomplete again. Data counts even during a reload: an empty list with a finished memory error
  // is complete, and the cards can appear.
  return {
    openWork,
    items,
    documents,
    /** Whether both requests have succeeded or failed. */
    isComplete: [items, documents].every(
      ({ data, error, loading }) => data !== undefined || (error !== undefined && !loading),
    ),
    reload: () => Promise.all([items.reload(), documents.reload()]),
  };
}

export type BotContext = ReturnType<typeof useBotContext>;

/** Shows the open work and the memory of the bot. */
export function BotContextCards({ openWork, items, documents }: BotContext) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  const cardStyles = useThemedStyles(createStyles);
  const { tokens } = useTheme();
  const { ask, dialog } = useTextEditDialog({
    title: t('Add open work'),
    maxLength: OPEN_WORK_MAX_LENGTH,
  });
  // Completed items can't be restored.
  const unlessMoved = useSecondTapGuard(items.data?.length);
  const { busy, error: actionError, run } = useBusyAction();
  // Only one message fits below the cards. The error of the user's own action comes before those
  // of loading.
  const error = actionError ?? items.error ?? documents.error;

  // The list changes only after the server has confirmed the item, so a failure leaves nothing to
  // undo.
  const create = async (title: string) => {
    const item = await openWork.create(title);
    // Puts the new item first and removes one with the same id, which a reload may have added in
    // the meantime. Adding c to [a, b] gives [c, a, b], and adding it to [c, a] gives [c, a]
    // without a duplicate key.
    items.change((all) => [item, ...all.filter(({ id }) => id !== item.id)]);
  };
  // An empty title creates nothing and yields true. Otherwise the dialog gets the result of `run`.
  const add = (title: string) => !title || run(() => create(title), undefined, t('Add open work'));
  const complete = async (itemId: string) => {
    await openWork.complete(itemId);
    // Filters the current list, not the one at the time of the tap, so changes made during the
    // request are kept.
    items.change((all) => all.filter(({ id }) => id !== itemId));
  };
  // The button that opens the dialog is part of the open work card, so work can be added here only
  // while there is some already.
  return (
    <>
      {items.data && items.data.length > 0 && (
        <SettingsBox
          label={t('Open work')}
          action={
            <Touchable
              role="button"
              accessibilityLabel={t('Add open work')}
              disabled={busy}
              onPress={() => ask('', add)}
              style={[cardStyles.add, busy && cardStyles.disabled]}
            >
              <NativeSymbol android="add" color={tokens.mutedForeground} />
            </Touchable>
          }
        >
          <FirstFew>
            {items.data.map((item) => (
              <OpenWorkRow
                key={item.id}
                item={item}
                disabled={busy}
                onComplete={() =>
                  unlessMoved(
                    () =>
                      void run(() => complete(item.id), undefined, t('Could not complete action')),
                  )
                }
              />
            ))}
          </FirstFew>
        </SettingsBox>
      )}
      {documents.data && documents.data.length > 0 && (
        <SettingsBox label={t('Memory')}>
          <FirstFew>
            {documents.data.map(({ id, path, content }) => (
              <Touchable
                key={id}
                role="button"
                accessibilityLabel={path}
                onPress={() => showAlert(path, content)}
                style={styles.row}
              >
                <Text numberOfLines={1} style={[styles.text, styles.grow]}>
                  {path}
                </Text>
                <Chevron />
              </Touchable>
            ))}
          </FirstFew>
        </SettingsBox>
      )}
      {error && <FormError>{error}</FormError>}
      {/* Outside of the box, which disappears if another device completes the last item. */}
      {dialog}
    </>
  );
}

/** Shows only the first items until the user expands the list. */
function FirstFew({ children }: { children: ReactNode[] }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  // Expanding can't be undone, but it lasts only as long as the card. If the card disappears and
  // returns, the list is short again.
  const [showsAll, setShowsAll] = useState(false);
  // Depends on the current length: when one of six items is completed, the remaining five are
  // shown and the button goes away.
  const hasMore = !showsAll && children.length > SHOWN_AT_FIRST;
  return (
    <>
      {hasMore ? children.slice(0, SHOWN_AT_FIRST) : children}
      {hasMore && (
        <Touchable role="button" onPress={() => setShowsAll(true)} style={styles.row}>
          <Text style={[styles.text, styles.muted]}>{t('Show more')}</Text>
        </Touchable>
      )}
    </>
  );
}

interface OpenWorkRowProps {
  item: ScratchpadItem;
  disabled: boolean;
  onComplete: () => void;
}

function OpenWorkRow({ item: { title, notes }, disabled, onComplete }: OpenWorkRowProps) {
  const { t } = useI18n();
  const boxStyles = useThemedStyles(createBoxStyles);
  const styles = useThemedStyles(createStyles);
  // The checkbox is never shown as checked, because a completed item leaves the list. It is 22
  // points wide, and the `hitSlop` of 11 on each side extends its touch area to 44.
  return (
    <View style={boxStyles.row}>
      <Touchable
        role="checkbox"
        aria-checked={false}
        accessibilityLabel={`${t('Complete')} ${title}`}
        disabled={disabled}
        hitSlop={11}
        onPress={onComplete}
        style={styles.checkbox}
      />
      <View style={boxStyles.grow}>
        {/* The checkbox has the same label. */}
        <Text aria-hidden style={boxStyles.text}>
          {title}
        </Text>
        {notes !== '' && <Text style={boxStyles.note}>{notes}</Text>}
      </View>
    </View>
  );
}

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    add: {
      minWidth: 44,
      minHeight: 44,
      borderRadius: 12,
      overflow: 'hidden',
      alignItems: 'center',
      justifyContent: 'center',
    },
    disabled: { opacity: 0.45 },
    checkbox: {
      width: 22,
      height: 22,
      borderRadius: 11,
      borderWidth: 1.5,
      borderColor: tokens.mutedForeground,
      overflow: 'hidden',
    },
  });
