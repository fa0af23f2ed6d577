import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import type { KeyboardCommand } from '@wemblix/client/computer';
import { computerUpdateStages } from '@wemblix/client/computer';
import type { Bot } from '@wemblix/schema/bots';
import type { ComputerStatus, ComputerUpdate } from '@wemblix/schema/computer';

type UpdateAction = ComputerUpdate['action'];

/** A computer whose desktop shows one text document. */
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
    /** Id of the bot whose chat the user has taken control from. */
    controlledFor: null as string | null,
    /** Set while a run waits for the user to take over. */
    takeover: null as { botId: string; runId: string } | null,
    diskFullPercent: undefined as number | undefined,
    /** Name of another bot that is using the computer. */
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
    /** Restores the last saved workspace, which is empty. */
    reset: () => change(''),
  };
}
export type Computer = ReturnType<typeof createComputer>;

/** The shared computers of all spaces and the dedicated ones of bots. */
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
    /** Makes the next update fail half-way. */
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
    /** Returns the running updates. Each call advances them by one stage. */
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
