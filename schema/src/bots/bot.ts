import * as v from 'valibot';
import { ThinkingLevelSchema } from '../shared/baseTypes';
import { Id, listOf, rules, text, trimmedText, wholeNumber } from '../shared/fields';
import { areDistinct } from '../shared/lists';
import { AGENT_SECRET_NAME_PATTERN } from '../vault/secretNames';
import { BotAvatarSetSchema, BotAvatarValueSchema } from './avatarValue';
import { BOT_COMPUTER_MODES, BotSettingsValuesSchema } from './botSettings';
import { BotWorkspaceSchema, checkInFields, ResponseStyleSchema } from './botTraits';
import { DisabledBuiltinToolsSchema } from './builtinTools';

export const BOT_NAME_MAX_LENGTH = 80;
export const BOT_DESCRIPTION_MAX_LENGTH = 4000;
export const BOT_INSTRUCTIONS_MAX_LENGTH = 20_000;
/** Limit for the rules of a bot and of a single external conversation. */
export const TEAM_CHAT_RULES_MAX_LENGTH = 4000;

/** @internal */
export const BotName = trimmedText(1, BOT_NAME_MAX_LENGTH);
/** @internal */
export const AvatarFamily = wholeNumber(0, 9);
/** @internal */
export const distinctBotIds = v.check<string[], string>(areDistinct, 'botIds must be distinct');

export const ComputerModeSchema = v.picklist(BOT_COMPUTER_MODES);
export type ComputerMode = v.InferInput<typeof ComputerModeSchema>;

export const ComputerSizeSchema = v.picklist(['standard', 'large', 'xlarge']);
export type ComputerSize = v.InferInput<typeof ComputerSizeSchema>;

/** Whether a bot shares its memory with its space. */
export const MemoryScopeSchema = v.picklist(['isolated', 'shared']);
export type BotMemoryScope = v.InferInput<typeof MemoryScopeSchema>;

/** The user's preferred style of avatars. */
export const AvatarStyleSchema = v.picklist(['robot', 'organic']);
export type AvatarStyle = v.InferInput<typeof AvatarStyleSchema>;

/**
 * Reasons for a new version of the instructions. They are stored in English and translated on
 * display.
 */
export const INSTRUCTION_REASON_MANUAL_EDIT = 'Manual edit';
export const INSTRUCTION_REASON_RESTORE = 'Restore';
export const INSTRUCTION_REASON_RENAME = 'Rename';

export const InstructionVersionSchema = v.object({
  id: Id,
  instructions: v.string(),
  reason: v.string(),
  createdAt: v.string(),
});
export type InstructionVersion = v.InferInput<typeof InstructionVersionSchema>;

const BotIncomingCall = v.object({
  callId: v.string(),
  reason: v.string(),
  /** The bot's first sentence. */
  opening: v.string(),
  /** The call stops ringing at this time. */
  expiresAt: v.string(),
});

export const BotSchema = v.object({
  id: Id,
  spaceId: Id,
  name: v.string(),
  title: v.string(),
  description: v.string(),
  role: v.nullish(v.string()),
  instructions: v.string(),
  instructionHistory: v.optional(v.array(InstructionVersionSchema)),
  /** Avatar value: a color, a color with a shape, or an image. */
  color: v.string(),
  avatarSet: v.optional(BotAvatarSetSchema),
  /** False mutes the bot's notifications. */
  notifyOnFinish: v.boolean(),
  pinned: v.boolean(),
  sectionId: v.nullable(Id),
  archivedAt: v.nullable(v.string()),
  pausedAt: v.nullish(v.string()),
  unread: v.boolean(),
  /** The bot that created this one; null for a top-level bot. */
  parentBotId: v.nullable(Id),
  createdByUserId: v.nullish(Id),
  canEdit: v.optional(v.boolean()),
  /** Null uses the setting of the space. */
  memoryScope: v.nullable(MemoryScopeSchema),
  threadId: Id,
  preview: v.string(),
  status: v.string(),
  threadStatus: v.optional(v.string()),
  runErrorId: v.nullish(Id, null),
  computerMode: ComputerModeSchema,
  updatedAt: v.string(),
  createdAt: v.string(),
  voiceId: v.nullable(v.string()),
  autoSpeak: v.boolean(),
  modelProvider: v.nullable(v.string()),
  modelId: v.nullable(v.string()),
  /** The model connection; null for automatic selection. */
  modelCredentialId: v.nullish(Id),
  thinkingLevel: v.nullable(ThinkingLevelSchema),
  /** Whether the bot replies to all messages in external team chats, or only to mentions. */
  teamChatAmbientEnabled: v.boolean(),
  teamChatRules: v.string(),
  crossSpaceCommunication: v.optional(v.boolean()),
  /** Defaults to true. */
  dailyCheckIns: v.optional(v.boolean()),
  ...checkInFields,
  /** Null uses the setting of the space. */
  responseStyle: v.nullish(ResponseStyleSchema),
  /** Whether the bot can manage other bots. */
  fleetManagement: v.optional(v.boolean(), true),
  disabledBuiltinTools: v.optional(v.array(v.string()), []),
  workspace: v.nullish(BotWorkspaceSchema),
  webhookConfigured: v.boolean(),
  /** Origin of the bot. A fixed value marks the leader of a space. */
  spawnKey: v.nullable(v.string()),
  incomingCall: v.nullish(BotIncomingCall),
});
export type Bot = v.InferInput<typeof BotSchema>;

