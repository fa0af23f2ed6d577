import { captureSession } from '@wemblix/client/server';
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
  shownSpaceId,
} from '../session/spaceSelection';
import { replaceAllScreens } from '../signIn/signInRoutes';
import { hasUnsavedWork } from '../ui/unsavedWork';
import {
  knownOrganizations,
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

/** Opens an organization that the user has created or joined. Resolves to false if that fails. */
export function enterNewOrganization(spaceId: string): Promise<boolean> {
  const isSameSession = captureSession();
  return enqueue(async () => {
    const known = knownOrganizations()?.organizations ?? [];
    return enterAndGoHome(spaceId, organizationOfSpace(known, selectedSpaceId()), isSameSession);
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

/**
 * Opens the space that the server selected after deleting an organization, unless the user has
 * selected another organization meanwhile. Screens with unsaved changes stay open: their texts can
 * still be copied.
 */
export async function leaveDeletedOrganization(
  { spaceIds }: Organization,
  spaceId: string,
): Promise<void> {
  const isSameSession = captureSession();
  const shown = shownSpaceId();
  if (shown && !spaceIds.includes(shown)) return refreshOrganizations();
  const isSelected = await selectSpace(spaceId).catch(() => false);
  if (!isSameSession()) return;
  if (!isSelected && !(await adoptDeletedSpaceFallback(spaceId)))
    throw new Error(t('Could not switch spaces'));
  if (!isSameSession()) return;
  finishSwitch(spaceIds);
  if (!hasUnsavedWork()) replaceAllScreens('/');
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
