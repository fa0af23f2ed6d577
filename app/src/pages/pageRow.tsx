/*
 * Shows a page in a list with its title, its last update and a menu. Taps and menu choices both go
 * to `onAction` with the page, so the row itself changes nothing.
 */
import { formatActivityRelativeTime } from '@wemblix/client/text';
import type { PageSummary } from '@wemblix/schema/artifacts';

import { useI18n } from '../appearance/language';
import { useMobileTokens } from '../appearance/theme';
import { PageIcon } from '../markdown/pageIcon';
import { RowMenu } from '../ui/rowMenu';
import { SettingsRow } from '../ui/settingsRows';
import type { PageAction } from './pageActions';

interface PageRowProps {
  page: PageSummary;
  /**
   * The age of the last update is measured from this time, so the list decides when the ages move
   * on.
   */
  now: number;
  onAction: (action: PageAction, page: PageSummary) => void;
}

/** Row of a page. A long press opens its menu. */
export function PageRow({ page, now, onAction }: PageRowProps) {
  const { t } = useI18n();
  const tokens = useMobileTokens();
  const { title, pinned, updatedAt } = page;
  const isShared = page.visibility === 'link';
  const updated = formatActivityRelativeTime(updatedAt, { now, t });
  // The IDs are the action names themselves, which is why the cast in `onAction` holds. "Copy
  // link" is left out unless the page is shared by link.
  const actions: { id: PageAction; title: string; attributes?: { destructive: true } }[] = [
    { id: 'open', title: t('Open') },
    { id: 'rename', title: t('Rename') },
    { id: 'share', title: t('Share') },
    ...(isShared ? [{ id: 'copy' as const, title: t('Copy link') }] : []),
    { id: 'pin', title: pinned ? t('Unpin') : t('Pin') },
    { id: 'delete', title: t('Delete'), attributes: { destructive: true } },
  ];
  // The trigger props are spread first, so the row's own `onPress` wins and a tap opens the page.
  return (
    <RowMenu title={title} actions={actions} onAction={(id) => onAction(id as PageAction, page)}>
      {(trigger) => (
        <SettingsRow
          {...trigger}
          title={title}
          detail={isShared ? `${t('Shared')} · ${updated}` : updated}
          chevron="right"
          leading={<PageIcon colors={tokens} width={26} />}
          onPress={() => onAction('open', page)}
        />
      )}
    </RowMenu>
  );
}
