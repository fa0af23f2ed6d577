import * as v from 'valibot';
import { MemoryScope } from '../shared/baseTypes';
import { Id, integer, text, wholeNumber } from '../shared/fields';
import { MemoryScopeSchema } from './bot';

/** Status of an open task of a bot. */
export const ScratchpadItemStatusSchema = v.picklist(['open', 'parked', 'done']);
export type ScratchpadItemStatus = v.InferInput<typeof ScratchpadItemStatusSchema>;

export const ScratchpadItemSchema = v.object({
  id: Id,
  botId: Id,
  title: v.string(),
  status: ScratchpadItemStatusSchema,
  notes: v.string(),
  createdAt: v.string(),
  updatedAt: v.string(),
});
export type ScratchpadItem = v.InferInput<typeof ScratchpadItemSchema>;

export const CreateScratchpadItemInput = v.object({
  botId: Id,
  title: text(1, 200),
  status: v.optional(ScratchpadItemStatusSchema, 'open'),
  notes: v.optional(text(0, 4000), ''),
});
export type CreateScratchpadItemInput = v.InferInput<typeof CreateScratchpadItemInput>;

/** Root document of a bot's memory. */
export const MEMORY_INDEX_PATH = 'MEMORY.md';
export const BOT_MEMORY_MAX_BYTES = 4096;

export const MemoryDocumentSchema = v.object({
  id: Id,
  scope: MemoryScope,
  /** Null for the memory of the user. */
  botId: v.nullable(Id),
  path: v.string(),
  content: v.string(),
  /** Incremented by every change. */
  revision: integer,
  updatedAt: v.string(),
});
export type MemoryDocument = v.InferInput<typeof MemoryDocumentSchema>;

/** Portion of a document that a prompt contains. */
export const MemoryPromptDocumentUseSchema = v.object({
  scope: MemoryScope,
  path: v.string(),
  revision: integer,
  totalBytes: wholeNumber(0),
  includedBytes: wholeNumber(0),
  truncated: v.boolean(),
});
export type MemoryPromptDocumentUse = v.InferInput<typeof MemoryPromptDocumentUseSchema>;

export const MemoryPromptBudgetSchema = v.object({
  limitBytes: wholeNumber(1),
  usedBytes: wholeNumber(0),
  documents: v.array(MemoryPromptDocumentUseSchema),
  /** Documents that exceeded the budget. */
  omitted: v.array(MemoryPromptDocumentUseSchema),
});
export type MemoryPromptBudget = v.InferInput<typeof MemoryPromptBudgetSchema>;

/** The external memory service of a space. */
export const SpaceMemoryConfigSchema = v.object({
  provider: v.string(),
  settings: v.record(v.string(), v.string()),
  defaultMemoryScope: MemoryScopeSchema,
  updatedAt: v.string(),
});
export type SpaceMemoryConfig = v.InferInput<typeof SpaceMemoryConfigSchema>;

export const isDeletableMemoryDocument = (path: string) => path !== MEMORY_INDEX_PATH;

export const initialBotMemory = (title: string) => `# ${title}\n\n`;

/** Whether the memory has no content. An index that consists of its title is empty as well. */
export function isEmptyBotMemory({ path, content }: Pick<MemoryDocument, 'path' | 'content'>) {
  if (!content.trim()) return true;
  return path === MEMORY_INDEX_PATH && /^# [^\n]*\n\n$/.test(content);
}
