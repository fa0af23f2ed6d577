import { type Fields, isRecord } from '../state/fields';

// Converts notifications and links into the route of their chat. Their data is untrusted: values
// that are empty or no strings count as missing.

/** The route of a chat, with its known parameters. */
export interface ChatRoute {
  pathname: '/thread' | '/group-thread';
  params: Record<string, string>;
}

/** The chat of a notification; null if its data contains none. */
export function notificationOpenTarget(data: unknown): ChatRoute | null {
  if (!isRecord(data)) return null;
  // Local notifications have prefixed field names.
  const read = (name: string): string => {
    const value = typeof data[name] === 'string' ? data[name] : data[`wemblet.${name}`];
    return typeof value === 'string' ? value.trim() : '';
  };
  const params = (...names: string[]) =>
    Object.fromEntries(names.flatMap((name) => (read(name) ? [[name, read(name)]] : [])));

  if (read('groupId'))
    return { pathname: '/group-thread', params: params('groupId', 'threadId', 'spaceId', 'name') };
  if (read('botId'))
    return { pathname: '/thread', params: params('botId', 'threadId', 'spaceId', 'name') };
  return null;
}

/** The chat of a deep link; null for any other link. */
export function notificationOpenTargetFromLink(link: string): ChatRoute | null {
  let url: URL;
  try {
    url = new URL(link);
  } catch {
    return null;
  }
  if (url.protocol !== 'wemblet:') return null;
  const route = (url.host || url.pathname.replace(/^\//, '')).replace(/\/$/, '');
  const { botId, groupId, ...others } = Object.fromEntries(url.searchParams);
  if (route === 'thread') return notificationOpenTarget({ ...others, botId });
  if (route === 'group-thread') return notificationOpenTarget({ ...others, groupId });
  return null;
}

/** Identifies the chat of a route, so that it isn't opened twice; undefined without a chat. */
export function threadRouteId(route: string, { groupId, botId }: Fields): string | undefined {
  const id = groupId ?? botId;
  return typeof id === 'string' && id ? JSON.stringify([route, id]) : undefined;
}

export type ThreadSpaceRequest =
  | { action: 'show' }
  /** The route contains an invalid space. */
  | { action: 'unavailable' }
  | { action: 'switch'; spaceId: string };

/** Decides whether a chat screen has to switch to the space of its route. */
export function threadSpaceRequest(
  spaceParam: unknown,
  activeSpaceId: string | null | undefined,
): ThreadSpaceRequest {
  if (spaceParam === undefined) return { action: 'show' };
  const spaceId = onlyText(spaceParam);
  if (!spaceId) return { action: 'unavailable' };
  return spaceId === activeSpaceId ? { action: 'show' } : { action: 'switch', spaceId };
}

/** Routers return an array if a link repeats a parameter. */
function onlyText(param: unknown): string {
  if (Array.isArray(param)) return param.length === 1 ? onlyText(param[0]) : '';
  return typeof param === 'string' ? param.trim() : '';
}

/** Checks the selected space after a switch, since a later switch may have won the race. */
export const threadSpaceSwitchResult = (
  wantedSpaceId: string,
  switched: boolean,
  selectedSpaceId: string | null | undefined,
): 'ready' | 'failed' => (switched && selectedSpaceId === wantedSpaceId ? 'ready' : 'failed');

export interface ThreadSpaceState {
  focused: boolean;
  /** The value of `focused` when the other fields were last updated. */
  appliedFocus: boolean;
  /** The space in which the screen renders its chat. */
  activeSpaceId: string | null;
  /** The selected space. */
  liveSpaceId: string | null;
  switchFailed: boolean;
}

/** When a screen regains focus, it adopts the selected space, and a failed switch is retried. */
export function threadRouteSpaceOnFocus(state: ThreadSpaceState): ThreadSpaceState {
  const { focused, appliedFocus, liveSpaceId } = state;
  if (focused === appliedFocus) return state;
  if (!focused) return { ...state, appliedFocus: false };
  return { ...state, appliedFocus: true, activeSpaceId: liveSpaceId, switchFailed: false };
}
