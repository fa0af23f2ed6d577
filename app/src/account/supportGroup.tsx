/*
 * Lists the support requests of one status, loaded page by page, and reports a tapped request to
 * the parent. The group changes nothing itself; the parent passes a different `version` after a
 * change.
 */
import type {
  OperatorSupport,
  OperatorSupportSource,
  OperatorSupportStatus,
} from '@wemblix/schema/server';

import { useI18n } from '../appearance/language';
import { usePagedRead } from '../server/pagedRead';
import { rpc } from '../server/procedureCall';
import { SettingsRow } from '../ui/settingsRows';
import { PagedGroup } from './pagedGroup';

interface SupportGroupProps {
  status: OperatorSupportStatus;
  label: string;
  /**
   * The type demands a label for each source, but the row falls back to the raw source if the
   * server sends one that has no label here.
   */
  sourceLabels: Readonly<Record<OperatorSupportSource, string>>;
  version: number;
  onPress: (support: OperatorSupport) => void;
}

export function SupportGroup(props: SupportGroupProps) {
  const { status, label, sourceLabels, version, onPress } = props;
  const { t } = useI18n();
  // The status is part of the first argument too, which sets this read apart from those of the
  // other groups.
  const supports = usePagedRead(
    ['operator/supports', status],
    async ({ cursor }, options) => {
      // Renames `supports` to `items`, the shape shared by paged lists. `nextCursor` comes back in
      // as `cursor` for the following page.
      const page = await rpc('operator/supports', { status, cursor }, options);
      return { items: page.supports, nextCursor: page.nextCursor };
    },
    { failure: t("Couldn't load the platform.") },
  );
  return (
    <PagedGroup list={supports} version={version} label={label} empty={t('No supports.')}>
      {(support) => (
        <SettingsRow
          title={support.title}
          detail={`${support.organizationName} · ${sourceLabels[support.source] ?? support.source}`}
          chevron="right"
          onPress={() => onPress(support)}
        />
      )}
    </PagedGroup>
  );
}
