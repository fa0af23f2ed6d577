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
/** Rules for team chats, those of a bot and those of one outside conversation alike. */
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

/** Is a bot's memory kept to itself, or shared in its space? */
export const MemoryScopeSchema = v.picklist(['isolated', 'shared']);
export type BotMemoryScope = v.InferInput<typeof MemoryScopeSchema>;

/** The style of avatars that a user prefers. */
export const AvatarStyleSchema = v.picklist(['robot', 'organic']);
export type AvatarStyle = v.InferInput<typeof AvatarStyleSchema>;

/** Reasons for a new version of a bot's instructions: English texts, translated when shown. */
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
  /** The bot's first words when the call is answered. */
  opening: v.string(),
  /** When the call stops ringing. */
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
  /** The avatar value: a colour, a colour with a shape, or an image. */
  color: v.string(),
  avatarSet: v.optional(BotAvatarSetSchema),
  /** False silences the bot's notifications. */
  notifyOnFinish: v.boolean(),
  pinned: v.boolean(),
  sectionId: v.nullable(Id),
  archivedAt: v.nullable(v.string()),
  pausedAt: v.nullish(v.string()),
  unread: v.boolean(),
  /** The bot that made this one; null at the top. */
  parentBotId: v.nullable(Id),
  createdByUserId: v.nullish(Id),
  canEdit: v.optional(v.boolean()),
  /** Null follows the space. */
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
  /** The model connection; null lets the server choose. */
  modelCredentialId: v.nullish(Id),
  thinkingLevel: v.nullable(ThinkingLevelSchema),
  /** In outside team chats: answer every message, or only those that mention the bot? */
  teamChatAmbientEnabled: v.boolean(),
  teamChatRules: v.string(),
  crossSpaceCommunication: v.optional(v.boolean()),
  /** Absent counts as true. */
  dailyCheckIns: v.optional(v.boolean()),
  ...checkInFields,
  /** Null follows the space. */
  responseStyle: v.nullish(ResponseStyleSchema),
  /** May the bot manage other bots? */
  fleetManagement: v.optional(v.boolean(), true),
  disabledBuiltinTools: v.optional(v.array(v.string()), []),
  workspace: v.nullish(BotWorkspaceSchema),
  webhookConfigured: v.boolean(),
  /** What made the bot; one value marks the leader of a space. */
  spawnKey: v.nullable(v.string()),
  incomingCall: v.nullish(BotIncomingCall),
});
export type Bot = v.InferInput<typeof BotSchema>;

/** A bot that is calling the user. */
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
  /** Present when the alert comes from a group chat. */
  groupId: v.optional(Id),
});
export type ChatAlert = v.InferInput<typeof ChatAlertSchema>;

export const ReorderBotsInput = v.object({ botIds: v.pipe(listOf(Id, 1), distinctBotIds) });
export type ReorderBotsInput = v.InferInput<typeof ReorderBotsInput>;

const AGENT_SECRET_NAME_HINT = 'Use capital letters, digits and underscores';

/** A stored agent secret: its name, never its value. */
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
  /** Fixes the given avatar set for this bot. */
  avatarSetPinned: v.optional(v.literal(true)),
  avatarFamily: v.optional(AvatarFamily),
  voiceId: v.nullish(text(0, 120)),
  autoSpeak: v.optional(v.boolean()),
  computerMode: v.optional(ComputerModeSchema, 'team'),
  spawnKey: v.optional(trimmedText(1, 120)),
  templateId: v.optional(Id),
});
export type CreateBotInput = v.InferInput<typeof CreateBotInput>;

/** What changes; an absent field leaves its setting as it is. */
export const UpdateBotInput = v.pipe(
  v.object({
    botId: Id,
    name: v.optional(BotName),
    description: v.optional(trimmedText(0, BOT_DESCRIPTION_MAX_LENGTH)),
    role: v.nullish(trimmedText(0, 80)),
    instructions: v.optional(trimmedText(0, BOT_INSTRUCTIONS_MAX_LENGTH)),
    /** The instructions exactly as last read, sent with every change of them. */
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
    /** What an undo expects the bot to hold now. */
    expectedSettings: v.optional(BotSettingsValuesSchema),
  }),
  rules(({ modelProvider, modelId }, refuse) => {
    const paired = modelProvider ? !!modelId : modelProvider === modelId;
    if (!paired) refuse('Model provider and model id must both be set or both cleared', 'modelId');
  }),
);
export type UpdateBotInput = v.InferInput<typeof UpdateBotInput>;
