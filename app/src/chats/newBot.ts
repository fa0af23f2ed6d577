import { PRIMARY_WEMBLET_AVATAR } from '@wemblix/client/avatars';
import type { ChatRoute } from '@wemblix/client/chats';
import { settleCreation } from '@wemblix/client/server';
import { newClientId } from '@wemblix/client/text';
import { t } from '@wemblix/i18n';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext, isContextCurrent } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { allowFocusPrompt, scheduleFocusPrompt } from './focusPrompt';

interface Inbox {
  refreshBots: () => Promise<unknown>;
  openChat: (route: ChatRoute) => void;
}

/** Creates a bot with default settings and opens its chat. */
export async function createInboxBot({ refreshBots, openChat }: Inbox): Promise<void> {
  const scope = captureRequestScope();
  // The bot belongs to the current space, even if another one is selected meanwhile.
  const requestContext = await captureApiRequestContext();
  const { avatarSet, avatarValue } = PRIMARY_WEMBLET_AVATAR;
  const id = `c${newClientId().replaceAll('-', '').slice(0, 24)}`;
  const draft = {
    id,
    name: t('New bot'),
    notifyOnFinish: true,
    computerMode: 'team',
    avatarSet,
    color: avatarValue,
    avatarSetPinned: true,
  } as const;
  const bot = await settleCreation(rpc('bots/create', draft, { requestContext }), () =>
    rpc('bots/get', { botId: id }, { requestContext }),
  );
  if (!isContextCurrent(scope)) return;
  void refreshBots();
  allowFocusPrompt(bot.id);
  // The chat can't be opened from another space.
  if (scope.isCurrent())
    openChat({ pathname: '/thread', params: { botId: bot.id, name: bot.name } });
  const startOnboarding = async () => {
    await rpc('onboarding/start', { botId: bot.id }, { requestContext });
    // Only now, so that the chat opens without waiting for the list.
    const bots = await rpc('bots/list', undefined, { requestContext }).catch(() => []);
    scheduleFocusPrompt(bot.id, bots.length === 1);
  };
  // Without the onboarding, the bot has nothing to ask.
  startOnboarding().catch(() => {});
}
