/** The server of an app that was never pointed at another one: in a browser, the one it came from. */
export const DEFAULT_API: string =
  process.env.EXPO_PUBLIC_DEFAULT_API || globalThis.location.origin;
