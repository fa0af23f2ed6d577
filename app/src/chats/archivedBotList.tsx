/*
 * Renders archived bots, then archived groups, as rows of one settings group, each inside a menu.
 * It holds no state: a tap or a chosen menu entry is passed to the callbacks with the chat it
 * belongs to, and the parent updates the lists.
 */
import type { Bot, Group } from '@wemblix/schema/bots';

import { useI18n } from '../appearance/language';
import { RowMenu } from '../ui/rowMenu';
import { SettingsGroup, SettingsRow } from '../ui/settingsRows';
import { NativeSymbol } from '../ui/symbol';

/**
 * The callbacks get the whole chat instead of its ID, since the chats come from several spaces and
 * the parent needs `spaceId` for its requests.
 */
interface ArchivedBotListProps {
  bots: readonly Bot[];
  groups: readonly Group[];
  /** Another action is running. */
  pending: boolean;
  onOpen: (bot: Bot) => void;
  onRestore: (bot: Bot) => void;
  onDelete: (bot: Bot) => void;
  onRestoreGroup: (group: Group) => void;
}

export function ArchivedBotList(props: ArchivedBotListProps) {
  const { bots, groups, pending, onOpen, onRestore, onDelete, onRestoreGroup } = props;
  const { t } = useI18n();
  const restore = { id: 'restore', title: t('Restore'), attributes: { disabled: pending } };
  // Offered for bots but not for groups. The bot menu treats each ID other than that of `restore`
  // as a deletion, so that a third entry needs a case of its own there.
  const remove = {
    id: 'delete',
    title: t('Delete'),
    attributes: { destructive: true, disabled: pending },
  };
  return (
    <SettingsGroup>
      {bots.map((bot) => (
        <RowMenu
          key={bot.id}
          title={bot.name}
          actions={[restore, remove]}
          onAction={(id) => (id === restore.id ? onRestore(bot) : onDelete(bot))}
        >
          {(trigger) => (
            <SettingsRow
              {...trigger}
              title={bot.name}
              chevron="right"
              disabled={pending}
              onPress={() => onOpen(bot)}
            />
          )}
        </RowMenu>
      ))}
      {groups.map((group) => (
        <RowMenu
          key={group.id}
          title={group.name}
          actions={[restore]}
          onAction={() => onRestoreGroup(group)}
        >
          {(trigger) => (
            <SettingsRow
              {...trigger}
              // Restoring is the only action for a group, so that a tap opens the menu, too.
              onPress={trigger.onLongPress}
              title={group.name}
              accessibilityLabel={`${group.name}, ${t('Group')}`}
              leading={<NativeSymbol android="people-outline" size={20} />}
            />
          )}
        </RowMenu>
      ))}
    </SettingsGroup>
  );
}
