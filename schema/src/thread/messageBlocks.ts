/*
 * Defines the parts that make up a message, as one schema per kind. MessageBlock joins them into a
 * variant that picks the schema by `kind`, so a new block must be added to that list, and a block
 * of an unknown kind is refused. Most state is kept in the blocks themselves, as status fields or
 * optional answers. The schemas rarely tie such fields together, so readers must handle
 * combinations that look incomplete.
 */
import * as v from 'valibot';
import { PAGE_TITLE_MAX_LENGTH } from '../artifacts/pages';
import { AgentImportSetupItemSchema } from '../bots/agentImport';
import { BotSettingsValuesSchema } from '../bots/botSettings';
import { IMAGE_REQUEST_MAX_IMAGES, ImageRequestSchema } from '../creative/imageRequest';
import { McpTransportSchema } from '../integrations/mcpTransport';
import { Id, listOf, rules, text, utcDateTime, wholeNumber } from '../shared/fields';
import { SkillPlaybookSchema } from '../skills/taughtSkill';
import { botSecretDestinationSchema, OneTimeCodeTarget } from '../vault/secretDestination';
import { LoginRecovery } from '../vault/vaultItems';
import { LoginFieldLabels } from '../vault/vaultValues';

/** Maximum number of rows in a chart, counted over all of its data. */
export const MAX_CHART_DATA_ROWS = 5000;
/** Maximum length of a free answer in addition to the choices. */
export const ASK_OTHER_MAX_LENGTH = 500;
/** Maximum number of selected choices. */
export const ASK_CHOICE_LIMIT = 16;

/** Purpose of a message between bots. */
export const BotMessageIntent = v.picklist(['request', 'result', 'question', 'status', 'fyi']);
export type BotMessageIntent = v.InferInput<typeof BotMessageIntent>;

/** Id of the sale that was open on the user's screen. */
export const SalesStatementId = v.pipe(v.string(), v.regex(/^[\w-]{1,120}$/));
export type SalesStatementId = v.InferInput<typeof SalesStatementId>;

/** Id of the video timeline that was open on the user's screen. */
export const VideoTimelineArtifactId = v.pipe(v.string(), v.regex(/^[\w-]{1,128}$/));
export type VideoTimelineArtifactId = v.InferInput<typeof VideoTimelineArtifactId>;

/** Type of a requested secret. */
export const SecretAskPurpose = v.picklist(['otp', 'password', 'api_key']);
export type SecretAskPurpose = v.InferInput<typeof SecretAskPurpose>;

/** A question of a bot to the user, with the answer once it is given. */
export const AskBlockSchema = v.object({
  kind: v.literal('ask'),
  text: v.string(),
  /** Id of an external effect that requires approval. If present, the question is an approval. */
  approvalEffectId: v.optional(Id),
  instructionUpdate: v.optional(
    v.object({
      botId: Id,
      before: v.string(),
      after: v.string(),
      reason: v.string(),
      undoVersionId: v.optional(Id),
    }),
  ),
  settingsUpdate: v.optional(
    v.object({ botId: Id, before: BotSettingsValuesSchema, after: BotSettingsValuesSchema }),
  ),
  detail: v.optional(v.string()),
  detailFormat: v.optional(v.picklist(['text', 'code'])),
  imageRequest: v.optional(ImageRequestSchema),
  imageBrief: v.optional(v.picklist(['requested', 'answered'])),
  /** "secret" masks the input. */
  input: v.optional(v.picklist(['text', 'secret'])),
  purpose: v.optional(SecretAskPurpose),
  /** Where to store a secret answer. */
  credential: v.optional(botSecretDestinationSchema({ allowPrivateHttpOrigin: true })),
  oneTimeCode: v.optional(OneTimeCodeTarget),
  /** The saved login that is replaced by the answer. */
  replaces: v.optional(
    v.object({ id: text(0, 64), origin: text(0, 2048), updatedAt: v.optional(utcDateTime) }),
  ),
  loginFields: v.optional(LoginFieldLabels),
  loginRecovery: v.optional(LoginRecovery),
  site: v.optional(v.string()),
  status: v.optional(v.picklist(['pending', 'answered'])),
  answer: v.optional(v.string()),
  choices: v.optional(v.array(v.string())),
  other: v.optional(v.string()),
  dismissed: v.optional(v.literal(true)),
  /** False if the login was used without being saved. */
  remembered: v.optional(v.literal(false)),
  actions: v.optional(
    v.array(
      v.object({
        id: v.string(),
        label: v.string(),
        outcome: v.optional(v.picklist(['created', 'cancelled'])),
        voiceId: v.optional(text(1, 120)),
      }),
    ),
  ),
});
/**
 * Only `kind` and `text` are required, so code that reads a question must cope with a missing
 * status, answer or list of choices. `dismissed` is either true or absent, and `remembered` is
 * either false or absent; the opposite values are refused.
 */
