import { PRIMARY_WEMBLET_AVATAR } from '@wemblix/client/avatars';
import type { ChatRoute } from '@wemblix/client/chats';
import { type CreationAttempts, createOnce } from '@wemblix/client/spaces';
import { t } from '@wemblix/i18n';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext, isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { allowFocusPrompt, scheduleFocusPrompt } from './focusPrompt';

interface Inbox {
  /** What this inbox has tried before, by space: a bot whose answer was lost is not made twice. */
  attempts: Record<string, CreationAttempts>;
  refreshBots: () => Promise<unknown>;
  openChat: (route: ChatRoute) => void;
}

/** Makes a bot without asking anything, and opens its chat. Fails when the server does not make it. */
export async function createInboxBot({ attempts, refreshBots, openChat }: Inbox): Promise<void> {
  const scope = captureRequestScope();
  // Wherever the user goes meanwhile, the bot is made in the space that is selected now.
  const requestContext = await captureApiRequestContext();
  const list = () => rpc('bots/list', undefined, { requestContext });
  const known = await list().catch(() => undefined);
  const { avatarSet, avatarValue } = PRIMARY_WEMBLET_AVATAR;
  const draft = {
    name: t('New bot'),
    notifyOnFinish: true,
    computerMode: 'team',
    avatarSet,
    color: avatarValue,
    avatarSetPinned: true,
  } as const;
  const create = () => rpc('bots/create', draft, { requestContext });
  const spaceId = scope.selectionId ?? '';
  attempts[spaceId] ??= {};
  const bot = known
    ? await createOnce(attempts[spaceId], { name: draft.name, known, list, create })
    : await create();
  if (!isContextCurrent(scope)) return;
  void refreshBots();
  allowFocusPrompt(bot.id);
  // In another space its chat could not be shown.
  if (scope.isCurrent())
    openChat({ pathname: '/thread', params: { botId: bot.id, name: bot.name } });
  rpc('onboarding/start', { botId: bot.id }, { requestContext }).then(
    () => scheduleFocusPrompt(bot.id, known?.length === 0),
    // A bot that was not introduced has nothing to ask.
    () => {},
  );
}
