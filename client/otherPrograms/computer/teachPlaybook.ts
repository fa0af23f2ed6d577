// Converts a recorded demonstration on a bot's computer into a playbook for the bot.
import type { SkillPlaybook, TeachRecordingEvent, TeachSnapshot } from '@wemblix/schema/skills';
import { literalPattern } from '../../src/text';

const REDACTED = '[redacted input]';
/**
 * Looks for keywords anywhere in the text, so one match hides all of it: "API_KEY=1" is replaced
 * as a whole.
 */
const isSensitive = (text: string) => /password|secret|token|api[_-]?key/i.test(text.trim());
const withoutSecrets = (text: string) => (isSensitive(text) ? REDACTED : text);

/**
 * The copy keeps the `sensitive` flag, which is what lets the step builder still write a redacted
 * step for a key event that has no key left.
 */
export function sanitizeTeachRecordingEvent(event: TeachRecordingEvent): TeachRecordingEvent {
  if (!event.sensitive) return event;
  const { key: _key, text: _text, ...harmless } = event;
  return harmless;
}

export const scrollDirection = (value: unknown): 'up' | 'down' | 'left' | 'right' =>
  value === 'up' || value === 'left' || value === 'right' ? value : 'down';

interface Point {
  x: number;
  y: number;
}
const at = ({ x, y }: Point) => `(${x}, ${y})`;
/** A press that is released at least this far from its start is a drag. */
const DRAG_DISTANCE = 8;

/** Collects steps. Events that belong together, such as typed letters, become one step. */
function createSteps() {
  // Finished steps are in recording order. The three variables below hold input that is still
  // open, and at most one of them is in use at a time, because each kind of event closes the
  // others before it opens its own.
  const steps: string[] = [];
  let typed = '';
  // Only the fact that something was typed is stored, so neither the keys nor their number reach
  // the playbook.
  let hasSecret = false;
  let press: { button: string; start: Point; end: Point } | undefined;

  // JSON quoting escapes quotes and line breaks, which keeps a step on one line.
  const addTyping = (text: string) => steps.push(`Type ${JSON.stringify(text)}.`);
  const endText = () => {
    // The check runs on the joined text, since single letters could never match a keyword.
    if (typed) addTyping(withoutSecrets(typed));
    typed = '';
  };
  const endSecret = () => {
    if (hasSecret) addTyping(REDACTED);
    hasSecret = false;
  };
  const endInput = () => {
    endText();
    endSecret();
  };
  const endPress = () => {
    if (!press) return;
    const { button, start, end } = press;
    // Cleared here so that a later call, for example from `finish`, doesn't add the same press
    // twice.
    press = undefined;
    // Only the start and the last known position count: a pointer that moves away and comes back
    // is a click, reported where it was pressed.
    const isDrag = Math.hypot(end.x - start.x, end.y - start.y) >= DRAG_DISTANCE;
    steps.push(
      isDrag
        ? `Drag ${button} button from ${at(start)} to ${at(end)}.`
        : `Click ${button} button at ${at(start)}.`,
    );
  };

  function addKey({ key, sensitive }: TeachRecordingEvent) {
    // An event without a key is skipped before anything is closed, so it doesn't split typed text.
    if (!sensitive && !key) return;
    endPress();
    if (sensitive) {
      // Moving between normal and sensitive keys closes the other kind, so "a", a sensitive key
      // and "b" become three steps in that order.
      endText();
      hasSecret = true;
    } else if (key!.length === 1) {
      endSecret();
      typed += key;
    } else {
      endInput();
      steps.push(`Press key: ${key}.`);
    }
  }
  function addPointer({ type = 'click', button = 'left', x = 0, y = 0 }: TeachRecordingEvent) {
    const point = { x, y };
    if (type === 'down') {
      // A press whose release wasn't recorded becomes a step of its own before the new one starts.
      endPress();
      press = { button, start: point, end: point };
    } else if (type === 'move') {
      // Moves during a press only update its end, so a long drag doesn't produce a step for each
      // move.
      if (press) press.end = point;
      else steps.push(`Move pointer to ${at(point)}.`);
    } else if (type === 'up' && press) {
      press.end = point;
      endPress();
    } else if (type === 'up') steps.push(`Release ${button} button at ${at(point)}.`);
    else {
      endPress();
      // Types other than "click" are used as the verb of the step as they stand.
      steps.push(`${type === 'click' ? 'Click' : type} ${button} button at ${at(point)}.`);
    }
  }
  function addScroll({ type, text = '3', x, y }: TeachRecordingEvent) {
    // The amount arrives as text. Values that aren't numbers, or are 1 or less, leave out the
    // count.
    const count = Number(text);
    const times = Number.isFinite(count) && count > 1 ? ` ${count} times` : '';
    const place = x === undefined || y === undefined ? '' : ` at ${at({ x, y })}`;
    steps.push(`Scroll ${scrollDirection(type)}${times}${place}.`);
  }

  return {
    add(event: TeachRecordingEvent) {
      if (event.kind === 'key') return addKey(event);
      // Keys are handled above because `addKey` decides itself whether the text goes on. Every
      // other event ends it, even a kind that adds no step.
      endInput();
      if (event.kind === 'pointer') return addPointer(event);
      // Pointer events have returned by now, since they may continue the press.
      endPress();
      if (event.kind === 'scroll') return addScroll(event);
      if (event.kind !== 'clipboard') return;
      // The flag hides the text whatever it says; otherwise the keywords decide. An empty paste
      // adds no step.
      const pasted = event.sensitive ? REDACTED : withoutSecrets(event.text ?? '');
      if (pasted) steps.push(`Paste or type: ${pasted}.`);
    },
    // Must be called once after the last event, or input that is still open is lost.
    finish() {
      endInput();
      endPress();
      return steps;
    },
  };
}

