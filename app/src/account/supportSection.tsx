/*
 * Shows one list of support requests per status and moves a request to another status through an
 * action sheet. A tap in any group reaches `offerStatuses`, the chosen action calls `move`, and a
 * successful move raises a counter that is passed on to all groups.
 */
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
import type { RunTask } from '../ui/busyAction';
import { SupportGroup } from './supportGroup';

interface SupportSectionProps {
  version: number;
  run: RunTask;
}

/** Support requests grouped by status. A tap changes the status. */
export function SupportSection({ version, run }: SupportSectionProps) {
  const { t, locale } = useI18n();
  const colorScheme = useResolvedAppearance();
  // Successful moves since mounting. Added to the parent's `version`: with version 3 and two
  // moves, the groups receive 5. All of them get it, because a move takes a request out of one
  // list and puts it into another.
  const [moves, setMoves] = useState(0);
  // The order here is the order of the groups on screen and of the actions in the sheet.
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

  const move = (id: string, status: OperatorSupportStatus) =>
    run(async () => {
      await rpc('operator/moveSupport', { id, status });
      // Not reached if the request throws, so a failed move does not touch the lists.
      setMoves((count) => count + 1);
    }, t("Couldn't load the platform."));
  // Leaves out the status the request already has: one that is in progress gets "new", "waiting"
  // and "done", followed by "Back", which does nothing.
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
