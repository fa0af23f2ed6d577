import type {
  OperatorSupport,
  OperatorSupportSource,
  OperatorSupportStatus,
} from '@wemblix/schema/server';

import { useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import { SettingsRow } from '../ui/settingsRows';
import { PagedGroup } from './pagedGroup';
import { usePagedList } from './pagedList';

interface SupportGroupProps {
  status: OperatorSupportStatus;
  label: string;
  sourceLabels: Readonly<Record<OperatorSupportSource, string>>;
  version: number;
  onPress: (support: OperatorSupport) => void;
}

/** The support requests of one status. */
export function SupportGroup(props: SupportGroupProps) {
  const { status, label, sourceLabels, version, onPress } = props;
  const { t } = useI18n();
  const supports = usePagedList(
    `supports:${status}`,
    async (cursor) => {
      const page = await rpc('operator/supports', { status, ...(cursor && { cursor }) });
      return { items: page.supports, nextCursor: page.nextCursor };
    },
    { version, failure: t("Couldn't load the platform.") },
  );
  return (
    <PagedGroup list={supports} label={label} empty={t('No supports.')}>
      {(support) => (
        <SettingsRow
          title={support.title}
          detail={`${support.organizationName} · ${sourceLabels[support.source]}`}
          chevron="right"
          onPress={() => onPress(support)}
        />
      )}
    </PagedGroup>
  );
}