export type AskBlock = v.InferInput<typeof AskBlockSchema>;

/**
 * Counts from 1, so the first image has index 1. ImageVersion uses this range for both numbers and
 * then compares them: index 2 of 2 passes, 3 of 2 is refused.
 */
const ImageNumber = wholeNumber(1, IMAGE_REQUEST_MAX_IMAGES);
/** Index of a generated image that the text refers to. */
const ImageVersion = v.pipe(
  v.object({ index: ImageNumber, total: ImageNumber }),
  v.check(({ index, total }) => index <= total, 'Expected an index within the total'),
);

/**
 * `pinnedToChat` can be true or absent, but not false. To unpin a text, the key has to be removed.
 */
const TextBlock = v.object({
  kind: v.literal('text'),
  text: v.string(),
  imageVersion: v.optional(ImageVersion),
  visibleSaleId: v.optional(SalesStatementId),
  /** Null if the editor shows its library or is closed, absent outside of the video workspace. */
  visibleVideoTimelineId: v.nullish(VideoTimelineArtifactId),
  pinnedToChat: v.optional(v.literal(true)),
});

/**
 * An array instead of a record keeps the order of the lines and allows several with the same `k`.
 */
const CardBlock = v.object({
  kind: v.literal('card'),
  lines: v.array(v.object({ k: v.string(), v: v.string() })),
});

/**
 * `answerId` is absent as long as there is no answer. It isn't compared with the ids in `options`,
 * so a lookup may find nothing.
 */
const ChoiceBlock = v.object({
  kind: v.literal('choice'),
  question: v.string(),
  subtitle: v.optional(v.string()),
  options: v.array(v.object({ id: v.string(), letter: v.string(), label: v.string() })),
  answerId: v.optional(v.string()),
});

/**
 * `logo` may be null but the key must be present, unlike `connectorId`, which may be left out.
 */
const AppConnectBlock = v.object({
  kind: v.literal('app_connect'),
  connectorId: v.optional(v.string()),
  provider: v.string(),
  name: v.string(),
  description: v.string(),
  logo: v.nullable(v.string()),
  status: v.picklist(['pending', 'connected']),
});

const ConnectBlock = v.object({
  kind: v.literal('connect'),
  name: v.string(),
  initial: v.string(),
  color: v.string(),
  status: v.picklist(['pending', 'connected']),
});

/**
 * `state` is free text instead of a picklist, so new states parse without a change here, and a
 * reader needs a fallback for unknown ones.
 */
const ComputerBlock = v.object({
  kind: v.literal('computer'),
  state: v.string(),
  text: v.string(),
});

/**
 * `callId` is optional here but required in a call request, so a voice call can't always be
 * matched to a request by id.
 */
const VoiceCallBlock = v.object({
  kind: v.literal('voice_call'),
  callId: v.optional(v.string()),
  title: v.string(),
  farewell: v.string(),
  durationSeconds: v.optional(wholeNumber(0)),
});

/**
 * The status is stored, not derived: a block can still say "ringing" after `expiresAt` has passed.
 * That time is a plain string and isn't checked to be a date.
 */
const CallRequestBlock = v.object({
  kind: v.literal('call_request'),
  callId: v.string(),
  reason: v.string(),
  opening: v.string(),
  status: v.picklist(['ringing', 'answered', 'declined', 'missed']),
  expiresAt: v.string(),
  durationSeconds: v.optional(wholeNumber(0)),
});

const MetaBlock = v.object({ kind: v.literal('meta'), text: v.string() });

/**
 * `activity` is a marker that is true or absent. `pendingToolNames` may also be an empty list,
 * which differs from a missing one.
 */
const ProgressBlock = v.object({
  kind: v.literal('progress'),
  text: v.string(),
  activity: v.optional(v.literal(true)),
  pendingToolNames: v.optional(v.array(v.string())),
});

