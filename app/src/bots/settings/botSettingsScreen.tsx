/*
 * Shows the settings of the bot that the route parameter `botId` selects. The outer components
 * load the bot and its context side by side, and show a spinner or an error until the bot is
 * there. `LoadedSettings` then creates one form state and hands it to all sections, so they share
 * the draft, the error and the busy state. Edits of the draft wait for the save bar, while
 * `form.change` bypasses it. The parameters `focus` and `model` open the advanced section, and
 * `model` also brings back a selection from the list of models.
 */
import { fontWeight } from '@wemblix/client/appearance';
import { withModel } from '@wemblix/client/bots';
import type { Bot } from '@wemblix/schema/bots';
import { router, useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { readableColumn, useSideInsets } from '../../appearance/insets';
import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import type { rpc } from '../../server/procedureCall';
import { useErrorInView } from '../../ui/errorInView';
import { FormScrollView } from '../../ui/formScrollView';
import { Chevron, FormError, LoadFailure } from '../../ui/settingsRows';
import { useSettled } from '../../ui/settled';
import { Touchable } from '../../ui/touchable';
import { useBotRecord } from '../botRecord';
import { AdvancedSettings } from './advancedSettings';
import { useBotForm } from './botForm';
import { BotIdentity } from './botIdentity';
import { type BotContext, BotContextCards, useBotContext } from './contextCards';
import { SAVE_BAR_HEIGHT, SaveBar } from './saveBar';
import { SettingsBox, SwitchRow } from './settingsBox';

/** Maximum delay of "Advanced" until the cards above it have loaded. */
const MAX_DELAY_MS = 1000;

export function BotSettingsScreen() {
  const { botId = '' } = useLocalSearchParams<{ botId?: string }>();
  // The key remounts everything for another bot. Without it, state that is created once, such as
  // the edits and the open work, would still belong to the previous bot.
  return <BotSettings key={botId} botId={botId} />;
}

function BotSettings({ botId }: { botId: string }) {
  const { t } = useI18n();
  const { bot, error, reload, spaceId, call } = useBotRecord(botId, t('Could not load bot'));
  // Called before the bot is known, so that its requests don't wait for that of the bot.
  const context = useBotContext(botId, call);
  // Checked before the error: once there is a bot, a failed reload must not replace the form,
  // because unmounting it would lose the draft.
  if (bot) return <LoadedSettings bot={bot} context={context} spaceId={spaceId} call={call} />;
  // The context was requested at the same time and may have failed as well, so both are loaded
  // again.
  const retry = () => Promise.all([reload(), context.reload()]);
  return (
    <View style={{ padding: 24 }}>
      {error ? <LoadFailure message={error} onRetry={retry} /> : <ActivityIndicator />}
    </View>
  );
}

interface LoadedSettingsProps {
  bot: Bot;
  context: BotContext;
  spaceId: string | null;
  call: typeof rpc;
}

function LoadedSettings({ bot, context, spaceId, call }: LoadedSettingsProps) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { bottom } = useSafeAreaInsets();
  const sides = useSideInsets();
  const form = useBotForm(bot, spaceId, call);
  const { isUnsaved, error } = form;

  const { model, focus } = useLocalSearchParams<{ model?: string; focus?: string }>();
  const isAdvancedRequested = focus === 'model' || model !== undefined;
  const [isExpanded, setExpanded] = useState(isAdvancedRequested);
  const [wasRequested, setWasRequested] = useState(isAdvancedRequested);
  // Reacts to parameters that change while the screen is mounted. When a model comes back, the
  // value turns from false to true and the section expands. When the effect below clears the
  // parameter, it turns to false, which leaves the section open. Comparing with the previous value
  // also lets the user collapse the section while `focus` is still "model".
  if (wasRequested !== isAdvancedRequested) {
    setWasRequested(isAdvancedRequested);
    if (isAdvancedRequested) setExpanded(true);
  }
  // Cards inserted later would move "Advanced" while the user is tapping.
  const isSettled = useSettled(context.isComplete, { patienceMs: MAX_DELAY_MS });
  const list = useErrorInView(error);
  /** Keeps the advanced section in view while the sections above it load, until the user goes on. */
  const followsAdvanced = useRef(isAdvancedRequested);
  const stopFollowing = () => {
    followsAdvanced.current = false;
  };

  // The list of models returns the selected one as a route parameter.
  useEffect(() => {
    // The effect has no dependencies and runs after each render, so this check ends it unless a
    // selection has just arrived.
    if (model === undefined) return;
    // Makes the selection apply once. If the parameter stayed, later renders would overwrite a
    // model that the user picks afterwards.
    router.setParams({ model: undefined });
    if (model !== form.draft.modelKey) form.edit(withModel(form.options, form.draft, model));
  });

  // The save bar is a sibling of the scroll view. While it is shown, the content gets extra
  // padding of the same height, so that its end can be scrolled clear of the bar.
  return (
    <View
      style={{ flex: 1 }}
      // Scroll views ignore this prop.
      onStartShouldSetResponderCapture={() => {
        stopFollowing();
        // Only observes the touch. Returning true would take it away from the buttons and fields
        // below.
        return false;
      }}
      // Screen readers and keyboards focus a field without a touch.
      onFocus={stopFollowing}
    >
      <FormScrollView
        ref={list}
        // Also before the bar appears: the first letter must not scroll the form.
        bottomOffset={24 + SAVE_BAR_HEIGHT}
        keyboardDismissMode="on-drag"
        contentContainerStyle={[
          sides,
          { paddingBottom: bottom + (isUnsaved ? SAVE_BAR_HEIGHT : 0) },
        ]}
      >
        <View style={styles.column}>
          <BotIdentity {...form} />
          <SettingsBox label={t('Notifications')}>
            <SwitchRow
              label={t('When it finishes or needs input')}
              value={form.fields.notifyOnFinish}
              onChange={(isOn) => void form.change('notifyOnFinish', isOn)}
            />
          </SettingsBox>
          {isSettled && (
            <>
              <BotContextCards {...context} />
              <View
                style={styles.advanced}
                onLayout={({ nativeEvent: { layout } }) => {
                  // Runs again whenever the section moves or changes its height, for example when
                  // a card above it grows. The flag keeps this from scrolling away from what the
                  // user is doing.
                  if (followsAdvanced.current)
                    list.current?.scrollTo({ y: layout.y, animated: true });
                }}
              >
                <Touchable
                  role="button"
                  aria-expanded={isExpanded}
                  onPress={() => {
                    // The touch itself has already cleared the flag through the capture handler.
                    // Setting it again on expanding scrolls the section up when its new height is
                    // laid out. Collapsing leaves it cleared.
                    followsAdvanced.current = !isExpanded;
                    setExpanded(!isExpanded);
                  }}
                  style={styles.disclosure}
                >
                  <Text role="heading" style={styles.heading}>
                    {t('Advanced')}
                  </Text>
                  <Chevron expanded={isExpanded} />
                </Touchable>
                {isExpanded && <AdvancedSettings {...form} />}
              </View>
            </>
          )}
          {error && <FormError>{error}</FormError>}
        </View>
      </FormScrollView>
      {isUnsaved && (
        <SaveBar
          busy={form.busy}
          disabled={!form.canSave}
          onSave={() => void form.saveAndLeave()}
        />
      )}
    </View>
  );
}

/**
 * The negative margins and the padding of `disclosure` are both 12 and cancel out, so its text
 * stays aligned with the rest of the column.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    column: {
      ...readableColumn,
      padding: 24,
      gap: 24,
    },
    advanced: { gap: 12 },
    /** Extends the press feedback beyond the text. */
    disclosure: {
      minHeight: 44,
      marginHorizontal: -12,
      paddingHorizontal: 12,
      borderRadius: 12,
      overflow: 'hidden',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
    },
    heading: { fontSize: 17, fontWeight: fontWeight.semibold, color: tokens.foreground },
  });
