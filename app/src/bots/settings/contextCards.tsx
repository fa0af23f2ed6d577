import type { ScratchpadItem } from '@wemblix/schema/bots';
import { type ReactNode, useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { showAlert } from '../../platform/alerts';
import type { rpc } from '../../server/procedureCall';
import { NO_ALERT, useBusyAction } from '../../ui/busyAction';
import { Chevron, FormError } from '../../ui/settingsRows';
import { ProfileEditDialog } from '../../ui/textEditing';
import { Touchable } from '../../ui/touchable';
import { createBotContext } from './botContext';
import { createBoxStyles, SettingsBox } from './settingsBox';

const SHOWN_AT_FIRST = 5;
const OPEN_WORK_MAX_LENGTH = 200;

/** Shows the open work and the memory of the bot. */
export function BotContextCards({ botId, call }: { botId: string; call: typeof rpc }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  const [context] = useState(() => createBotContext(botId, call));
  const { items, documents } = useSyncExternalStore(context.subscribe, context.getSnapshot);
  const { busy, error, run, runAlongside } = useBusyAction();
  const load = useEffectEvent(() => runAlongside(context.load, undefined, NO_ALERT));
  useEffect(() => void load(), []);
  return (
    <>
      {items.length > 0 && (
        <SettingsBox
          label={t('Open work')}
          action={
            <ProfileEditDialog
              label={t('Add open work')}
              editLabel={t('Add open work')}
              value=""
              maxLength={OPEN_WORK_MAX_LENGTH}
              icon
              disabled={busy}
              onCommit={(title) => {
                if (title) void run(() => context.create(title), undefined, t('Add open work'));
              }}
            />
          }
        >
          <FirstFew>
            {items.map((item) => (
              <OpenWorkRow
                key={item.id}
                item={item}
                disabled={busy}
                onComplete={() =>
                  run(() => context.complete(item.id), undefined, t('Could not complete action'))
                }
              />
            ))}
          </FirstFew>
        </SettingsBox>
      )}
      {documents.length > 0 && (
        <SettingsBox label={t('Memory')}>
          <FirstFew>
            {documents.map(({ id, path, content }) => (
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
    </>
  );
}

/** Shows only the first items until the user expands the list. */
function FirstFew({ children }: { children: ReactNode[] }) {
  const { t } = useI18n();
  const styles = useThemedStyles(createBoxStyles);
  const [showsAll, setShowsAll] = useState(false);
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
    checkbox: {
      width: 22,
      height: 22,
      borderRadius: 11,
      borderWidth: 1.5,
      borderColor: tokens.mutedForeground,
      overflow: 'hidden',
    },
  });
