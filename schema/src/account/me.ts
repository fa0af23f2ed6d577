import * as v from 'valibot';
import { BotAvatarSetSchema } from '../bots/avatarValue';
import { AvatarStyleSchema } from '../bots/bot';
import { ResponseStyleSchema } from '../bots/botTraits';
import { NavLinkSchema } from '../server/navLinks';
import { ComputerHost } from '../shared/baseTypes';
import { EmailAddress, Id, trimmedText, wholeNumber } from '../shared/fields';

/** The signed-in user and the features that are available to them. */
export const MeSchema = v.object({
  maxUploadSizeBytes: v.optional(wholeNumber(1)),
  maxComputerUploadBytes: v.optional(wholeNumber(1)),
  maxAttachmentsPerMessage: v.optional(wholeNumber(1)),
  ticketBoardEnabled: v.boolean(),
  phoneCallsEnabled: v.optional(v.boolean(), false),
  navLinks: v.optional(v.array(NavLinkSchema), []),
  userId: Id,
  email: EmailAddress,
  name: v.string(),
  /** The space that this request applies to. */
  spaceId: Id,
  isDeploymentOwner: v.boolean(),
  isAdmin: v.optional(v.boolean(), false),
  /** Whether the user can open the operator console. */
  isOperator: v.optional(v.boolean(), false),
  /** True until a model is available. */
  needsModel: v.boolean(),
  /** Models are included, so the user can't connect any. */
  modelsManaged: v.optional(v.boolean(), false),
  defaultProvider: v.nullable(v.string()),
  defaultModel: v.nullable(v.string()),
  /** Source of a model credential found on the host of the server. */
  hostCredentialProvider: v.nullable(v.string()),
  hostCredentialSource: v.nullable(v.string()),
  computerHost: v.nullable(ComputerHost),
  canChooseHostComputer: v.boolean(),
  sandboxProvider: v.string(),
  personalComputerAvailable: v.optional(v.boolean()),
  preferPersonalComputer: v.optional(v.boolean()),
  /** Allows MCP servers that run as local commands. */
  mcpStdioEnabled: v.optional(v.boolean(), false),
  avatarStyle: AvatarStyleSchema,
  botAvatarSet: v.optional(BotAvatarSetSchema),
  timezone: v.nullish(v.string()),
  locale: v.nullish(v.string()),
  needsSignupSurvey: v.optional(v.boolean()),
  contentTermsAccepted: v.optional(v.boolean()),
  paymentWalletProvider: v.nullish(v.object({ id: v.string(), name: v.string() })),
});
export type Me = v.InferInput<typeof MeSchema>;

export const SIGNUP_SURVEY_USES = ['personal', 'work', 'both'] as const;
export type SignupSurveyUse = (typeof SIGNUP_SURVEY_USES)[number];

export const SIGNUP_SURVEY_TEAM_SIZES = ['1', '2-10', '11-50', '51-200', '201+'] as const;
export type SignupSurveyTeamSize = (typeof SIGNUP_SURVEY_TEAM_SIZES)[number];

/** Answers of the sign-up survey. All questions are optional. */
export const SignupSurveySchema = v.object({
  reason: v.optional(trimmedText(0, 2000)),
  use: v.optional(v.picklist(SIGNUP_SURVEY_USES)),
  teamSize: v.optional(v.picklist(SIGNUP_SURVEY_TEAM_SIZES)),
  /** How the user found the product. */
  source: v.optional(trimmedText(0, 500)),
  responseStyle: v.optional(ResponseStyleSchema),
});
export type SignupSurvey = v.InferInput<typeof SignupSurveySchema>;

export const signupSurveyTeamSizeLabel = (size: SignupSurveyTeamSize) =>
  size === '201+' ? '200+' : size.replace('-', '–');

export const signupSurveyAsksTeamSize = (use: SignupSurveyUse | null | undefined) =>
  use === 'work' || use === 'both';
