import type { PluralCategory } from '../plurals';
import type { MessageKey } from './keys';

/**
 * Translations by the exact English text that the code passes to `t`, with the same `{name}`
 * placeholders. Missing texts are shown in English.
 */
export type UiMessageDictionary = Readonly<Record<string, string>>;

/** A dictionary with all texts of the app except `Gaps`. */
export type DictionaryWithout<Gaps extends MessageKey> = {
  readonly [Key in Exclude<MessageKey, Gaps>]: string;
};

/** Plural forms of "{count} messages with {peer}". */
export type PeerMessageForms = Readonly<Partial<Record<PluralCategory, string>>>;

/** Placeholders of input fields. They are also translation keys. */
export const INPUT_EXAMPLES = {
  modelServer: 'http://localhost:11434/v1',
  modelKey: 'sk-…',
  signInCallback: 'http://localhost:1455/auth/callback?code=…',
  graphqlEndpoint: 'https://api.example.com/graphql',
  mcpServer: 'https://mcp.example.com/mcp',
  openApiDocument: 'https://api.example.com/openapi.json',
  executorMcp: 'https://executor.example.com/mcp',
} as const;
