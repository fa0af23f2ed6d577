/*
 * Lists the tenants page by page and adds a footer about computer time that belongs to no existing
 * tenant. Text, numbers and dates follow the interface language; `tenantRow` turns each tenant
 * into the props of its row.
 */
import { tenantRow } from '@wemblix/client/account';
import { formatActivityRelativeTime } from '@wemblix/client/text';
import { dateLocaleForUi } from '@wemblix/i18n';

import { useI18n } from '../appearance/language';
import { usePagedRead } from '../server/pagedRead';
import { rpc } from '../server/procedureCall';
import { SettingsRow } from '../ui/settingsRows';
import { useNow } from '../ui/useNow';
import { PagedGroup } from './pagedGroup';

interface TenantGroupProps {
  /**
   * Passed on to the paged group next to the list; the parent owns it.
   */
  version: number;
  /** Computer time of deleted tenants. */
  unattributedHours: number;
}

export function TenantGroup({ version, unattributedHours }: TenantGroupProps) {
  const { t, locale: language } = useI18n();
  // Read once per render, so the relative times of all rows refer to the same moment.
  const now = useNow();
  const tenants = usePagedRead(
    ['operator/tenants'],
    async ({ cursor }, options) => {
      // Maps the response to the `items` and `nextCursor` that the paged read expects.
      const page = await rpc('operator/tenants', { cursor }, options);
      return { items: page.tenants, nextCursor: page.nextCursor };
    },
    { failure: t("Couldn't load the platform.") },
  );
  const locale = dateLocaleForUi(language);
  // At most two decimals: 12.3456 becomes 12.35 in English. The footer that uses it is left out
  // when the hours are 0.
  const hours = new Intl.NumberFormat(locale, { maximumFractionDigits: 2 });
  return (
    <PagedGroup
      list={tenants}
      version={version}
      empty={t('No tenants yet.')}
      footer={
        unattributedHours > 0
          ? t('{hours} h of computer time from deleted environments is not counted.', {
              hours: hours.format(unattributedHours),
            })
          : undefined
      }
    >
      {(tenant) => (
        <SettingsRow
          title={tenant.name}
          {...tenantRow(tenant, {
            t,
            locale,
            relativeTime: (time) => formatActivityRelativeTime(time, { now, t }),
          })}
        />
      )}
    </PagedGroup>
  );
}
