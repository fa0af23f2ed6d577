import type { OrganizationList } from '@wemblix/schema/contract';

export type Organization = OrganizationList['organizations'][number];

export const organizationOfSpace = (
  organizations: readonly Organization[],
  spaceId: string | null | undefined,
): Organization | undefined =>
  // Asked above the inbox, which must not close for one organization that lacks its list.
  organizations.find(({ spaceIds }) => spaceId && spaceIds?.includes(spaceId));

/** The space to enter an organization by: the one that was last used there, while it still exists. */
export function organizationLandingSpaceId(
  { id, spaceIds, defaultSpaceId }: Organization,
  lastSpaces: Readonly<Record<string, string>>,
): string {
  const last = lastSpaces[id];
  return last && spaceIds.includes(last) ? last : defaultSpaceId;
}
