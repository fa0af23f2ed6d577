/** The server used unless the user has chosen another one. In browsers, it is the page's origin. */
export const DEFAULT_API: string =
  process.env.EXPO_PUBLIC_DEFAULT_API || globalThis.location.origin;
