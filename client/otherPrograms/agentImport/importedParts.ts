/*
 * Defines the parts that the parsers for the different sources share, and builds instruction and
 * memory items with common defaults.
 */
import type {
  AgentImportInstruction,
  AgentImportMemory,
  AgentImportPlan,
} from '@wemblix/schema/bots';

export type ImportedParts = Pick<
  AgentImportPlan,
  'suggestedName' | 'instructions' | 'memory' | 'skills' | 'skipped'
> & { suggestedDescription: string };

export const instructionItem = (
  title: string,
  content: string,
  fields: Pick<AgentImportInstruction, 'role'> &
    Partial<Pick<AgentImportInstruction, 'stock' | 'mentions'>>,
): AgentImportInstruction => ({
  id: `instructions:${title}`,
  title,
  content,
  stock: false,
  mentions: [],
  ...fields,
});

/**
 * spacePath starts as the wanted path. resolveAgentImportNames replaces it if that path is taken.
 */
export const memoryItem = (
  key: string,
  title: string,
  path: string,
  content: string,
): AgentImportMemory => ({
  id: `memory:${key}`,
  title,
  path,
  spacePath: path,
  content,
  stock: false,
});
