import { type CreationAttempts, captureSession } from '@wemblix/client/server';
import {
  type Organization,
  organizationLandingSpaceId,
  organizationOfSpace,
} from '@wemblix/client/spaces';
import { createSerialQueue } from '@wemblix/client/state';
import { t } from '@wemblix/i18n';
import type { OrganizationList } from '@wemblix/schema/contract';

import { fetchFresh, queryClient, removeSpaceQueries } from '../server/queryCache';
import {
  adoptDeletedSpaceFallback,
  loadOrganizationSpaces,
  rememberOrganizationSpace,
  selectedSpaceId,
  selectSpace,
} from '../session/spaceSelection';
import { replaceAllScreens } from '../signIn/signInRoutes';
import { acceptSeat } from './organizationChanges';
import {
  activeOrganization,
  noteOrganizationSwitch,
  organizationsQuery,
  refreshOrganizations,
} from './organizations';

/** Changes run one after another. */
const enqueue = createSerialQueue(Number.POSITIVE_INFINITY);

/** Switches to another organization and returns home. Resolves to false if that fails. */
export function switchOrganization(
  target: Organization,
  { organizations }: OrganizationList,
): Promise<boolean> {
  const isSameSession = captureSession();
  return enqueue(async () => {
    const current = organizationOfSpace(organizations, selectedSpaceId());
    if (current?.id === target.id) return true;
    const spaceId = organizationLandingSpaceId(target, await loadOrganizationSpaces());
    return enterAndGoHome(spaceId, current, isSameSession);
  });
}

/**
 * Accepts an invitation and opens its space. Resolves to false if the space can't be opened. Pass
 * the same `attempts` on retries, so that an invitation with a lost response is recognized.
 */
export function joinTeamSeat(code: string, attempts: CreationAttempts = {}): Promise<boolean> {
  const isSameSession = captureSession();
  return enqueue(async () => {
    if (!isSameSession()) return false;
    const list = queryClient.getQueryData<OrganizationList>(organizationsQuery().queryKey);
    const left = activeOrganization(list);
    const spaceId = await acceptSeat(attempts, code).catch((error) => {
      if (isSameSession()) throw error;
    });
    return spaceId ? enterAndGoHome(spaceId, left, isSameSession) : false;
  });
}

/**
 * Selects any space of the user. If it belongs to another organization, switches to that. Does nothing if
 * `isWanted` returns false once the organizations are loaded.
 */
export async function selectSpaceAcrossOrganizations(
  spaceId: string,
  isWanted = () => true,
): Promise<boolean> {
  const isSameSession = captureSession();
  const isIn = (known: OrganizationList) => organizationOfSpace(known.organizations, spaceId);
  const query = { ...organizationsQuery(), retry: false };
  let list = await queryClient.fetchQuery(query).catch(() => undefined);
  // The space may be new.
  if (list && !isIn(list)) list = await fetchFresh(queryClient, query).catch(() => list);
  return enqueue(async () => {
    if (!isSameSession() || !isWanted()) return false;
    // A link may contain any space id: selecting a missing one would deselect the current space.
    if (list && !isIn(list)) return false;
    const current = organizationOfSpace(list?.organizations ?? [], selectedSpaceId());
    return current && !current.spaceIds.includes(spaceId)
      ? enterSpace(spaceId, current, isSameSession)
      : selectSpace(spaceId);
  });
}

/** Opens the space that the server selected after deleting an organization. */
export async function leaveDeletedOrganization(
  { spaceIds }: Organization,
  spaceId: string,
): Promise<void> {
  const isSameSession = captureSession();
  const isSelected = await selectSpace(spaceId).catch(() => false);
  if (!isSameSession()) return;
  if (!isSelected && !(await adoptDeletedSpaceFallback(spaceId)))
    throw new Error(t('Could not switch spaces'));
  if (!isSameSession()) return;
  finishSwitch(spaceIds);
  replaceAllScreens('/');
}

async function enterAndGoHome(
  spaceId: string,
  left: Organization | undefined,
  isSameSession: () => boolean,
): Promise<boolean> {
  const isEntered = await enterSpace(spaceId, left, isSameSession);
  if (isEntered) replaceAllScreens('/');
  return isEntered;
}

async function enterSpace(
  spaceId: string,
  left: Organization | undefined,
  isSameSession: () => boolean,
): Promise<boolean> {
  const lastSpaceId = selectedSpaceId();
  if (!isSameSession()) return false;
  if (left && lastSpaceId) await rememberOrganizationSpace(left.id, lastSpaceId);
  if (!isSameSession()) return false;
  const isSelected = await selectSpace(spaceId).catch(() => false);
  if (!isSelected || !isSameSession()) return false;
  finishSwitch(left?.spaceIds ?? []);
  return true;
}

function finishSwitch(leftSpaceIds: readonly string[]) {
  removeSpaceQueries(leftSpaceIds);
  void refreshOrganizations();
  noteOrganizationSwitch();
}
