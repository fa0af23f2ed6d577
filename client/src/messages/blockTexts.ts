/*
 * Turns message blocks into plain text for copying, previews, reply quotes and speech.
 * `textOfBlock` takes the row for the block's kind, then the function for the use, and
 * `joinBlockTexts` does this for a list of blocks in their order. A block without text for a use
 * gives undefined or an empty string, and both are dropped when joining.
 */
import { t } from '@wemblix/i18n';
import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { blocksToAgentHistoryText } from '../attachments/historyText';
import { messagingProviderLabel } from '../chatApps/providers';

type TextOf<Block> = (block: Block) => string | undefined;

/** The text of a block wherever it is not rendered as a card. */
interface BlockTexts<Block> {
  /** For selecting and copying: only what the sender said. */
  copied: TextOf<Block>;
  /** For previews, and for "Speak" in the menu of a message. */
  plain: TextOf<Block>;
  /** For the quote above a reply. */
  reply: TextOf<Block>;
  /** For new replies that are read aloud, and for calls. */
  spoken: TextOf<Block>;
}

const none = () => undefined;
const text = (block: { text: string }) => block.text;
const title = (block: { title: string }) => block.title;
const name = (block: { name: string }) => block.name;

const channelMessage = (block: BlockOfKind<'channel_message'>) =>
  `${block.fromLabel} (${messagingProviderLabel(block.provider, block.transport)}): ${block.text}`;

/**
 * `??` replaces only a missing name, so an empty one stays empty.
 */
const chart = (block: BlockOfKind<'chart'>) =>
  t('[chart: {name}]', { name: block.name ?? t('chart') });

const image = (block: BlockOfKind<'image'>) =>
  t('[image: {name}]', { name: block.name ?? t('attachment') });

/**
 * A size that is missing or 0 gives the form without bytes: "a.txt" with 12 becomes "[file: a.txt
 * (12 bytes)]", with 0 "[file: a.txt]".
 */
const file = ({ name = t('attachment'), size }: BlockOfKind<'file'>) =>
  size ? t('[file: {name} ({size} bytes)]', { name, size }) : t('[file: {name}]', { name });

/**
 * `||` also passes over an empty name, so the quote then falls back to the history text of this
 * one block.
 */
const attachmentName = (block: BlockOfKind<'image' | 'file'>) =>
  block.name || blocksToAgentHistoryText([block]);

const cloudAgent = (block: BlockOfKind<'cloud_agent'>) =>
  `${block.title}: ${block.status}${block.prUrl ? ` ${block.prUrl}` : ''}`;

/**
 * Takes the first that isn't empty: the result, then the progress, then the task. A finished
 * subagent thus shows its result even if progress is still set.
 */
const subagent = ({ name, result, progress, task }: BlockOfKind<'subagent'>) =>
  `${name ?? t('subagent')}: ${result || progress || task || ''}`;

/**
 * The status is checked before the result, so a result that is present while the subagent runs or
 * after it failed is not read aloud.
 */
function spokenSubagent({ name, task, status, result }: BlockOfKind<'subagent'>): string {
  if (status === 'running') return `${name} is working on ${task}`;
  if (status === 'failed') return `${name} failed`;
  return result || `${name} finished`;
}

/**
 * Every other status, "created" included, ends in the plain line with the bot's name.
 */
function childBot({ name, status }: BlockOfKind<'child_bot'>): string {
  if (status === 'archived') return t('Archived {name}', { name });
  if (status === 'deleted') return t('Deleted {name}', { name });
  return `${t('Bot')} ${name ?? ''}`;
}

/**
 * Counts above 1 are shown: "Read" with 3 and "Edit" with 1 become "Read ×3, Edit".
 */
const countedSteps = ({ steps }: BlockOfKind<'steps'>) =>
  steps.map(({ label, count }) => (count > 1 ? `${label} ×${count}` : label)).join(', ');

const steps = (block: BlockOfKind<'steps'>) => block.steps.map(({ label }) => label).join(', ');

/**
 * The items have two shapes, told apart by whether they have a `name`. An undone import gives an
 * empty string, so it has no quote.
 */
