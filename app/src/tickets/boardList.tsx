/*
 * Shows tickets grouped by status in a settings-style page that can be pulled to refresh. The list
 * changes no tickets itself: a row offers the other columns in a menu and reports the choice
 * through `onMove`, and the new arrangement arrives as new `sections`. The one piece of local
 * state is the refresh spinner.
 */
import { typeScale } from '@wemblix/client/appearance';
import {
  BOARD_COLUMN_STATUSES,
  type TicketSection,
  ticketStatusLabel,
} from '@wemblix/client/tickets';
import type { Ticket, TicketStatus } from '@wemblix/schema/spaces';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import { SettingsPage } from '../settings/settingsPage';
import { AlertText } from '../ui/alertText';
import { ActionsRow } from '../ui/menuRows';
import { PullToRefresh } from '../ui/pullToRefresh';
import { SettingsGroup } from '../ui/settingsRows';

interface BoardListProps {
  /**
   * The status is the React key of its group, so it may occur only once. A section without tickets
   * still renders its label.
   */
  sections: readonly TicketSection[];
  /**
   * Shown above the sections, which stay visible and usable.
   */
  error?: string;
  /**
   * Gets the ticket as it was before the move, and a target status that differs from its current
   * one.
   */
  onMove: (ticket: Ticket, status: TicketStatus) => void;
  onRefresh: () => Promise<void>;
}

export function BoardList({ sections, error, onMove, onRefresh }: BoardListProps) {
  const { t } = useI18n();
  const { native } = useTheme();
  // Set by the pull gesture alone, so a reload started elsewhere does not show the spinner.
  const [isRefreshing, setRefreshing] = useState(false);
  const refresh = async () => {
    setRefreshing(true);
    await onRefresh();
    setRefreshing(false);
  };
  return (
    <SettingsPage
      refreshControl={
        <PullToRefresh
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={native.secondaryLabel}
        />
      }
    >
      {error && (
        <AlertText style={[typeScale.secondary, { color: native.secondaryLabel }]}>
          {error}
        </AlertText>
      )}
      {sections.map(({ status, tickets }) => (
        <SettingsGroup key={status} label={ticketStatusLabel(status, t)}>
          {tickets.map((ticket) => (
            <TicketRow key={ticket.id} ticket={ticket} onMove={onMove} />
          ))}
        </SettingsGroup>
      ))}
    </SettingsPage>
  );
}

/** A ticket whose menu moves it to another column. */
function TicketRow({ ticket, onMove }: { ticket: Ticket } & Pick<BoardListProps, 'onMove'>) {
  const { t } = useI18n();
  // A ticket in the second of four columns would get the other three as targets. One whose status
  // has no column gets them all.
  const others = BOARD_COLUMN_STATUSES.filter((status) => status !== ticket.status);
  return (
    <ActionsRow
      title={ticket.title}
      detail={ticket.ref}
      menuTitle={t('Move to')}
      actions={others.map((status) => ({ id: status, title: ticketStatusLabel(status, t) }))}
      onAction={(action) => {
        // The menu returns the id of the action, which is the status itself. Looking it up among
        // the offered statuses gives it the type `TicketStatus` and drops an id that was not
        // offered.
        const chosen = others.find((status) => status === action);
        if (chosen) onMove(ticket, chosen);
      }}
    />
  );
}
