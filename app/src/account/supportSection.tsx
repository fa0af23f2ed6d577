import { errorText } from '@wemblix/client/server';
import { wordFor } from '@wemblix/i18n';
import type {
  OperatorSupport,
  OperatorSupportSource,
  OperatorSupportStatus,
} from '@wemblix/schema/server';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { useResolvedAppearance } from '../appearance/theme';
import { rpc } from '../server/procedureCall';
import { presentMessageActionSheet } from '../ui/actionSheet';
import { SupportGroup } from './supportGroup';

interface SupportSectionProps {
  version: number;
  /** Called with an error message, or with undefined before each retry. */
  onMessage: (message: string | undefined) => void;
}

/** Support requests grouped by status. A tap changes the status. */
export function SupportSection({ version, onMessage }: SupportSectionProps) {
  const { t, locale } = useI18n();
  const colorScheme = useResolvedAppearance();
  const [moves, setMoves] = useState(0);
  const statuses: [OperatorSupportStatus, label: string][] = [
    ['new', wordFor('newRequests', locale)],
    ['doing', t('In progress')],
    ['waiting', t('Waiting')],
    ['done', t('Done')],
  ];
  const sourceLabels: Record<OperatorSupportSource, string> = {
    agent: t('Agent'),
    report: t('Report'),
    operator: t('Operator'),
  };

  const move = async (id: string, status: OperatorSupportStatus) => {
    onMessage(undefined);
    try {
      await rpc('operator/moveSupport', { id, status });
      setMoves((count) => count + 1);
    } catch (error) {
      onMessage(errorText(error, t("Couldn't load the platform.")));
    }
  };
  const offerStatuses = ({ id, title, status: current }: OperatorSupport) =>
    presentMessageActionSheet({
      title,
      colorScheme,
      cancel: t('Cancel'),
      more: t('More'),
      actions: [
        ...statuses
          .filter(([status]) => status !== current)
          .map(([status, text]) => ({ text, onPress: () => void move(id, status) })),
        { text: t('Back'), style: 'cancel', onPress() {} },
      ],
    });

  return statuses.map(([status, label]) => (
    <SupportGroup
      key={status}
      status={status}
      label={label}
      sourceLabels={sourceLabels}
      version={version + moves}
      onPress={offerStatuses}
    />
  ));
}