const setupItems = ({ undone, items }: BlockOfKind<'import_setup'>) =>
  undone ? '' : items.map((item) => ('name' in item ? item.name : item.title)).join(', ');

/**
 * Takes the separator first, so that one function serves two uses: the quote joins "k: v" pairs
 * with commas, speech with full stops.
 */
const cardLines = (separator: string) => (block: BlockOfKind<'card'>) =>
  block.lines.map(({ k, v }) => `${k}: ${v}`).join(separator);

/**
 * The mapped type demands a row for each kind in the schema and gives its functions that kind's
 * block. A new kind therefore fails the type check until it is decided what each use shows; `none`
 * leaves the block out of that use.
 */
const BLOCK_TEXTS: { [K in MessageBlock['kind']]: BlockTexts<BlockOfKind<K>> } = {
  text: { copied: text, plain: text, reply: text, spoken: text },
  progress: { copied: text, plain: text, reply: text, spoken: text },
  meta: { copied: none, plain: text, reply: text, spoken: text },
  chart: { copied: none, plain: chart, reply: name, spoken: none },
  image: { copied: none, plain: image, reply: attachmentName, spoken: none },
  file: { copied: none, plain: file, reply: attachmentName, spoken: none },
  page: {
    copied: none,
    plain: ({ title }) => t('[page: {title}]', { title }),
    reply: title,
    spoken: none,
  },
  subagent: {
    copied: none,
    plain: subagent,
    reply: ({ name, task }) => name || task,
    spoken: spokenSubagent,
  },
  child_bot: { copied: none, plain: childBot, reply: name, spoken: none },
  cloud_agent: { copied: none, plain: cloudAgent, reply: title, spoken: cloudAgent },
  ask: { copied: text, plain: text, reply: text, spoken: text },
  handoff: { copied: none, plain: text, reply: text, spoken: none },
  bot_message_sent: { copied: none, plain: text, reply: text, spoken: none },
  bot_message_received: { copied: none, plain: text, reply: text, spoken: none },
  channel_message: { copied: channelMessage, plain: channelMessage, reply: text, spoken: none },
  choice: { copied: none, plain: none, reply: ({ question }) => question, spoken: none },
  computer: { copied: none, plain: text, reply: text, spoken: text },
  app_connect: { copied: none, plain: none, reply: name, spoken: none },
  mcp_approval: { copied: none, plain: none, reply: name, spoken: none },
  voice_call: { copied: none, plain: none, reply: title, spoken: none },
  call_request: { copied: none, plain: none, reply: ({ reason }) => reason, spoken: none },
  steps: { copied: none, plain: countedSteps, reply: steps, spoken: none },
  import_setup: { copied: none, plain: none, reply: setupItems, spoken: none },
  card: { copied: none, plain: none, reply: cardLines(', '), spoken: cardLines('. ') },
  connect: { copied: none, plain: none, reply: name, spoken: none },
  skill_draft: { copied: none, plain: none, reply: name, spoken: none },
  mail_card: { copied: none, plain: none, reply: ({ subject }) => subject, spoken: none },
};

/** For kinds that only a newer server sends. */
const UNKNOWN_KIND: BlockTexts<MessageBlock> = {
  copied: none,
  // Only previews show an unknown kind, and only if it has a `text` field.
  plain: (block) => ('text' in block ? block.text : ''),
  reply: none,
  spoken: none,
};

/**
 * The keys are the same whatever the block type is, so `never` will do here.
 */
type TextUse = keyof BlockTexts<never>;

export function textOfBlock(block: MessageBlock, use: TextUse): string | undefined {
  // TypeScript can't relate the kind of the block to the type of its row.
  const texts: BlockTexts<never> = BLOCK_TEXTS[block.kind] ?? UNKNOWN_KIND;
  // The row was chosen by this block's own kind, so its functions accept the block; the cast only
  // satisfies the compiler.
  return texts[use](block as never);
}

/** Returns a line for each block that has a text. */
export const joinBlockTexts = (blocks: readonly MessageBlock[], use: TextUse): string =>
  blocks
    .map((block) => textOfBlock(block, use))
    .filter(Boolean)
    .join('\n');
