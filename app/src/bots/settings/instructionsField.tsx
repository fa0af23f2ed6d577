/*
 * Shows a bot's instructions in a growing text field, with a button in the heading that opens a
 * menu of earlier versions. The component holds no text itself: typing goes through `edit` into
 * the draft, and the draft comes back as the value of the field. The draft is also passed to
 * `useKeptText` together with the saved text, and a text restored from there takes the same path
 * through `edit`. Choosing a version hands its whole history entry to `restore`.
 */
import { dateLocaleForUi, runtimeText } from '@wemblix/i18n';
import { BOT_INSTRUCTIONS_MAX_LENGTH } from '@wemblix/schema/bots';
import { StyleSheet, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useTheme, useThemedStyles } from '../../appearance/theme';
import { useKeptText } from '../../session/keptText';
import { MenuView } from '../../ui/menu';
import { NativeSymbol } from '../../ui/symbol';
import { GrowingTextInput } from '../../ui/textEditing';
import type { BotForm } from './botForm';
import { BoxHeading, createBoxStyles } from './settingsBox';

/** The instructions of the bot, with a menu of earlier versions. */
export function InstructionsField({ bot, draft, edit, restore }: BotForm) {
  const { t } = useI18n();
  const { native } = useTheme();
  const styles = useThemedStyles(createBoxStyles);
  // Here, so that a text is only restored where the user sees it.
  useKeptText(`bot ${bot.id}`, {
    text: draft.instructions,
    saved: bot.instructions,
    restore: (instructions) => edit({ instructions }),
  });
  // A bot without a history is treated like one with an empty history, which hides the menu. The
  // menu also disappears while the draft differs from the saved instructions, so choosing a
  // version cannot overwrite unsaved typing.
  const versions = bot.instructionHistory ?? [];
  return (
    <View style={styles.group}>
      <View style={styles.headingRow}>
        <BoxHeading>{t('Instructions')}</BoxHeading>
        {versions.length > 0 && draft.instructions === bot.instructions && (
          <MenuView
            style={styles.headingAction}
            title={t('Instruction history')}
            actions={versions.map(({ id, createdAt, reason }) => ({
              id,
              title: `${localTime(createdAt)} (${t(runtimeText(reason))})`,
            }))}
            onPressAction={({ nativeEvent: { event } }) => {
              // The menu reports just the id of the pressed action, so the version is looked up
              // again. An id that is not in the list is ignored.
              const version = versions.find(({ id }) => id === event);
              if (version) restore(version);
            }}
          >
            <View
              accessible
              role="button"
              tabIndex={0}
              accessibilityLabel={t('Instruction history')}
              style={historyButton.box}
            >
              <NativeSymbol android="time-outline" size={20} color={native.secondaryLabel} />
            </View>
          </MenuView>
        )}
      </View>
      <GrowingTextInput
        label={t('Instructions')}
        value={draft.instructions}
        onChangeText={(instructions) => edit({ instructions })}
        maxLength={BOT_INSTRUCTIONS_MAX_LENGTH}
        backgroundColor={native.fill}
      />
    </View>
  );
}

const localTime = (time: string) =>
  new Date(time).toLocaleString(dateLocaleForUi(), { dateStyle: 'medium', timeStyle: 'short' });

/**
 * The box is larger than its icon of size 20 to give fingers enough room.
 */
const historyButton = StyleSheet.create({
  box: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
