/*
 * Joins the procedures of all areas into one tree and derives the path, input and reply types of
 * each procedure from the type of that tree. A procedure added to an area thus becomes a valid
 * name without further typing. Paths come from the keys of the tree, not from the imported names:
 * `dataExport.bot` is "export/bot". Renaming a key therefore changes the path that clients call.
 */
import type {
  AnySchema,
  ContractProcedure,
  ErrorMap,
  InferSchemaInput,
  Meta,
} from '@orpc/contract';
import { creativeWorkflowsContract } from '../creative/workflowsContract';
import {
  aiConsent,
  analytics,
  dataExport,
  me,
  onboarding,
  preferences,
  safety,
  usage,
} from './account';
import { adReport, adsWorkspace } from './ads';
import { approvalRules, autoReview, trustedLinkSites } from './approvals';
import { artifacts, pages } from './artifacts';
import { botSections, bots, botTemplates, groups, memory, scratchpad } from './bots';
import { cameraWorkspace, mailWorkspace, messagingWorkspace } from './business';
import { computer } from './computer';
import { designWorkspace } from './creative';
import {
  capabilities,
  codeHost,
  connections,
  integrationSetup,
  marketplace,
  mcp,
  messaging,
} from './integrations';
import { models } from './models';
import { notifications } from './notifications';
import { routines, runs } from './routines';
import { salesWorkspace } from './sales';
import { audit, computerProvider, deployment, health, operator, security, updater } from './server';
import { agentSkills, availability, skills } from './skills';
import {
  boards,
  bootstrap,
  externalConversations,
  organizations,
  spaceSettings,
  spaces,
  tickets,
} from './spaces';
import { links, pendingQuestions, search, threads } from './thread';
import { agentSecrets, botSecrets, paymentWallet, vault } from './vault';
import { videoWorkspace } from './video';
import { voice } from './voice';

/** All procedures of the server. `threads.send` is called as "threads/send". */
export const appContract = {
  creativeWorkflows: creativeWorkflowsContract,
  analytics,
  aiConsent,
  health,
  me,
  operator,
  safety,
  preferences,
  spaces,
  organizations,
  bootstrap,
  deployment,
  computerProvider,
  security,
  audit,
  updater,
  models,
  bots,
  botTemplates,
  groups,
  botSections,
  threads,
  computer,
  memory,
  routines,
  scratchpad,
  boards,
  tickets,
  skills,
  agentSkills,
  availability,
  marketplace,
  capabilities,
  mcp,
  onboarding,
  integrationSetup,
  connections,
  messaging,
  approvalRules,
  trustedLinkSites,
  autoReview,
  spaceSettings,
  artifacts,
  videoWorkspace,
  designWorkspace,
  adReport,
  adsWorkspace,
  mailWorkspace,
  salesWorkspace,
  codeHost,
  pages,
  usage,
  export: dataExport,
  notifications,
  search,
  links,
  runs,
  paymentWallet,
  voice,
  externalConversations,
  agentSecrets,
  vault,
  botSecrets,
  pendingQuestions,
  messagingWorkspace,
  cameraWorkspace,
};

/**
 * Without arguments it matches a procedure with any schemas, which is how `Names` recognises the
 * leaves of the tree. With `infer` in one position it extracts the input or the output schema.
 */
type Procedure<
  I extends AnySchema = AnySchema,
  O extends AnySchema = AnySchema,
> = ContractProcedure<I, O, ErrorMap, Meta>;

/**
 * Maps each key to its path or paths, then indexes the result with all keys to turn the object
 * into a union. `me` yields "me", and `messagingWorkspace.lines.connect` yields
 * "messagingWorkspace/lines/connect".
 */
type Names<T> = {
  /**
   * The test for a procedure has to come before the recursion. Otherwise the type would descend
   * into the members of the procedure object itself and offer them as paths.
   */
  [K in keyof T & string]: T[K] extends Procedure ? K : `${K}/${Names<T[K]>}`;
}[keyof T & string];
/**
 * Walks the tree along a path, the reverse of `Names`. For "messagingWorkspace/lines/connect", K
 * is "messagingWorkspace" and Rest is "lines/connect"; the next round takes "lines", and "connect"
 * is then found as a key. K ends at the first slash, so keys of the tree must not contain one. An
 * unknown path gives never.
 */
type Named<T, N> = N extends keyof T
  ? T[N]
  : N extends `${infer K extends keyof T & string}/${infer Rest}`
    ? Named<T[K], Rest>
    : never;

/** Path of a procedure, such as "threads/send". */
export type ProcedureName = Names<typeof appContract>;

/**
 * The input as the caller writes it, before parsing, so fields with defaults may be left out:
 * "bots/remove" does not require `deleteMemories`, which parsing sets to false.
 */
export type ProcedureInput<N extends ProcedureName> =
  Named<typeof appContract, N> extends Procedure<infer I> ? InferSchemaInput<I> : never;

/** The response as received: it is not parsed, so fields with defaults may be missing. */
export type ProcedureReply<N extends ProcedureName> =
  Named<typeof appContract, N> extends Procedure<AnySchema, infer O> ? InferSchemaInput<O> : never;
