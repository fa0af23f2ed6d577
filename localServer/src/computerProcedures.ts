/*
 * Lets the user watch, control and maintain the computer a bot works at. Handlers find the machine
 * through the bot and change its fields in place, and statusOf translates these fields into the
 * status for the client. Taking over sets who is in control; releasing clears it and lets a
 * waiting run continue through work.handBack.
 */
import { ORPCError } from '@orpc/server';
import { aComputer } from '@wemblix/client/testing';
import type { ComputerStatus } from '@wemblix/schema/computer';
import type { Computer } from './computers';
import { done, type Place, signedIn } from './context';
import { openDesktop } from './desktopPages';

const HOUR_MS = 3_600_000;

function atComputer({ world, spaceId }: Place, botId: string) {
  const bot = world.chat({ botId }, spaceId).bot!;
  return { bot, machine: world.computers.of(bot) };
}

/**
 * The result depends on the bot that is asked about. A machine can hold a takeover request for
 * another bot, so takeoverRequested is true just for the bot that made it, while controlHolder is
 * user whichever bot the control is for.
 */
function statusOf(place: Place, botId: string): ComputerStatus {
  const { bot, machine } = atComputer(place, botId);
  const { state, controlledFor, takeover, busyBotName, diskFullPercent } = machine;
  return aComputer({
    botId,
    mode: bot.computerMode,
    state,
    controlHolder: controlledFor ? 'user' : 'none',
    controlBotId: controlledFor,
    takeoverRequested: takeover?.botId === botId,
    screenAvailable: state === 'running',
    busyBotName,
    diskFullPercent,
  });
}

/** Changes the computer and returns its new status. */
function changeComputer(place: Place, botId: string, change: (machine: Computer) => void) {
  // The status is built after the change, so the client sees its effect at once.
  change(atComputer(place, botId).machine);
  return statusOf(place, botId);
}

const { computer } = signedIn;

export const computerProcedures = {
  computer: {
    status: computer.status.handler(({ context, input }) => statusOf(context, input.botId)),
    boot: computer.boot.handler(({ context, input }) =>
      changeComputer(context, input.botId, (machine) => {
        machine.state = 'running';
      }),
    ),
    stop: computer.stop.handler(({ context, input }) =>
      changeComputer(context, input.botId, (machine) => {
        machine.state = 'stopped';
        // Control ends with the machine, or the status would still name the user as holder.
        machine.controlledFor = null;
      }),
    ),
    reset: computer.reset.handler(({ context, input }) =>
      changeComputer(context, input.botId, (machine) => machine.reset()),
    ),
    screenUrl: computer.screenUrl.handler(({ context, input: { botId } }) => {
      const { machine } = atComputer(context, botId);
      if (machine.state !== 'running') return { url: null };
      // Control for another bot gives a view here, since the ids must match.
      const kind = machine.controlledFor === botId ? 'control' : 'view';
      // The page is opened with an end time one hour from now.
      const path = openDesktop(machine, kind, Date.now() + HOUR_MS);
      // Uses the host the request was sent to, so the address works from where the client is.
      return { url: `http://${context.headers.host}${path}` };
    }),

    takeover: computer.takeover.handler(({ context, input }) => {
      const { machine } = atComputer(context, input.botId);
      // Applies to takeovers that come from a login recovery. By then the bot may have another
      // computer or its run may have ended, and either one refuses the request. A takeover without
      // a recoveryId skips these checks.
      const isOutdated =
        'recoveryId' in input &&
        (input.expectedComputerId !== machine.id || !context.work.isAtWork(input.expectedRunId));
      if (isOutdated)
        throw new ORPCError('CONFLICT', { message: 'The bot has gone on without you' });
      // A stopped machine is started as well, so taking over needs no separate boot.
      machine.state = 'running';
      machine.controlledFor = input.botId;
      return { leaseId: `user:${Date.now()}`, expiresAt: new Date(Date.now() + HOUR_MS).toJSON() };
    }),
    release: computer.release.handler(({ context, input: { botId, reason } }) => {
      const { machine } = atComputer(context, botId);
      machine.controlledFor = null;
      // Must run before the request is cleared, because the run id is read from it. Without a
      // request, the user just gives up control and no run is resumed.
      if (machine.takeover) context.work.handBack(machine.takeover.runId, reason);
      machine.takeover = null;
      return done;
    }),
    heartbeat: computer.heartbeat.handler(() => done),
    dismissDiskWarning: computer.dismissDiskWarning.handler(({ context, input }) => {
      // Clears the value that statusOf reports, so the next status carries no percentage.
      atComputer(context, input.botId).machine.diskFullPercent = undefined;
      return done;
    }),

    update: computer.update.handler(({ context, input }) =>
      context.world.computers.startUpdate(atComputer(context, input.botId).bot, 'update'),
    ),
    recover: computer.recover.handler(({ context, input }) =>
      context.world.computers.startUpdate(atComputer(context, input.botId).bot, 'recover'),
    ),
    updates: computer.updates.handler(({ context: { world } }) =>
      world.computers.updates((id) => world.bots.get(id)),
    ),
    dismissUpdate: computer.dismissUpdate.handler(({ context: { world }, input }) => {
      world.computers.dismissUpdate(input.id);
      return done;
    }),
  },
};
