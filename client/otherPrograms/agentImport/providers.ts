/**
 * Maps API key variables to provider ids and answers questions about both: whether a name means a
 * listed provider, whether a variable holds a key, and which base URL variables go with the keys.
 * Names pass through one normalization before they are compared, so aliases and differences in
 * case don't matter.
 */
export const AGENT_IMPORT_PROVIDER_KEYS: Readonly<Record<string, string>> = {
  OPENROUTER_API_KEY: 'openrouter',
  ANTHROPIC_API_KEY: 'anthropic',
  OPENAI_API_KEY: 'openai',
  GEMINI_API_KEY: 'google',
  GOOGLE_API_KEY: 'google',
  DEEPSEEK_API_KEY: 'deepseek',
  XAI_API_KEY: 'xai',
  MINIMAX_API_KEY: 'minimax',
  KIMI_API_KEY: 'kimi-coding',
  MOONSHOT_API_KEY: 'moonshotai',
  MISTRAL_API_KEY: 'mistral',
  GROQ_API_KEY: 'groq',
};

/**
 * Aliases must be lower case here, because the lookup happens after the name is lower-cased.
 */
const PROVIDER_ALIASES: ReadonlyMap<string, string> = new Map([
  ['gemini', 'google'],
  ['google-gemini', 'google'],
  ['claude', 'anthropic'],
  ['x-ai', 'xai'],
  ['grok', 'xai'],
  ['kimi', 'kimi-coding'],
  ['moonshot', 'moonshotai'],
  ['z-ai', 'zai'],
  ['zhipu', 'zai'],
]);

/**
 * A name without an alias is returned trimmed and lower-cased, not rejected: ' Grok ' gives 'xai',
 * and 'Foo' gives 'foo'.
 */
export function normalizeImportProvider(name: string): string {
  const provider = name.trim().toLowerCase();
  return PROVIDER_ALIASES.get(provider) ?? provider;
}

export const isKnownProvider = (name: unknown): boolean =>
  typeof name === 'string' &&
  Object.values(AGENT_IMPORT_PROVIDER_KEYS).includes(normalizeImportProvider(name));

/**
 * Checks own properties, so that an inherited name such as `toString` is not taken for a key.
 */
export const isProviderKey = (variable: string): boolean =>
  Object.hasOwn(AGENT_IMPORT_PROVIDER_KEYS, variable);

/** The variables that contain API keys, and the related variables for base URLs. */
export const providerKeyVars = (variables: Iterable<string>): Set<string> =>
  new Set(
    Array.from(variables)
      .filter(isProviderKey)
      .flatMap((name) => [name, name.replace(/_API_KEY$/, '_BASE_URL')]),
  );
