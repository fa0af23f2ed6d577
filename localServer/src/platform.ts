/*
 * Builds the sample data of the operator console: an overview, four tenants and two support
 * requests. Times are counted back from the moment of creation and then stay fixed, so the data
 * looks recent whenever the server starts. The support requests refer to tenants by id, so both
 * lists must be changed together.
 */
import {
  type OperatorOverview,
  type OperatorSupport,
  type OperatorTenant,
  PREPARED_ENVIRONMENTS,
} from '@wemblix/schema/server';

/**
 * Takes minutes: ago(50) is fifty minutes before now, as an ISO timestamp.
 */
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
/**
 * In minutes, to fit the function above: ago(2 * DAY) goes back 2880 minutes, or two days.
 */
const DAY = 24 * 60;

/**
 * Starts from a tenant without activity and lets the given fields win. The merge is shallow, so a
 * given month or usage replaces the whole block and must be complete.
 */
function tenant(id: string, name: string, own: Partial<OperatorTenant> = {}): OperatorTenant {
  return {
    id,
    name,
    createdAt: ago(90 * DAY),
    staffCount: 2,
    environmentCount: 1,
    hours: 0,
    usage: { modelCalls: 0, totalTokens: 0, modelCostUsd: null },
    seatsUsed: 2,
    seatsAllowed: null,
    lastActivityAt: null,
    month: {
      calls: 0,
      inputTokens: 0,
      outputTokens: 0,
      cacheTokens: 0,
      costUsd: null,
      unpricedCalls: 0,
    },
    ...own,
  };
}

/** Data of the operator console. */
export function createPlatform() {
  // The hours are a fraction without a finite decimal form, 41 / 3 or about 13.67, so whoever
  // shows them has to round.
  const overview: OperatorOverview = {
    since: ago(30 * DAY),
    unattributedHours: 41 / 3,
    reports: [
      {
        id: 'report-1',
        kind: 'bug',
        summary: 'The menu of a chat stays open behind the keyboard',
        organizationName: 'Harbour Café',
        environmentName: 'Kitchen',
        createdAt: ago(50),
      },
      {
        id: 'report-1',
        kind: 'egress_refused',
        summary: 'prices.example',
        organizationName: 'Lindholm & Daughters',
        environmentName: null,
        createdAt: ago(3 * 60),
      },
    ],
    prepared: [...PREPARED_ENVIRONMENTS],
  };
  // Four tenants are one more than a page of the operator list holds, so a second page exists.
  const tenants = [
    tenant('tenant-harbour', 'Harbour Café', {
      seatsUsed: 3,
      seatsAllowed: 10,
      hours: 37 / 3,
      lastActivityAt: ago(5),
      month: {
        calls: 812,
        inputTokens: 4_210_000,
        outputTokens: 318_400,
        cacheTokens: 2_900_000,
        costUsd: 21.4,
        unpricedCalls: 4,
      },
    }),
    tenant('tenant-lindholm', 'Lindholm & Daughters', { hours: 2, lastActivityAt: ago(2 * DAY) }),
    tenant('tenant-garden', 'Garden Club'),
    tenant('tenant-quay', 'Quay Street Books', { lastActivityAt: ago(20 * DAY) }),
  ];
  // The two requests differ in status, so each status filter finds at most one of them at the
  // start.
  const supports: OperatorSupport[] = [
    {
      id: 'support-1',
      organizationId: 'tenant-harbour',
      organizationName: 'Harbour Café',
      source: 'report',
      status: 'new',
      title: 'Invoices are sent twice',
      summary: 'Since Monday every invoice goes out twice.',
      createdAt: ago(40),
    },
    {
      id: 'support-2',
      organizationId: 'tenant-quay',
      organizationName: 'Quay Street Books',
      source: 'agent',
      status: 'waiting',
      title: 'A seat for the new shop',
      summary: 'They wait for the price.',
      createdAt: ago(2 * DAY),
    },
  ];
  return { overview, tenants, supports };
}
