import type { Translate } from '@wemblix/i18n';
import type { AskBlock } from '@wemblix/schema/thread';
import { CARD_TITLE_ESCAPED_CHARACTERS } from '../approvals/askBlocks';
import { limitStackedMarks } from '../text/stackedMarks';
import { acceptsInstructions, askAnswerText } from './askAnswers';

// Labels of a question's buttons, and of its answer. Bots word their own questions; the labels of
// approvals are translated here.

type AskAction = NonNullable<AskBlock['actions']>[number];

const SPACE_WIDE_LABELS = ['Allow in this space', 'Allow for this chat'];
const PAID_IMAGES_LABEL = 'Always allow paid images';

const isSpaceWide = ({ label }: AskAction) => SPACE_WIDE_LABELS.includes(label);

/** Whether an approval applies to the whole space. */
export const allowsSpace = (actions: readonly AskAction[] | undefined): boolean =>
  actions?.some(isSpaceWide) ?? false;

interface AskLabelOptions {
  /** The question asks for permission to run a tool. */
  approval: boolean;
  /** The site that the action concerns. */
  site?: string;
}

export function askActionLabel(
  action: AskAction,
  { approval, site }: AskLabelOptions,
  t: Translate,
): string {
  const { id, label, outcome } = action;
  if (!approval) return label;
  if (outcome === 'created') return t('Create space');
  if (outcome === 'cancelled') return t('Cancel');
  // An outcome added by a newer server.
  if (outcome) return label;
  switch (id) {
    case 'allow':
      return t(isSpaceWide(action) ? 'Allow in this space' : 'Allow once');
    case 'always':
      if (site) return t('Always allow {site}', { site });
      return t(label === PAID_IMAGES_LABEL ? PAID_IMAGES_LABEL : 'Always allow this tool');
    case 'deny':
      return t('Deny');
    default:
      return label;
  }
}

export function answeredAskLabel(ask: AskBlock, approval: boolean, t: Translate): string {
  const { answer, actions } = ask;
  if (!answer) return t('Answered');
  if (ask.instructionUpdate && answer === 'deny') return t('Dismissed');
  if (acceptsInstructions(ask)) return t('Allowed once');
  const outcome = approval ? actions?.find(({ id }) => id === answer)?.outcome : undefined;
  if (outcome === 'created') return t('Created');
  if (outcome === 'cancelled') return t('Cancelled');
  if (approval && !outcome) {
    if (answer === 'allow')
      return t(allowsSpace(actions) ? 'Allowed in this space' : 'Allowed once');
    if (answer === 'always') return t('Always allowed');
    if (answer === 'deny') return t('Denied');
  }
  return t('Answered: {answer}', { answer: askAnswerText(ask) });
}

const ESCAPED = new RegExp(String.raw`\\(${CARD_TITLE_ESCAPED_CHARACTERS.source})`, 'g');

/** Removes the backslashes from a title: the server escapes its markdown characters. */
export const plainAskTitle = (title: string): string =>
  limitStackedMarks(title.replace(ESCAPED, '$1'));
