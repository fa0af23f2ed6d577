/*
 * Builds the actions of a bot's profile and offers them in a menu in the screen header. The hook
 * ties each chat operation to its follow-up, such as going back to the inbox or reporting the new
 * paused state. The header options then pass these actions to the menu, which finds the chosen one
 * by its id and runs it.
 */
import type { ColorValue } from 'react-native';

import { useI18n } from '../appearance/language';
import {
  archiveBot,
  confirmClearConversation,
  confirmDeleteBot,
  setBotPaused,
} from '../chats/chatActions';
import { showFailure } from '../ui/failureAlert';
import { GlassIconButton } from '../ui/glass';
import { trailingHeaderEdge } from '../ui/headerButtons';
import { useReturnHome } from '../ui/leaveScreen';
import { MenuView } from '../ui/menu';
import { mayLeaveScreens } from '../ui/unsavedWork';

interface ProfileAction {
  id: 'pause' | 'clear' | 'archive' | 'delete';
  text: string;
  destructive?: boolean;
  onPress: () => Promise<unknown>;
}

interface ProfileBot {
  id: string;
  /** Name in the confirmations. */
  name: string;
  spaceId: string | null;
  /** Undefined if the user isn't allowed to change it. */
  paused?: boolean;
}

/** Returns the actions of the bot menu. Archiving and deleting return to the inbox. */
export function useBotProfileActions(
  { id, name, spaceId, paused }: ProfileBot,
  onPausedChange?: (paused: boolean) => void,
): ProfileAction[] {
  const { t } = useI18n();
  const returnHome = useReturnHome();

  const actions: ProfileAction[] = [
    {
      id: 'clear',
      text: t('Clear conversation'),
      destructive: true,
      onPress: () => confirmClearConversation(id, spaceId),
    },
    {
      id: 'archive',
      text: t('Archive'),
      async onPress() {
        // Asked before anything happens to the bot, so a refusal leaves it as it was.
        if (!(await mayLeaveScreens())) return;
        // Returning home is part of the guarded work: if archiving rejects, that line isn't
        // reached and the screen stays open.
        await showFailure(async () => {
          await archiveBot(id, spaceId);
          returnHome();
        }, t('Could not archive bot'));
      },
    },
    {
      id: 'delete',
      text: t('Delete…'),
      destructive: true,
      async onPress() {
        if (!(await mayLeaveScreens())) return;
        // Leaves the screen only if the confirmation resolves to a truthy value.
        if (await confirmDeleteBot({ id, name, spaceId })) returnHome();
      },
    },
  ];
  // Compares with undefined because false is a valid state: a bot that isn't paused still needs
  // the pause action.
  if (paused === undefined) return actions;
  const pause: ProfileAction = {
    id: 'pause',
    text: paused ? t('Resume') : t('Pause'),
    onPress: () =>
      showFailure(async () => {
        // Sends the opposite of the current state, so a paused bot gets false. The callback runs
        // after the await and thus hears only of changes that went through.
        await setBotPaused(id, !paused, spaceId);
        onPausedChange?.(!paused);
      }, t('Could not update chat')),
  };
  return [pause, ...actions];
}

interface ProfileMenuProps {
  actions: readonly ProfileAction[];
  label: string;
  color: ColorValue;
}

/** Header options with the bot menu. */
export const botProfileMenuOptions = (
  ...[actions, label, color]: [ProfileMenuProps['actions'], string, ColorValue]
) => ({
  ...trailingHeaderEdge,
  headerRight: () => <BotProfileMenu actions={actions} label={label} color={color} />,
});

function BotProfileMenu({ actions, label, color }: ProfileMenuProps) {
  // The native event carries just the id, so ids have to be unique within the menu. An unknown id
  // does nothing, and the promise of the action is discarded.
  return (
    <MenuView
      title={label}
      actions={actions.map(({ id, text, destructive }) => ({
        id,
        title: text,
        attributes: { destructive },
      }))}
      onPressAction={({ nativeEvent }) =>
        void actions.find(({ id }) => id === nativeEvent.event)?.onPress()
      }
    >
      <GlassIconButton
        android="ellipsis-horizontal"
        accessibilityLabel={label}
        size={44}
        iconSize={21}
        color={color}
      />
    </MenuView>
  );
}
