/*
 * Applies run events to a thread snapshot. Each handler takes the snapshot, the event and the
 * event's cursor, and returns the next snapshot without mutating the given one. A run can appear
 * both in run, the one in the foreground, and in activeRuns, so the handlers update the two
 * together, along with the member status of the bot. Helpers return the same object or list if
 * nothing changed, which lets handlers detect changes by reference.
 */
import type { Run } from '@wemblix/schema/routines';
import type { ProductEvent, ThreadSnapshot } from '@wemblix/schema/thread';
import { modelFallbackFailure, parseModelFallbackFailure } from '../runs/runErrors';
import { isActive, isBackgroundRunTrigger, isRunWaitingOnUser } from '../runs/runStatus';
import { truncatePlainText } from '../text/cutText';
import { progressMessageId } from './liveMessages';
import { editUnsettled, withEdits } from './messageList';

/** An event that may come from a server of another version: only its type is guaranteed. */
export type ThreadEvent = Pick<ProductEvent, 'type'> & Partial<ProductEvent>;

export const isRunTerminalEvent = ({ type }: Pick<ThreadEvent, 'type'>) =>
  type === 'run.completed' || type === 'run.failed' || type === 'run.cancelled';

/** Sub-agents stop when their run ends or waits for the user. */
export const stopsRunHelpers = (event: Pick<ThreadEvent, 'type'>) =>
  isRunTerminalEvent(event) ||
  event.type === 'run.waiting_input' ||
  event.type === 'computer.takeover.requested';

const MAX_ERROR_LENGTH = 300;
/**
 * A text of exactly 300 characters stays whole; one of 301 is cut and gets the ellipsis.
 */
const cutError = (text: string) =>
  text.length > MAX_ERROR_LENGTH ? `${truncatePlainText(text, MAX_ERROR_LENGTH)}…` : text;

/**
 * Returns null for other event types and for an error that is missing, blank or not a string.
 * runEnded then treats the run as one that ended without an error to show.
 */
export function runFailureError({ type, payload }: ThreadEvent): string | null {
  const text = type === 'run.failed' && typeof payload?.error === 'string' && payload.error.trim();
  if (!text) return null;
  // Parsed before anything is cut, since cutting the whole text could break its structure. The
  // limit applies to the primary error and to each backup's reason separately.
  const fallback = parseModelFallbackFailure(text);
  return fallback
    ? modelFallbackFailure(
        cutError(fallback.primaryError),
        fallback.backups.map((backup) => ({ ...backup, reason: cutError(backup.reason) })),
      )
    : cutError(text);
}

const withCursor = (snapshot: ThreadSnapshot, cursor: number): ThreadSnapshot =>
  cursor === snapshot.cursor ? snapshot : { ...snapshot, cursor };

/** Sets the status of a bot in the member list. Returns the same list if nothing changed. */
function withMemberStatus(
  members: ThreadSnapshot['members'],
  botId: string | undefined,
  status: string,
  isChanging = (current: string | undefined) => current !== status,
): ThreadSnapshot['members'] {
  const changes = (member: NonNullable<typeof members>[number]) =>
    member.botId === botId && isChanging(member.status);
  // The check with some comes first because map would create a new list even without a change, and
  // callers compare the result with snapshot.members.
  return members?.some(changes)
    ? members.map((member) => (changes(member) ? { ...member, status } : member))
    : members;
}

/** Omits missing lists: a field that is set to undefined would make the snapshot look changed. */
const lists = ({ members, activeRuns }: Pick<ThreadSnapshot, 'members' | 'activeRuns'>) => ({
  ...(members ? { members } : undefined),
  ...(activeRuns ? { activeRuns } : undefined),
});

/**
 * Falls back to run only if activeRuns is missing. An empty list stays empty.
 */
const otherRuns = ({ activeRuns, run }: ThreadSnapshot, runId: string): Run[] =>
  (activeRuns ?? (run ? [run] : [])).filter(({ id }) => id !== runId);

/**
 * Removes the live message that belongs to the event. runWaiting compares the returned list by
 * reference to see whether there was one.
 */
function withoutProgress({ messages }: ThreadSnapshot, event: ThreadEvent) {
  const liveId = progressMessageId(event);
  const edits = editUnsettled(messages, (message) => (message.id === liveId ? undefined : message));
  return withEdits(messages, edits);
}

export function runStarted(
  snapshot: ThreadSnapshot,
  { botId, runId, payload }: ThreadEvent,
  cursor: number,
): ThreadSnapshot {
  const trigger = typeof payload?.trigger === 'string' ? payload.trigger : undefined;
  // A background run moves only the cursor: neither the member status nor the runs change.
  if (isBackgroundRunTrigger(trigger)) return withCursor(snapshot, cursor);
  const { run, activeRuns } = snapshot;
  const members = withMemberStatus(snapshot.members, botId, 'running');
  // Without a run id there is no run to record, so only the member status can change.
  if (!runId)
    return members === snapshot.members
      ? withCursor(snapshot, cursor)
      : { ...snapshot, cursor, members };

  // Keeps the fields already known about the run, while the status and error below override the
  // old ones.
  const known = activeRuns?.find(({ id }) => id === runId) ?? (run?.id === runId ? run : undefined);
  // Events contain fewer fields of a run than the server has; the next refresh adds the others.
  const started = {
    ...known,
    id: runId,
    status: 'running',
    ...(botId ? { botId } : undefined),
    error: null,
  } as Run;
  // In a group, the error of one bot stays visible while others start to work.
  const keepsError = snapshot.groupId && run?.status === 'failed' && run.id !== runId;
  // Other runs stay listed only while they are active. The started run goes last, even if it was
  // listed before.
  return {
    ...snapshot,
    cursor,
    ...lists({ members }),
    run: keepsError ? run : started,
    activeRuns: [...otherRuns(snapshot, runId).filter(({ status }) => isActive(status)), started],
  };
}

