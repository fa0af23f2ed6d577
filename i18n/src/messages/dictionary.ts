import type { PluralCategory } from '../plurals';
import type { MessageKey } from './keys';

/**
 * The texts of one language: from the exact English text, as the code passes it to `t`, to its
 * translation with the same `{name}` placeholders. A text that is missing shows in English.
 */
export type UiMessageDictionary = Readonly<Record<string, string>>;

/** A dictionary that has every text of the app but these. */
export type DictionaryWithout<Gaps extends MessageKey> = {
  readonly [Key in Exclude<MessageKey, Gaps>]: string;
};

/** The forms of "{count} messages with {peer}" that a language has beside or instead of "other". */
export type PeerMessageForms = Readonly<Partial<Record<PluralCategory, string>>>;

/** Values that input fields show as a hint. They are keys like every other English text. */
export const INPUT_EXAMPLES = {
  modelServer: 'http://localhost:11434/v1',
  modelKey: 'sk-…',
  signInCallback: 'http://localhost:1455/auth/callback?code=…',
  graphqlEndpoint: 'https://api.example.com/graphql',
  mcpServer: 'https://mcp.example.com/mcp',
  openApiDocument: 'https://api.example.com/openapi.json',
  executorMcp: 'https://executor.example.com/mcp',
} as const;
