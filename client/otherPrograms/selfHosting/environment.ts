export type Environment = Readonly<Record<string, string | undefined>>;

/** Empty in a browser. */
export const processEnvironment = (): Environment => globalThis.process?.env ?? {};
