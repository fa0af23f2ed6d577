/*
 * Turns stored blocks and new attachments into strings for a prompt, and finds the user message
 * that a run answers. Each block becomes one string, and empty ones are dropped before joining.
 * Notes on the open sale or video project are appended to the text they belong to, after a blank
 * line.
 */
import { isAttachmentImageMimeType } from '@wemblix/schema/artifacts';
import type { RunTrigger } from '@wemblix/schema/routines';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { truncatePlainText } from '../text/cutText';

// Converts messages to prompt text for a bot: the text itself, and notes in brackets for other
// content.

const VOICE_TRANSCRIPT_MAX_LENGTH = 4000;

/** Removes control characters other than tabs and line feeds, and truncates. */
export const normalizeVoiceTranscript = (text?: string): string =>
  truncatePlainText(
    (text ?? '').replace(/[^\P{Cc}\t\n]/gu, '').trim(),
    VOICE_TRANSCRIPT_MAX_LENGTH,
  );

export interface DescribedAttachment {
  name: string;
  mimeType: string;
  /** In bytes. */
  size: number;
  transcript?: string;
}

/**
 * Images get no note here. The transcript is inserted as passed, since cleaning and truncating it
 * is the separate job of normalizeVoiceTranscript.
 */
export function promptTextForAttachments(
  text: string | undefined,
  attachments: readonly DescribedAttachment[],
): string {
  const notes = attachments
    .filter(({ mimeType }) => !isAttachmentImageMimeType(mimeType))
    .map(({ name, mimeType, size, transcript }) => {
      // Quoting as JSON escapes quotes and line breaks, so a file name can't end its own
      // quotation: b".wav becomes "b\".wav".
      const note = `User attached file ${JSON.stringify(name)} (${mimeType}, ${size} bytes).`;
      return transcript ? `${note}\n[voice note transcript: ${transcript}]` : note;
    });
  // Blank text is dropped along with its separator. With only images and no text nothing would
  // remain, so a fixed sentence keeps the prompt from being empty.
  return [text?.trim(), ...notes].filter(Boolean).join('\n\n') || 'See attached files.';
}

const noProjectOpen =
  'The project library is visible or the editor is closed. For an edit without a named project, ask which project to open.';
const openProject = (timelineId: string) =>
  `The current project is the one represented by Drive timeline artifact ${timelineId}. Its latest revision is the one to work on, even when a copy on your computer differs, so never ask which to use: read it before editing, and open it with video_timeline_open and savePath before changing or rendering its files. Keep other projects untouched.`;

/** Appends which video project the user had open. Null means none; undefined appends nothing. */
export const withVisibleVideoTimeline = (text: string, timelineId?: string | null): string =>
  timelineId === undefined
    ? text
    : `${text}\n\n[Video workspace: ${timelineId === null ? noProjectOpen : openProject(timelineId)}]`;

export const withVisibleSale = (text: string, saleId?: string): string =>
  saleId
    ? `${text}\n\n[Sales viewer reference: contactProductId=${saleId}. Resolve it through the assigned connector if the user refers to this sale. The current request takes precedence.]`
    : text;

/**
 * Keyed by the status of a call_request block, and worded to follow the reason after a semicolon.
 * A new status needs an entry, or the note would say "undefined".
 */
const CALL_OUTCOMES = {
  ringing: 'still ringing',
  answered: 'the user answered',
  declined: 'the user declined it',
  missed: 'the user did not answer',
};

/**
 * Blocks without any text, such as steps, yield an empty string and leave no blank line.
 */
export const blocksToAgentHistoryText = (blocks: readonly MessageBlock[]): string =>
  blocks.map(historyText).filter(Boolean).join('\n');

function historyText(block: MessageBlock): string {
  switch (block.kind) {
    case 'text':
      // The sale note comes before the video note, because the outer call appends last.
      return withVisibleVideoTimeline(
        withVisibleSale(block.text, block.visibleSaleId),
        block.visibleVideoTimelineId,
      );
    case 'chart':
    case 'image':
      return `[${block.kind}: ${block.name}]`;
    case 'page':
      return `[page: ${block.title} (pageId ${block.pageId}, version ${block.version})]`;
    // The recipients are left out if the list is missing or empty.
    case 'mail_card': {
      const to = block.to?.length ? ` -> ${block.to.join(', ')}` : '';
      const what = block.mode === 'draft' ? 'email draft' : 'email read';
      return `[${what}: ${block.subject}${to}]\n${block.bodyText}`;
    }
    case 'file':
      return `[file: ${block.name} (${block.mimeType}, ${block.size} bytes)]`;
    case 'bot_message_received':
      return `[from ${block.fromBotName}] ${block.text}`;
    case 'bot_message_sent':
      return `[to ${block.toBotName}] ${block.text}`;
    case 'handoff':
      return `[handoff ${block.fromBotId} -> ${block.toBotId}] ${block.text}`;
    case 'ask': {
      const { text, status, answer, actions } = block;
      if (status !== 'answered' || !answer) return text;
      // The answer can be the id of an action or free text. The id "yes" becomes its label "Yes,
      // go", while "Later" matches no action and is shown unchanged.
      return `${text}\nAnswer: ${actions?.find(({ id }) => id === answer)?.label ?? answer}`;
    }
    case 'call_request': {
      // The opening is added only for an answered call; for the others the outcome is all that is
      // noted.
      const note = `[you called the user about: ${block.reason}; ${CALL_OUTCOMES[block.status]}]`;
      return block.status === 'answered' ? `${note}\n${block.opening}` : note;
    }
    // Covers the remaining kinds: those with a text, such as meta, show it, and the rest yield
    // nothing. A new kind without a text is thus silently left out of the prompt until it gets a
    // case.
    default:
      return 'text' in block ? block.text : '';
  }
}

/**
 * Other triggers, such as a routine, have no user message to look for.
 */
const STARTED_BY_USER: readonly RunTrigger[] = ['user', 'messaging', 'reaction'];

/** Undefined if the run was not started by a user message. */
export function userTurnMessageForRun<Message extends Pick<ThreadMessage, 'id' | 'role' | 'runId'>>(
  trigger: RunTrigger,
  runId: string,
  messages: readonly Message[],
  messageId?: string,
): Message | undefined {
  if (!STARTED_BY_USER.includes(trigger)) return undefined;
  // With a message id the run id is ignored, so a message from another run can be found. Otherwise
  // the first user message of the run is returned, or undefined if there is none.
  return messages.find(
    (message) =>
      message.role === 'user' && (messageId ? message.id === messageId : message.runId === runId),
  );
}
