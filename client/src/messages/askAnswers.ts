import type { Run } from '@wemblix/schema/routines';
import type { AskBlock, MessageBlock, ThreadSnapshot } from '@wemblix/schema/thread';
import { isSecretAskBlock } from '../approvals/askBlocks';

interface AskAction {
  id: string;
  label: string;
}
type AskActions<Action> = readonly Action[] | null | undefined;

/** The choices that the user picked, and the text of the "other" field. */
export interface AskSelection {
  choices?: readonly string[];
  other?: string;
}

/** The fields of an answer request. */
export interface AskAnswerFields {
  answer: string;
  choices?: string[];
  other?: string;
}

type AskThread = Pick<ThreadSnapshot, 'messages' | 'run' | 'activeRuns'>;

function waitingAskMessageIds(
  { messages, run, activeRuns }: AskThread,
  acceptsRun: (run: Run) => boolean,
  isWanted: (block: MessageBlock) => block is AskBlock,
): Set<string> {
  const runs = activeRuns ?? (run ? [run] : []);
  const waiting = runs.filter((each) => each.status === 'waiting_input' && acceptsRun(each));
  const runIds = new Set<string | undefined>(waiting.map(({ id }) => id));
  const asking = messages.filter(
    ({ runId, blocks }) =>
      runIds.has(runId) && blocks.some((block) => isWanted(block) && block.status !== 'answered'),
  );
  return new Set(asking.map(({ id }) => id));
}

/** The messages with a question that an active run is waiting for. */
export const answerableAskMessageIds = (thread: AskThread | null | undefined): Set<string> =>
  thread
    ? waitingAskMessageIds(
        thread,
        () => true,
        (block) => block.kind === 'ask',
      )
    : new Set();

/** The messages with a request for a secret that this user may dismiss. */
export const dismissableAskMessageIds = (
  thread: AskThread | null | undefined,
  userId: string | null | undefined,
): Set<string> =>
  thread && userId
    ? waitingAskMessageIds(thread, (run) => run.userId === userId, isSecretAskBlock)
    : new Set();

/** Finds the action whose id or label equals the text. */
export function resolveAskChoice<Action extends AskAction>(
  text: string,
  actions: AskActions<Action>,
): Action | undefined {
  const wanted = text.trim();
  if (!wanted) return undefined;
  return (
    actions?.find(({ id }) => id === wanted) ??
    actions?.find(({ label }) => label.trim().toLowerCase() === wanted.toLowerCase())
  );
}

export const selectedAskActionLabel = (text: string, actions: AskActions<AskAction>): string =>
  resolveAskChoice(text, actions)?.label ?? text;

export const hasAskSelection = ({ choices, other }: AskSelection): boolean =>
  Boolean(choices?.length || other?.trim());

/** Returns the chosen actions in the order offered; undefined if one is no longer offered. */
export function resolveAskSelection<Action extends AskAction>(
  { choices = [], other }: AskSelection,
  actions: AskActions<Action>,
): { choices: Action[]; other?: string } | undefined {
  const offered = actions ?? [];
  if (!choices.every((choice) => offered.some(({ id }) => id === choice))) return undefined;
  const chosen = offered.filter(({ id }) => choices.includes(id));
  const written = other?.trim();
  if (!chosen.length && !written) return undefined;
  return { choices: chosen, ...(written && { other: written }) };
}

export const askAnswerSummary = (labels: readonly string[], other?: string): string =>
  [...labels, other].filter(Boolean).join(', ');

export function askAnswerFields(
  selection: AskSelection,
  actions: AskActions<AskAction>,
): AskAnswerFields | undefined {
  const resolved = resolveAskSelection(selection, actions);
  if (!resolved) return undefined;
  const { choices, other } = resolved;
  const [only, ...more] = choices;
  if (only && !more.length && !other) return { answer: only.id };
  return {
    answer: askAnswerSummary(
      choices.map(({ label }) => label),
      other,
    ),
    ...(only && { choices: choices.map(({ id }) => id) }),
    ...(other && { other }),
  };
}

type AnsweredAsk = Pick<AskBlock, 'answer' | 'choices' | 'other' | 'actions'>;

/** The selection of an answered question. */
export function askAnswerSelection(block: AnsweredAsk): AskSelection & { choices: string[] } {
  const { answer = '', choices = [], other, actions } = block;
  if (hasAskSelection(block)) return { choices: [...choices], ...(other && { other }) };
  const choice = resolveAskChoice(answer, actions);
  return { choices: choice ? [choice.id] : [] };
}

/** The answer to a question, with the labels of its buttons. */
export function askAnswerText(block: AnsweredAsk): string {
  const { answer = '', choices = [], other, actions } = block;
  if (!hasAskSelection(block)) return selectedAskActionLabel(answer, actions);
  const labels = choices.map((choice) => actions?.find(({ id }) => id === choice)?.label ?? '');
  return askAnswerSummary(labels, other);
}

/** Whether an answer accepts proposed instructions. Text typed in the chat never does. */
export const acceptsInstructions = ({ instructionUpdate, answer = '' }: AskBlock): boolean =>
  Boolean(instructionUpdate) && (answer === 'allow' || /^\{\s*"instructions"/.test(answer));

// The answer as a prompt to the bot. Such prompts are also shown to users, in lists of activity.
const CHOICE_MARKER = 'Selected choice ';
const OTHER_MARKER = 'Other (written by the user): ';
const RECORDED_CHOICE =
  /Selected choice [^\s:]+(?::\s*(?!Selected choice )(.+?)(?=Selected choice |$))?/gm;

export const choiceAnswerPrompt = (choices: readonly AskAction[], other?: string): string =>
  [
    ...choices.map(({ id, label }) => `${CHOICE_MARKER}${id}: ${label}`),
    ...(other ? [`${OTHER_MARKER}${other}`] : []),
  ].join('\n');

/** Makes a recorded answer readable. `present` formats the label of a choice, if it has one. */
export function presentChoicePrompt(
  text: string,
  present: (label: string | undefined) => string,
): string {
  if (!text.includes(CHOICE_MARKER) && !text.includes(OTHER_MARKER)) return text;
  return text.replaceAll(OTHER_MARKER, '').replace(RECORDED_CHOICE, (_, label: string = '') => {
    const spaceAfter = label.slice(label.trimEnd().length);
    return present(label.trim() || undefined) + spaceAfter;
  });
}