/**
 * `count` starts at 1, so a step that didn't happen must be left out instead of being listed with
 * 0. The list of steps itself may be empty.
 */
const StepsBlock = v.object({
  kind: v.literal('steps'),
  steps: v.array(
    v.object({ label: v.string(), count: wholeNumber(1), note: v.optional(v.string()) }),
  ),
  durationMs: v.optional(wholeNumber(0)),
});

/**
 * `progress` and `result` don't depend on the status: a completed block without a result and a
 * failed one with a result are both valid.
 */
const SubagentBlock = v.object({
  kind: v.literal('subagent'),
  agentId: v.string(),
  name: v.string(),
  task: v.string(),
  status: v.picklist(['running', 'completed', 'failed']),
  progress: v.optional(v.string()),
  result: v.optional(v.string()),
});

/**
 * The block holds its own copy of the name, so it can be displayed without looking up a bot that
 * has been deleted.
 */
const ChildBotBlock = v.object({
  kind: v.literal('child_bot'),
  botId: v.string(),
  name: v.string(),
  status: v.picklist(['created', 'archived', 'deleted']),
});

/**
 * `url` is required in every status, while `branch` and `prUrl` may be missing even when the agent
 * has finished.
 */
const CloudAgentBlock = v.object({
  kind: v.literal('cloud_agent'),
  agentId: v.string(),
  title: v.string(),
  status: v.picklist(['running', 'finished', 'failed', 'cancelled', 'expired']),
  url: v.string(),
  branch: v.optional(v.string()),
  prUrl: v.optional(v.string()),
  latestRunId: v.optional(v.string()),
});

/**
 * The whole playbook is embedded and validated with the block, so an invalid playbook makes the
 * message that contains it invalid too.
 */
const SkillDraftBlock = v.object({
  kind: v.literal('skill_draft'),
  skillId: Id,
  name: v.string(),
  goal: v.string(),
  playbook: SkillPlaybookSchema,
  status: v.picklist(['draft', 'saved', 'discarded']),
});

/**
 * Counts the rows in the `data` array of an unknown value. Null, primitives and objects whose
 * `data` isn't an array count as 0, so callers needn't check the shape first.
 */
const rowsOf = (holder: unknown): number => {
  const data = (holder as { data?: unknown } | null | undefined)?.data;
  return Array.isArray(data) ? data.length : 0;
};
/**
 * Rows can be in the block's own `data`, in `spec.data` and in the `data` of each mark. The list
 * limit covers only the first place, so the rule adds them all up: 2000 rows in the block and
 * marks with 2000 and 1500 rows make 5500, which is refused although each list is below the limit.
 */
const ChartBlock = v.pipe(
  v.object({
    kind: v.literal('chart'),
    name: v.string(),
    spec: v.record(v.string(), v.unknown()),
    data: listOf(v.unknown(), 0, MAX_CHART_DATA_ROWS),
  }),
  rules(({ spec, data }, refuse) => {
    // The values of `spec` are unknown, so `marks` may be missing or of another type, and then
    // counts as no marks.
    const marks: unknown[] = Array.isArray(spec.marks) ? spec.marks : [];
    // The sum starts with the rows of the block and of the spec, so these count even if there are
    // no marks.
    const rows = marks.reduce<number>(
      (sum, mark) => sum + rowsOf(mark),
      data.length + rowsOf(spec),
    );
    // Exactly 5000 rows are still accepted.
    if (rows > MAX_CHART_DATA_ROWS) refuse('Chart data exceeds the 5,000-row limit');
  }),
);

/**
 * A block without a status is parsed as "pending". The default appears only in parsed output; in
 * the input type the status stays optional. `endpoint` must be present, but may be null.
 */
const McpApprovalBlock = v.object({
  kind: v.literal('mcp_approval'),
  name: v.string(),
  serverId: Id,
  transport: McpTransportSchema,
  endpoint: v.nullable(v.string()),
  needsOAuth: v.boolean(),
  status: v.optional(v.picklist(['pending', 'connected', 'dismissed']), 'pending'),
});

const ImportSetupBlock = v.object({
  kind: v.literal('import_setup'),
  items: v.array(AgentImportSetupItemSchema),
  undone: v.optional(v.boolean()),
});

/**
 * `imageHandling` has a single possible value, so its absence is the other case. Unlike a file
 * block, an image has no size.
 */
