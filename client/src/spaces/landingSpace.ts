import type { OrganizationList } from '@wemblix/schema/contract';

export type Organization = OrganizationList['organizations'][number];

export const organizationOfSpace = (
  organizations: readonly Organization[],
  spaceId: string | null | undefined,
): Organization | undefined =>
  // Runs above the inbox, which must not crash if a single organization lacks its list.
  organizations.find(({ spaceIds }) => spaceId && spaceIds?.includes(spaceId));

/** The last used space of the organization, if it still exists. */
export function organizationLandingSpaceId(
  { id, spaceIds, defaultSpaceId }: Organization,
  lastSpaces: Readonly<Record<string, string>>,
): string {
  const last = lastSpaces[id];
  return last && spaceIds.includes(last) ? last : defaultSpaceId;
}
