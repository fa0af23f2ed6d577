import { useQuery } from '@tanstack/react-query';
import { errorStatus } from '@wemblix/client/server';
import { type Organization, organizationOfSpace } from '@wemblix/client/spaces';
import { createObservableStore } from '@wemblix/client/state';
import type { OrganizationList } from '@wemblix/schema/contract';
import { useSyncExternalStore } from 'react';

import { accountRpcQuery, queryClient } from '../server/queryCache';
import { currentApiBase, subscribeApiBase } from '../session/serverAddress';
import { currentSessionGeneration, subscribeSessionGeneration } from '../session/sessionToken';
import { shownSpaceId } from '../session/spaceSelection';
import type { MenuAction } from '../ui/menu';

const LIST = 'organizations/list';
const MAX_RETRIES = 2;

/** A refusal is final; a server that did not answer, or broke, is asked again. */
const isWorthARetry = (failures: number, error: unknown): boolean => {
  const status = errorStatus(error);
  return failures < MAX_RETRIES && (status === undefined || status >= 500);
};

export const organizationsQuery = () => ({ ...accountRpcQuery(LIST), retry: isWorthARetry });

const epoch = createObservableStore(0);

/** Raised by every change of organization; whatever showed the old one is built anew. */
export const organizationSwitchEpoch = epoch.getSnapshot;
export const subscribeOrganizationSwitch = epoch.subscribe;
export const noteOrganizationSwitch = (): void => epoch.update((count) => count + 1);

export function useOrganizations(enabled = true) {
  'use no memo'; // The query is another one after a change of server, session or organization.
  useSyncExternalStore(subscribeApiBase, currentApiBase);
  useSyncExternalStore(subscribeSessionGeneration, currentSessionGeneration);
  useSyncExternalStore(subscribeOrganizationSwitch, organizationSwitchEpoch);
  const { data, error, refetch } = useQuery({ ...organizationsQuery(), enabled }, queryClient);
  return { data, error, refetch };
}

/** Loads the list ahead of the screen that shows it; never fails. */
export const ensureOrganizations = (): Promise<void> =>
  queryClient.prefetchQuery(organizationsQuery());

/** The list as it was last read in this session. */
export const knownOrganizations = (): OrganizationList | undefined =>
  queryClient.getQueryData<OrganizationList>(organizationsQuery().queryKey);

/** Reads the list anew where it is shown, and elsewhere once it is needed. */
export const refreshOrganizations = (): Promise<void> =>
  queryClient.invalidateQueries({ predicate: ({ queryKey }) => queryKey.includes(LIST) });

/** The organization of the selected space; where none holds it, the server's own choice. */
export const activeOrganization = (
  list?: OrganizationList,
  spaceId = shownSpaceId(),
): Organization | undefined =>
  list &&
  (organizationOfSpace(list.organizations, spaceId) ??
    list.organizations.find(({ id }) => id === list.activeOrganizationId));

const ACTION_PREFIX = 'organization:';

/** The menu that changes the organization; empty where there is nothing to choose. */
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
