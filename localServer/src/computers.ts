import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import type { KeyboardCommand } from '@wemblix/client/computer';
import { computerUpdateStages } from '@wemblix/client/computer';
import type { Bot } from '@wemblix/schema/bots';
import type { ComputerStatus, ComputerUpdate } from '@wemblix/schema/computer';

type UpdateAction = ComputerUpdate['action'];

/** A machine whose desktop is one open text. */
function createComputer(id: string, state: ComputerStatus['state']) {
  const news = new EventEmitter().setMaxListeners(0);
  let text = '';
  const change = (next: string) => {
    text = next;
    news.emit('change');
  };
  return {
    id,
    news,
    state,
    /** The bot on whose behalf the user has control. */
    controlledFor: null as string | null,
    /** The bot that waits for the user, and the run that it does so in. */
    takeover: null as { botId: string; runId: string } | null,
    diskFullPercent: undefined as number | undefined,
    /** Another bot is using it. */
    busyBotName: null as string | null,
    text: () => text,
    write: (more: string) => change(text + more),
    type(command: KeyboardCommand) {
      if (command.type === 'text') change(text + command.text);
      else if (command.type === 'backspace')
        change([...text].slice(0, -command.count || undefined).join(''));
      else if (command.type === 'key' && command.name === 'Return') change(`${text}\n`);
      else if (command.type === 'key' && command.name === 'Tab') change(`${text}\t`);
      else if (command.type === 'key' && command.name === 'Backspace')
        change(text.replace(command.control ? /\s*\S*$/ : /.$/su, ''));
    },
    /** Back to the last saved workspace. */
    reset: () => change(''),
  };
}
export type Computer = ReturnType<typeof createComputer>;

/** The computers of all spaces and of the bots that have one of their own. */
export function createComputers() {
  const computers = new Map<string, Computer>();
  let updates: ComputerUpdate[] = [];
  let failsNextUpdate = false;

  const of = ({ id, spaceId, computerMode }: Bot): Computer => {
    const isOwn = computerMode === 'dedicated';
    const key = isOwn ? id : spaceId;
    const computer =
      computers.get(key) ?? createComputer(`computer-${key}`, isOwn ? 'stopped' : 'suspended');
    computers.set(key, computer);
    return computer;
  };
  return {
    of,
    /** The next update stops half-way. */
    failNextUpdate() {
      failsNextUpdate = true;
    },
    startUpdate(bot: Bot, action: UpdateAction): ComputerUpdate {
      const { id: botId, name, computerMode: mode } = bot;
      const id = randomUUID();
      const update = {
        id,
        botId,
        name,
        mode,
        action,
        status: 'running',
        stage: 'preparing',
      } as const;
      updates = [update, ...updates.filter((other) => other.botId !== botId)];
      of(bot).state = 'booting';
      return update;
    },
    /** Whoever looks sees every update one stage further. */
    updates(botOf: (id: string) => Bot | undefined): ComputerUpdate[] {
      updates = updates.flatMap((update) => {
        if (update.status !== 'running') return [update];
        if (update.stage === 'recreating' && failsNextUpdate) {
          failsNextUpdate = false;
          return [{ ...update, status: 'failed' }];
        }
        const stages = computerUpdateStages(update.action);
        const stage = stages[stages.indexOf(update.stage) + 1];
        if (stage) return [{ ...update, stage }];
        const bot = botOf(update.botId);
        if (bot) of(bot).state = 'running';
        return [];
      });
      return updates;
    },
    dismissUpdate(id: string) {
      updates = updates.filter((update) => update.id !== id);
    },
  };
}
