import { type Fields, isRecord } from '../state/fields';

// Notifications and links name a chat; here they become the route that shows it. All of it comes
// from outside: whatever is no text, or an empty one, counts as not there.

/** The route of a chat, with its thread, space and name as far as they are known. */
export interface ChatRoute {
  pathname: '/thread' | '/group-thread';
  params: Record<string, string>;
}

/** The chat that the data of a notification is about; null when it names none. */
export function notificationOpenTarget(data: unknown): ChatRoute | null {
  if (!isRecord(data)) return null;
  // The device's own notifications mark their fields as the app's.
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

/** The chat that a link of the app leads to; null for any other link. */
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

/** Names the chat that a route shows, so that no chat has two screens; undefined without a chat. */
export function threadRouteId(route: string, { groupId, botId }: Fields): string | undefined {
  const id = groupId ?? botId;
  return typeof id === 'string' && id ? JSON.stringify([route, id]) : undefined;
}

export type ThreadSpaceRequest =
  | { action: 'show' }
  /** The route names no space that could be entered. */
  | { action: 'unavailable' }
  | { action: 'switch'; spaceId: string };

/** What a chat's screen has to do about the space that its route names. */
export function threadSpaceRequest(
  spaceParam: unknown,
  activeSpaceId: string | null | undefined,
): ThreadSpaceRequest {
  if (spaceParam === undefined) return { action: 'show' };
  const spaceId = onlyText(spaceParam);
  if (!spaceId) return { action: 'unavailable' };
  return spaceId === activeSpaceId ? { action: 'show' } : { action: 'switch', spaceId };
}

/** Routers hand over a parameter as a list when a link repeats it. */
function onlyText(param: unknown): string {
  if (Array.isArray(param)) return param.length === 1 ? onlyText(param[0]) : '';
  return typeof param === 'string' ? param.trim() : '';
}

/** A later switch may have won: only the space that is selected now counts. */
export const threadSpaceSwitchResult = (
  wantedSpaceId: string,
  switched: boolean,
  selectedSpaceId: string | null | undefined,
): 'ready' | 'failed' => (switched && selectedSpaceId === wantedSpaceId ? 'ready' : 'failed');

export interface ThreadSpaceState {
  focused: boolean;
  /** The focus that the rest of this state already follows. */
  appliedFocus: boolean;
  /** The space in which the screen shows its chat. */
  activeSpaceId: string | null;
  /** The space that is selected now. */
  liveSpaceId: string | null;
  switchFailed: boolean;
}

/** A screen that comes back to the front takes over a space chosen elsewhere, and tries again. */
export function threadRouteSpaceOnFocus(state: ThreadSpaceState): ThreadSpaceState {
  const { focused, appliedFocus, liveSpaceId } = state;
  if (focused === appliedFocus) return state;
  if (!focused) return { ...state, appliedFocus: false };
  return { ...state, appliedFocus: true, activeSpaceId: liveSpaceId, switchFailed: false };
}
