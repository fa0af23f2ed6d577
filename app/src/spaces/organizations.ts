import { useQuery } from '@tanstack/react-query';
import { errorStatus } from '@wemblix/client/server';
import { type Organization, organizationOfSpace } from '@wemblix/client/spaces';
import { createObservableStore } from '@wemblix/client/state';
import type { OrganizationList } from '@wemblix/schema/contract';

import { accountRpcQuery, fetchFresh, queryClient } from '../server/queryCache';
import { useAccountQuery, useQueryRead } from '../server/serverRead';
import { shownSpaceId } from '../session/spaceSelection';
import type { MenuAction } from '../ui/menu';

const LIST = 'organizations/list';
const MAX_RETRIES = 2;

/** Retries network and server errors. */
const shouldRetry = (failures: number, error: unknown): boolean => {
  const status = errorStatus(error);
  return failures < MAX_RETRIES && (status === undefined || status >= 500);
};

export const organizationsQuery = () => ({ ...accountRpcQuery(LIST), retry: shouldRetry });

const epoch = createObservableStore(0);

/** Increases with each change of organization. Components with data of the previous one remount. */
export const organizationSwitchEpoch = epoch.getSnapshot;
export const subscribeOrganizationSwitch = epoch.subscribe;
export const noteOrganizationSwitch = (): void => epoch.update((count) => count + 1);

export function useOrganizations(enabled = true) {
  const query = useAccountQuery(organizationsQuery);
  const { data, error, refetch } = useQuery({ ...query, enabled }, queryClient);
  return { data, error, refetch };
}

/** Like `useOrganizations`, but refetches the list like other data of a screen. */
export const useOrganizationsRead = () =>
  useQueryRead(useAccountQuery(() => accountRpcQuery(LIST)));

/** Preloads the list. Never rejects. */
export const ensureOrganizations = (): Promise<void> =>
  queryClient.prefetchQuery(organizationsQuery());

/** Returns the cached list. */
export const knownOrganizations = (): OrganizationList | undefined =>
  queryClient.getQueryData<OrganizationList>(organizationsQuery().queryKey);

/** Refetches the list. Never rejects: after an error, the list is refetched on next use. */
export async function refreshOrganizations(): Promise<void> {
  const query = organizationsQuery();
  // Invalidating alone wouldn't refetch it for `useOrganizationsRead`.
  await queryClient.invalidateQueries({ queryKey: query.queryKey, refetchType: 'none' });
  await fetchFresh(queryClient, query).catch(() => {});
}

/** Returns the organization of the selected space, or the server's default. */
export const activeOrganization = (
  list?: OrganizationList,
  spaceId = shownSpaceId(),
): Organization | undefined =>
  list &&
  (organizationOfSpace(list.organizations, spaceId) ??
    list.organizations.find(({ id }) => id === list.activeOrganizationId));

const ACTION_PREFIX = 'organization:';

/** Menu to switch the organization; empty if there is only one. */
export function organizationSwitchActions(
  list?: OrganizationList,
  spaceId = shownSpaceId(),
): MenuAction[] {
  if (!list || list.organizations.length < 2) return [];
  const active = activeOrganization(list, spaceId);
  return list.organizations.map((organization) => ({
    id: ACTION_PREFIX + organization.id,
    title: organization.name,
    state: organization === active ? 'on' : 'off',
  }));
}

export const organizationForAction = (
  list: OrganizationList | undefined,
  actionId: string,
): Organization | undefined =>
  list?.organizations.find(({ id }) => ACTION_PREFIX + id === actionId);
