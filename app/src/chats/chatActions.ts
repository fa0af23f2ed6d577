import { errorText } from '@wemblix/client/server';
import { t } from '@wemblix/i18n';

import { askInAlert, confirmInAlert, showAlert } from '../platform/alerts';
import { type RpcOptions, rpc } from '../server/procedureCall';
import type { ApiRequestContext } from '../server/requestContext';

interface NamedChat {
  id: string;
  name: string;
}

interface DeletionOptions {
  /** Whoever asked may have gone by then: no failure is shown to them. */
  isCurrent?: () => boolean;
  /** For a chat of another space. */
  requestContext?: ApiRequestContext;
}

/** Asks, deletes and tells of a failure. True once the bot is gone. */
export async function confirmDeleteBot(
  { id: botId, name }: NamedChat,
  options: DeletionOptions = {},
): Promise<boolean> {
  const answer = await askInAlert({
    title: t('Delete {name}?', { name }),
    message: t(
      'Its conversation, files, and routines will be permanently deleted. What should happen to its memories?',
    ),
    buttons: [
      { text: t('Cancel'), answer: null, style: 'cancel' },
      { text: t('Keep memories'), answer: { deleteMemories: false }, style: 'destructive' },
      { text: t('Delete memories too'), answer: { deleteMemories: true }, style: 'destructive' },
    ],
  });
  if (!answer) return false;
  return deleteChat(t('Could not delete bot'), options, (callOptions) =>
    rpc('bots/remove', { botId, ...answer }, callOptions),
  );
}

/** The same for a group; its bots and their chats stay. */
export async function confirmDeleteGroup(
  { id: groupId, name }: NamedChat,
  options: DeletionOptions = {},
): Promise<boolean> {
  const isConfirmed = await confirmInAlert({
    title: t('Delete {name}?', { name }),
    message: t('Bots and their own chats stay.'),
    confirm: t('Delete'),
    destructive: true,
  });
  if (!isConfirmed) return false;
  return deleteChat(t('Could not delete group'), options, (callOptions) =>
    rpc('groups/remove', { groupId }, callOptions),
  );
}

async function deleteChat(
  failureTitle: string,
  { isCurrent = () => true, requestContext }: DeletionOptions,
  call: (options: RpcOptions) => Promise<unknown>,
): Promise<boolean> {
  try {
    await call({ requestContext, skipSpaceAuthRecovery: requestContext !== undefined });
  } catch (error) {
    if (isCurrent()) void showAlert(failureTitle, errorText(error, t('Try again.')));
    return false;
  }
  return true;
}