export const IncomingBotCallSchema = v.object({
  ...v.pick(BotSchema, ['id', 'spaceId', 'name', 'color', 'avatarSet']).entries,
  incomingCall: BotIncomingCall,
});
export type IncomingBotCall = v.InferInput<typeof IncomingBotCallSchema>;

export const ChatAlertSchema = v.object({
  kind: v.picklist(['completion', 'failure', 'help', 'takeover']),
  title: v.string(),
  body: v.string(),
  spaceId: Id,
  botId: Id,
  threadId: Id,
  /** Set for alerts from a group chat. */
  groupId: v.optional(Id),
});
export type ChatAlert = v.InferInput<typeof ChatAlertSchema>;

export const ReorderBotsInput = v.object({ botIds: v.pipe(listOf(Id, 1), distinctBotIds) });
export type ReorderBotsInput = v.InferInput<typeof ReorderBotsInput>;

const AGENT_SECRET_NAME_HINT = 'Use capital letters, digits and underscores';

/** Metadata of an agent secret, without its value. */
export const AgentSecretSchema = v.object({
  id: Id,
  name: v.pipe(v.string(), v.regex(AGENT_SECRET_NAME_PATTERN, AGENT_SECRET_NAME_HINT)),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type AgentSecret = v.InferInput<typeof AgentSecretSchema>;

export const AgentSecretInputSchema = v.object({
  name: v.pipe(v.string(), v.trim(), v.regex(AGENT_SECRET_NAME_PATTERN, AGENT_SECRET_NAME_HINT)),
  value: text(1, 16_384),
});
export type AgentSecretInput = v.InferInput<typeof AgentSecretInputSchema>;

export const CreateBotInput = v.object({
  id: v.optional(v.pipe(v.string(), v.regex(/^c[a-z\d]{24}$/))),
  name: BotName,
  description: v.optional(text(0, BOT_DESCRIPTION_MAX_LENGTH), ''),
  instructions: v.optional(text(0, BOT_INSTRUCTIONS_MAX_LENGTH), ''),
  notifyOnFinish: v.optional(v.boolean(), true),
  dailyCheckIns: v.optional(v.boolean()),
  ...checkInFields,
  responseStyle: v.nullish(ResponseStyleSchema),
  fleetManagement: v.optional(v.boolean()),
  color: v.optional(BotAvatarValueSchema),
  avatarSet: v.optional(BotAvatarSetSchema),
  /** Keeps `avatarSet` when the user's default changes. */
  avatarSetPinned: v.optional(v.literal(true)),
  avatarFamily: v.optional(AvatarFamily),
  voiceId: v.nullish(text(0, 120)),
  autoSpeak: v.optional(v.boolean()),
  computerMode: v.optional(ComputerModeSchema, 'team'),
  spawnKey: v.optional(trimmedText(1, 120)),
  templateId: v.optional(Id),
});
export type CreateBotInput = v.InferInput<typeof CreateBotInput>;

/** Absent fields remain unchanged. */
export const UpdateBotInput = v.pipe(
  v.object({
    botId: Id,
    name: v.optional(BotName),
    description: v.optional(trimmedText(0, BOT_DESCRIPTION_MAX_LENGTH)),
    role: v.nullish(trimmedText(0, 80)),
    instructions: v.optional(trimmedText(0, BOT_INSTRUCTIONS_MAX_LENGTH)),
    /** The instructions as last read, required for every change. Prevents lost updates. */
    expectedInstructions: v.optional(text(0, BOT_INSTRUCTIONS_MAX_LENGTH)),
    selfUpdateInstructions: v.optional(v.boolean()),
    notifyOnFinish: v.optional(v.boolean()),
    color: v.optional(BotAvatarValueSchema),
    avatarSet: v.optional(BotAvatarSetSchema),
    pinned: v.optional(v.boolean()),
    memoryScope: v.nullish(MemoryScopeSchema),
    sectionId: v.nullish(Id),
    ...BotSettingsValuesSchema.entries,
    modelCredentialId: v.nullish(Id),
    teamChatAmbientEnabled: v.optional(v.boolean()),
    teamChatRules: v.optional(text(0, TEAM_CHAT_RULES_MAX_LENGTH)),
    crossSpaceCommunication: v.optional(v.boolean()),
    dailyCheckIns: v.optional(v.boolean()),
    ...checkInFields,
    responseStyle: v.nullish(ResponseStyleSchema),
    fleetManagement: v.optional(v.boolean()),
    disabledBuiltinTools: v.optional(DisabledBuiltinToolsSchema),
    /** Current settings that an undo expects. */
    expectedSettings: v.optional(BotSettingsValuesSchema),
  }),
  rules(({ modelProvider, modelId }, refuse) => {
    const paired = modelProvider ? !!modelId : modelProvider === modelId;
    if (!paired) refuse('Model provider and model id must both be set or both cleared', 'modelId');
  }),
);
export type UpdateBotInput = v.InferInput<typeof UpdateBotInput>;