/** The run waits for the user: for an answer, or for a takeover of the bot's computer. */
export function runWaiting(
  snapshot: ThreadSnapshot,
  event: ThreadEvent,
  cursor: number,
): ThreadSnapshot {
  const { botId, runId, payload } = event;
  const atComputer = event.type === 'computer.takeover.requested';
  const waiting = {
    status: atComputer ? 'waiting_takeover' : 'waiting_input',
    ...(!atComputer && typeof payload?.userId === 'string'
      ? { userId: payload.userId }
      : undefined),
  } as Pick<Run, 'status' | 'userId'>;
  const isRun = ({ id }: Run) => id === runId;
  // An event without a user keeps the run's own userId, so by itself that doesn't count as a
  // change.
  const isChanging = (run: Run) =>
    isRun(run) && (run.status !== waiting.status || (waiting.userId ?? run.userId) !== run.userId);

  const { run, activeRuns, computer } = snapshot;
  // True if the run is in neither place, for example because its start was never applied to this
  // snapshot.
  const isUnlisted = runId !== undefined && !(run && isRun(run)) && !activeRuns?.some(isRun);
  const isRunChanging = run !== null && isChanging(run);
  const isListChanging = activeRuns?.some(isChanging) ?? false;
  const messages = withoutProgress(snapshot, event);
  const members = withMemberStatus(snapshot.members, botId, waiting.status);
  // A takeover request clears the name of the bot that keeps the computer busy.
  const freesComputer = atComputer && Boolean(computer?.busyBotName);
  if (
    !isUnlisted &&
    !isRunChanging &&
    !isListChanging &&
    !freesComputer &&
    messages === snapshot.messages &&
    members === snapshot.members
  )
    return withCursor(snapshot, cursor);

  const changed = {
    ...snapshot,
    cursor,
    messages,
    ...lists({ members }),
    ...(freesComputer && computer ? { computer: { ...computer, busyBotName: null } } : undefined),
  };
  if (isUnlisted) {
    const unlisted = { id: runId, ...(botId ? { botId } : undefined), ...waiting } as Run;
    changed.activeRuns = [...otherRuns(snapshot, runId), unlisted];
    // A run that already waits for the user stays in the foreground; the new one is then only
    // listed.
    if (!run || !isRunWaitingOnUser(run.status)) changed.run = unlisted;
    return changed;
  }
  // The foreground run and its entry in activeRuns can be separate objects, so each is updated on
  // its own.
  if (isRunChanging) changed.run = { ...run, ...waiting };
  if (isListChanging)
    changed.activeRuns = activeRuns?.map((listed) =>
      isRun(listed) ? { ...listed, ...waiting } : listed,
    );
  return changed;
}

/** The user has returned control of the bot's computer, and the run is queued again. */
export function takeoverReleased(
  snapshot: ThreadSnapshot,
  { botId, runId }: ThreadEvent,
  cursor: number,
): ThreadSnapshot {
  const { run, activeRuns } = snapshot;
  // A run that has since moved on to another status is left alone, so a late release can't queue
  // it again.
  const isWaiting = ({ id, status }: Run) => id === runId && status === 'waiting_takeover';
  const queued = (waiting: Run): Run =>
    isWaiting(waiting) ? { ...waiting, status: 'queued' } : waiting;
  const isListWaiting = activeRuns?.some(isWaiting);
  if (!(run && isWaiting(run)) && !isListWaiting) return withCursor(snapshot, cursor);
  // Likewise, the member becomes queued only if it still shows the takeover.
  const isMemberWaiting = (status?: string) => status === 'waiting_takeover';
  return {
    ...snapshot,
    cursor,
    run: run && queued(run),
    ...lists({
      members: withMemberStatus(snapshot.members, botId, 'queued', isMemberWaiting),
      activeRuns: isListWaiting ? activeRuns?.map(queued) : activeRuns,
    }),
  };
}

export function runEnded(
  snapshot: ThreadSnapshot,
  event: ThreadEvent,
  cursor: number,
): ThreadSnapshot {
  const { botId, runId } = event;
  const { run, activeRuns } = snapshot;
  const remaining = activeRuns?.filter(({ id }) => id !== runId);
  // Another run of the same bot gives the member its status; without one, the member becomes idle.
  const next = remaining?.find((other) => other.botId === botId);
  const isCurrent = run !== null && run.id === runId;
  const ended = isCurrent ? run : activeRuns?.find(({ id }) => id === runId);
  const error = runFailureError(event);
  let current = run;
  // A failed run moves to the foreground even if another was there, so that its error is visible.
  // With run r1 and activeRuns [r1, r2], a failure of r1 with an error leaves run r1 as failed and
  // activeRuns [r2]. If r1 completes instead, run becomes r2, or null if no run remains. The end
  // of r2 without an error leaves r1 in place.
  if (ended && error) current = { ...ended, status: 'failed', error };
  else if (isCurrent) current = remaining?.[0] ?? null;
  return {
    ...snapshot,
    cursor,
    messages: withoutProgress(snapshot, event),
    run: current,
    ...lists({
      members: withMemberStatus(snapshot.members, botId, next?.status ?? 'idle'),
      activeRuns: remaining,
    }),
  };
}
