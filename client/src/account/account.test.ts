/*
 * Tests the texts of a tenant row, the filtering of signup survey answers and the handling of
 * device permissions. The tenant tests vary one base record through `row`, with fixed locale and
 * relative time so that the strings are predictable. The permission tests use fake adapters, which
 * return a record or fail, and share one request mock that reveals the order of the calls.
 */
import { t } from '@wemblix/i18n';
import type { OperatorTenant } from '@wemblix/schema/server';

import {
  inspectMobilePermissions,
  type MobilePermissionAdapters,
  type PermissionRecord,
  requestAllMobilePermissions,
} from './mobilePermissions';
import { compactCount, tenantRow } from './operatorTenant';
import { signupSurveyAnswers } from './signupSurvey';

describe('tenantRow', () => {
  const month = {
    calls: 0,
    inputTokens: 0,
    outputTokens: 0,
    cacheTokens: 0,
    costUsd: null,
    unpricedCalls: 0,
  };
  const tenant: OperatorTenant = {
    id: 'tenant',
    name: 'Harbour Hotels',
    createdAt: '',
    staffCount: 3,
    environmentCount: 1,
    hours: 12.5,
    usage: { modelCalls: 0, totalTokens: 0, modelCostUsd: null },
    seatsUsed: 3,
    seatsAllowed: 10,
    month,
    lastActivityAt: 'a moment',
  };
  // The fake relativeTime ignores its input, so `lastActivityAt` only needs to be set or null.
  const row = (own: Partial<OperatorTenant>) =>
    tenantRow({ ...tenant, ...own }, { t, locale: 'en', relativeTime: () => '5m ago' });

  test('shows seats, hours and last activity', () => {
    expect(row({})).toEqual({
      value: undefined,
      detail: '3/10 seats · 12.5 h · Last activity 5m ago',
    });
    // 37 / 3 is 12.333…, which checks the rounding to two decimals. Null leaves out the seat limit
    // and the activity part.
    expect(row({ seatsAllowed: null, hours: 37 / 3, lastActivityAt: null }).detail).toBe(
      '3 seats · 12.33 h',
    );
  });

  test('shows tokens and cost, marking unpriced calls', () => {
    // 999,999 is expected as 1000K, not 1M: the unit follows from the count before rounding.
    const used = { calls: 2, inputTokens: 1500, outputTokens: 999, cacheTokens: 999_999 };
    const { value, detail } = row({
      month: { ...month, ...used, costUsd: 0.004, unpricedCalls: 1 },
    });
    // The "<" stands for a cost below one cent, the "+" for calls without a price.
    expect(value).toBe('<$0.01+');
    expect(detail).toMatch(/ago\n1.5K in, 999 out, 1000K cache$/);
  });
});

test.each([
  [0, '0'],
  [999, '999'],
  [1000, '1K'],
  [1_500_000, '1.5M'],
  [2_000_000_000, '2B'],
])('formats %d as %j', (count, text) => {
  expect(compactCount(count)).toBe(text);
});

test('sends only survey answers to visible questions', () => {
  // Answers of nothing but white space count as not given.
  const nothing = { source: ' ', reason: '\n' };
  expect(signupSurveyAnswers(nothing)).toEqual({});
  const answered = { ...nothing, teamSize: '11-50' } as const;
  expect(signupSurveyAnswers({ ...answered, use: 'work' })).toEqual({
    use: 'work',
    teamSize: '11-50',
  });
  // The team size is filled in but left out for personal use, and the source is trimmed.
  expect(signupSurveyAnswers({ ...answered, use: 'personal', source: ' A friend ' })).toEqual({
    use: 'personal',
    source: 'A friend',
  });
});

describe('device permissions', () => {
  const granted: PermissionRecord = { status: 'granted' };
  const undetermined: PermissionRecord = { status: 'undetermined' };
  const adapters = (
    records: Record<keyof MobilePermissionAdapters, PermissionRecord | Error>,
    request: jest.Mock = jest.fn(async () => granted),
  ) => {
    // Being async, this turns an Error into a rejected promise, as a failing device module would.
    const answer = async (record: PermissionRecord | Error) => {
      if (record instanceof Error) throw record;
      return record;
    };
    return Object.fromEntries(
      Object.entries(records).map(([key, record]) => [
        key,
        { get: () => answer(record), request: () => request(key) },
      ]),
    ) as unknown as MobilePermissionAdapters;
  };

  test('reports missing permissions and those that need the system settings', async () => {
    const summary = await inspectMobilePermissions(
      adapters({
        notifications: { status: 'undetermined', granted: true },
        microphone: { status: 'denied', canAskAgain: false },
        camera: { status: 'denied' },
        photos: new Error('no module'),
      }),
    );
    expect(summary).toMatchObject({
      allRequiredGranted: false,
      diagnosis: ['microphone', 'camera', 'photos'],
    });
    // A `granted` flag outweighs the status. Settings are needed only where asking again is ruled
    // out, and a failed lookup counts as undetermined.
    expect(summary.items.map(({ status, needsSettings }) => [status, needsSettings])).toEqual([
      ['granted', false],
      ['denied', true],
      ['denied', false],
      ['undetermined', false],
    ]);
  });

  test('requests missing permissions one at a time', async () => {
    const asked: string[] = [];
    const request = jest.fn(async (key: string) => {
      asked.push(`${key} asked`);
      // Gives other requests a chance to run. If they were started together, a second "asked"
      // would come before the first "answered".
      await null;
      asked.push(`${key} answered`);
      // A refused request must not keep the photos request from following.
      if (key === 'camera') throw new Error('refused');
      return granted;
    });
    const summary = await requestAllMobilePermissions(
      adapters(
        {
          notifications: granted,
          microphone: undetermined,
          camera: undetermined,
          photos: undetermined,
        },
        request,
      ),
    );
    expect(asked).toEqual(
      ['microphone', 'camera', 'photos'].flatMap((key) => [`${key} asked`, `${key} answered`]),
    );
    // The camera is still missing here, yet all required permissions count as granted, so it isn't
    // a required one.
    expect(summary).toMatchObject({ allRequiredGranted: true, diagnosis: ['camera'] });
  });
});
