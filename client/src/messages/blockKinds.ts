import type { BlockOfKind, MessageBlock } from '@wemblix/schema/thread';

/** Where a message renders a block. */
export type BlockPlace =
  /** In its text. */
  | 'text'
  /** With its attachments, below their caption. */
  | 'attachments'
  /** On a card of its own, between the texts around it. */
  | 'apart'
  /** As a question, which replaces the text. */
  | 'question'
  /** As a centered line about another message. */
  | 'event'
  /** On a card below the text. */
  | 'card'
  /** On a card below all others, where the user connects an app or approves a tool server. */
  | 'connection'
  | 'approval'
  /** Not by itself: it is part of the card of its call. */
  | 'call'
  /** Not in the message: activity and open setup steps are shown in other places. */
  | 'elsewhere'
  /** Not on a phone. */
  | 'nowhere';

interface BlockTraits {
  place: BlockPlace;
  /** Something that the bot says, as opposed to activity. */
  isContent?: true;
  /** A double tap on it likes the message. */
  takesLikes?: true;
  /** The run waits until the user acts on it. */
  needsUser?: true;
  /** Skipped when the message is read aloud. */
  isSilent?: true;
}

/** How each kind of block is rendered. What it says as plain text is in `blockTexts`. */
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
/** The blocks that are rendered at a place. */
export type BlockAt<Place extends BlockPlace> = BlockOfKind<
  { [K in Kind]: PlaceOf<K> extends Place ? K : never }[Kind]
>;
/** The blocks that are rendered on a card or a line of their own. */
export type CardBlock = BlockAt<
  'apart' | 'question' | 'event' | 'card' | 'connection' | 'approval'
>;

/** For kinds that only a newer server sends: their text is rendered, if they have one. */
const UNKNOWN_KIND: BlockTraits = { place: 'text' };

export const blockTraits = ({ kind }: Pick<MessageBlock, 'kind'>): BlockTraits =>
  BLOCK_KINDS[kind] ?? UNKNOWN_KIND;

export const isBlockAt = <Place extends BlockPlace>(
  block: MessageBlock,
  ...places: readonly Place[]
): block is BlockAt<Place> => (places as readonly BlockPlace[]).includes(blockTraits(block).place);

/** Whether the message is rendered as a centered line about another message. */
export const isCenteredAgentEvent = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => isBlockAt(block, 'event'));

/** Whether the message has buttons or fields. Double taps on it are then no reaction. */
export const messageHasInlineControls = (blocks: readonly MessageBlock[]): boolean =>
  blocks.some((block) => isBlockAt(block, 'question', 'connection', 'approval'));