export function buildPlaybookFromRecording(
  goalText: string,
  events: readonly TeachRecordingEvent[],
  snapshots: readonly TeachSnapshot[] = [],
): SkillPlaybook {
  const goal = goalText.trim();
  const recorded = createSteps();
  for (const event of events) recorded.add(event);
  const steps = recorded.finish();
  // Only the last snapshot counts. If there is none, or it has no summary, the general check below
  // is used, even if earlier snapshots have one.
  const outcome = snapshots.at(-1)?.summary;
  return {
    whenToUse: goal || 'When the user asks to repeat the demonstrated task.',
    inputs: goal ? [goal] : [],
    steps: steps.length
      ? steps
      : ['Repeat the demonstrated workflow using the same navigation pattern.'],
    howToCheck: outcome
      ? `The final screen should match: ${outcome}.`
      : "Confirm the outcome matches the user's goal before reporting success.",
    whatToReturn: 'A short summary of what was completed and where outputs were saved.',
    approvalBoundaries:
      'Do not send messages, spend money, publish content, or delete data without explicit user approval.',
    failureHandling:
      'If a step fails or the expected screen is not visible, stop and ask the user before retrying.',
  };
}

const RUN_PROMPT = 'Run taught skill:';
const MIN_NAME_LENGTH = 3;

/** Whether a prompt asks to run a skill by its name. */
export function promptInvokesSkill(prompt: string, skillName: string): boolean {
  const text = prompt.toLowerCase();
  const name = skillName.trim().toLowerCase();
  // Very short names would match by chance. Prompts from `formatSkillRunPrompt` start with this
  // text and already contain the steps, so they don't count as a request.
  if (name.length < MIN_NAME_LENGTH || text.startsWith(RUN_PROMPT.toLowerCase())) return false;
  if (!/\b(?:run|use|do|repeat|perform|execute)\b/.test(text)) return false;
  // `\b` would fail for names that start or end with a symbol, such as "c++ (new)". These checks
  // only demand that no letter or digit touches the name.
  return new RegExp(`(?<![\\p{L}\\p{Nd}])${literalPattern(name)}(?![\\p{L}\\p{Nd}])`, 'u').test(
    text,
  );
}

/** The prompt that makes a bot run a skill. */
export function formatSkillRunPrompt(
  skillName: string,
  playbook: SkillPlaybook,
  isTest = false,
): string {
  const lines = [
    `${RUN_PROMPT} ${skillName}`,
    isTest && 'This is a safe test run. Do not send, spend, delete, or publish anything.',
    `When to use: ${playbook.whenToUse}`,
    playbook.inputs.length > 0 && `Inputs: ${playbook.inputs.join('; ')}`,
    'Steps:',
    ...playbook.steps.map((step, index) => `${index + 1}. ${step}`),
    `How to check: ${playbook.howToCheck}`,
    `Return: ${playbook.whatToReturn}`,
    `Approval boundaries: ${playbook.approvalBoundaries}`,
    `Failure handling: ${playbook.failureHandling}`,
  ];
  // Removes just the optional lines whose condition was false; an empty text would stay.
  return lines.filter((line) => line !== false).join('\n');
}
