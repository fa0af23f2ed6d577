/** Settings of a server: the texts of its environment variables. */
export type Environment = Readonly<Record<string, string | undefined>>;

/** Those of this process; a browser has none. */
export const processEnvironment = (): Environment => globalThis.process?.env ?? {};
