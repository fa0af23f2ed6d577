import { OTHER_PLUGINS } from '@wemblix/client/integrations';
import type { t as translate } from '@wemblix/i18n';

/** Returns the label of a plugin category, or its key if it is unknown. */
export const categoryLabels =
  (t: typeof translate) =>
  (category: string): string => {
    const labels: Record<string, string> = {
      productivity: t('Productivity'),
      communication: t('Communication'),
      sales: t('Sales & CRM'),
      marketing: t('Marketing'),
      finance: t('Finance'),
      people: t('Recruiting & HR'),
      design: t('Design'),
      code: t('Developer'),
      data: t('Data'),
      ops: t('Security & Ops'),
      [OTHER_PLUGINS]: t('More'),
    };
    return labels[category] ?? category;
  };
