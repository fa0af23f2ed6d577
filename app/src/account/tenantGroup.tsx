import { tenantRow } from '@wemblix/client/account';
import { formatActivityRelativeTime } from '@wemblix/client/text';
import { dateLocaleForUi } from '@wemblix/i18n';

import { useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import { SettingsRow } from '../ui/settingsRows';
import { PagedGroup } from './pagedGroup';
import { usePagedList } from './pagedList';

async function fetchTenants(cursor?: string) {
  const { tenants: items, nextCursor } = await rpc('operator/tenants', cursor ? { cursor } : {});
  return { items, nextCursor };
}

interface TenantGroupProps {
  version: number;
  /** Computer time that belongs to no tenant any more. */
  unattributedHours: number;
}

export function TenantGroup({ version, unattributedHours }: TenantGroupProps) {
  const { t } = useI18n();
  const tenants = usePagedList('tenants', fetchTenants, {
    version,
    failure: t("Couldn't load the platform."),
  });
  const locale = dateLocaleForUi();
  const hours = new Intl.NumberFormat(locale, { maximumFractionDigits: 2 });
  return (
    <PagedGroup
      list={tenants}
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
          {...tenantRow(tenant, { t, locale, relativeTime: formatActivityRelativeTime })}
        />
      )}
    </PagedGroup>
  );
}
