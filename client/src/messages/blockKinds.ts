import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';

/** Where a message draws a block. */
export type BlockPlace =
  /** In its text. */
  | 'text'
  /** With its attachments, below their caption. */
  | 'attachments'
  /** On a card between its texts, wherever it comes. */
  | 'apart'
  /** As a question, in place of the text. */
  | 'question'
  /** As a line in the middle of the column that tells of another message. */
  | 'event'
  /** On a card below the text. */
  | 'card'
  /** On a card below all others: the user connects an app, or allows a tool server. */
  | 'connection'
  | 'approval'
  /** Nowhere: the card of its call shows it. */
  | 'call'
  /** Nowhere: what the bot does, and what is left to set up, have places of their own. */
  | 'elsewhere'
  /** Nowhere on a phone. */
  | 'nowhere';

interface BlockTraits {
  place: BlockPlace;
  /** It is something that a bot says, and counts as such when it works for another bot. */
  isContent?: true;
  /** Two quick taps on it like the message. */
  takesLikes?: true;
  /** The bot goes on only when the user has done something here. */
  needsUser?: true;
  /** Left out when the message is read aloud. */
  isSilent?: true;
}

/** Each kind of block. A new one is drawn once it has its place here, and its card where it needs one. */
const BLOCK_KINDS = {
  text: { place: 'text', isContent: true, takesLikes: true },
  progress: { place: 'text' },
  meta: { place: 'text' },
  chart: { place: 'text', isContent: true, takesLikes: true, isSilent: true },
  image: { place: 'attachments', isContent: true, takesLikes: true, isSilent: true },
  file: { place: 'attachments', isContent: true, takesLikes: true, isSilent: true },
  page: { place: 'apart', isContent: true, takesLikes: true },
  subagent: { place: 'apart' },
  child_bot: { place: 'apart' },
  cloud_agent: { place: 'apart' },
  ask: { place: 'question', needsUser: true },
  handoff: { place: 'event' },
  bot_message_sent: { place: 'event' },
  bot_message_received: { place: 'event' },
  channel_message: { place: 'event' },
  choice: { place: 'card' },
  computer: { place: 'card', needsUser: true },
  app_connect: { place: 'connection', needsUser: true },
  mcp_approval: { place: 'approval', needsUser: true },
  voice_call: { place: 'call' },
  call_request: { place: 'call' },
  steps: { place: 'elsewhere' },
  import_setup: { place: 'elsewhere' },
  card: { place: 'nowhere' },
  connect: { place: 'nowhere' },
  skill_draft: { place: 'nowhere' },
  mail_card: { place: 'nowhere', isContent: true },
} as const satisfies Record<MessageBlock['kind'], BlockTraits>;

type Kind = MessageBlock['kind'];
type PlaceOf<K extends Kind> = (typeof BLOCK_KINDS)[K]['place'];
/** The blocks that are drawn in this place. */
export type BlockAt<Place extends BlockPlace> = BlockOfKind<
  { [K in Kind]: PlaceOf<K> extends Place ? K : never }[Kind]
>;
/** The blocks that are drawn on a card or a line of their own. */
export type CardBlock = BlockAt<
  'apart' | 'question' | 'event' | 'card' | 'connection' | 'approval'
>;

/** A newer server may know other kinds: of these the text is shown, if they have one. */
const UNKNOWN_KIND: BlockTraits = { place: 'text' };

export const blockTraits = ({ kind }: Pick<MessageBlock, 'kind'>): BlockTraits =>
  BLOCK_KINDS[kind] ?? UNKNOWN_KIND;

export const isBlockAt = <Place extends BlockPlace>(
  block: MessageBlock,
  ...places: readonly Place[]
): block is BlockAt<Place> => (places as readonly BlockPlace[]).includes(blockTraits(block).place);

/** Does the message only tell of another one? It then is a line in the middle of the column. */
export const isCenteredAgentEvent = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => isBlockAt(block, 'event'));

/** Is there something to press in the message? Two quick taps are then no reaction to it. */
export const messageHasInlineControls = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => isBlockAt(block, 'question', 'connection', 'approval'));