const ImageBlock = v.object({
  kind: v.literal('image'),
  imageHandling: v.optional(v.literal('confirm')),
  artifactId: Id,
  mimeType: v.string(),
  name: v.string(),
});

const FileBlock = v.object({
  kind: v.literal('file'),
  artifactId: Id,
  mimeType: v.string(),
  name: v.string(),
  /** In bytes. */
  size: wholeNumber(0),
});

/**
 * Versions start at 1, and the title may be empty.
 */
const PageBlock = v.object({
  kind: v.literal('page'),
  pageId: Id,
  version: wholeNumber(1),
  title: text(0, PAGE_TITLE_MAX_LENGTH),
});

/** A bot of a group passes a task to another one. `hop` is the position in the chain. */
const HandoffBlock = v.object({
  kind: v.literal('handoff'),
  fromBotId: Id,
  toBotId: Id,
  text: v.string(),
  hop: v.optional(wholeNumber(1)),
});

/** A message received from an external chat app. */
const ChannelMessageBlock = v.object({
  kind: v.literal('channel_message'),
  provider: v.string(),
  transport: v.optional(v.string()),
  channelId: Id,
  fromAddress: v.string(),
  fromLabel: v.string(),
  text: v.string(),
  hop: v.optional(wholeNumber(0)),
});

/**
 * Counterpart of the received block below: this one names the recipient, the other one the sender.
 * Both hold their own copy of the name and the text.
 */
const BotMessageSentBlock = v.object({
  kind: v.literal('bot_message_sent'),
  toBotId: Id,
  toBotName: v.string(),
  text: v.string(),
  intent: v.optional(BotMessageIntent),
});

/**
 * `hop` may be 0 here, whereas a handoff starts at 1, so the two can't be compared without regard
 * to the kind.
 */
const BotMessageReceivedBlock = v.object({
  kind: v.literal('bot_message_received'),
  fromBotId: Id,
  fromBotName: v.string(),
  text: v.string(),
  intent: v.optional(BotMessageIntent),
  returnToMessageId: v.optional(Id),
  hop: v.optional(wholeNumber(0)),
});

/**
 * Limits only the length, without checking the format of an address.
 */
const MailAddress = text(0, 320);
/**
 * The limit of 50 applies to each list, so `to` and `cc` together can hold 100 addresses. An empty
 * list is valid.
 */
const MailAddresses = listOf(MailAddress, 0, 50);
/**
 * Read and draft mails share one schema, and `mode` doesn't change which fields are required. A
 * draft may lack recipients, and `subject` and `bodyText` must be present but may be empty.
 */
const MailCardBlock = v.object({
  kind: v.literal('mail_card'),
  mode: v.picklist(['read', 'draft']),
  messageId: v.optional(text(0, 200)),
  replyToMessageId: v.optional(text(0, 200)),
  from: v.optional(MailAddress),
  to: v.optional(MailAddresses),
  cc: v.optional(MailAddresses),
  subject: text(0, 300),
  bodyText: text(0, 20_000),
  receivedAt: v.optional(text(0, 80)),
  mailbox: v.optional(MailAddress),
  sourceBotName: v.optional(text(0, 120)),
});

/** A part of a message. */
export const MessageBlock = v.variant('kind', [
  TextBlock,
  CardBlock,
  AskBlockSchema,
  ChoiceBlock,
  AppConnectBlock,
  ConnectBlock,
  ComputerBlock,
  VoiceCallBlock,
  CallRequestBlock,
  MetaBlock,
  ProgressBlock,
  StepsBlock,
  SubagentBlock,
  ChildBotBlock,
  CloudAgentBlock,
  SkillDraftBlock,
  ChartBlock,
  McpApprovalBlock,
  ImportSetupBlock,
  ImageBlock,
  FileBlock,
  PageBlock,
  HandoffBlock,
  ChannelMessageBlock,
  BotMessageSentBlock,
  BotMessageReceivedBlock,
  MailCardBlock,
]);
/**
 * The type has the same name as the schema, so one import provides both. It is the input type, in
 * which fields with a default are still optional.
 */
export type MessageBlock = v.InferInput<typeof MessageBlock>;
/** The block type for a kind, such as `BlockOfKind<'chart'>`. */
export type BlockOfKind<K extends MessageBlock['kind']> = Extract<MessageBlock, { kind: K }>;
