/*
 * Loads the tickets of a space and shows them as a board, or a centred message or spinner while
 * there is nothing to list. The cached read supplies both the data and `change`, which edits that
 * data in place of a reload. A move goes to the server first, and the ticket it returns is then
 * put into the list, so a failed move leaves the ticket in its column.
 */
import { typeScale } from '@wemblix/client/appearance';
import { boardSections } from '@wemblix/client/tickets';
import { t } from '@wemblix/i18n';
import type { Ticket, TicketStatus } from '@wemblix/schema/spaces';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useTheme } from '../appearance/theme';
import type { rpc } from '../server/procedureCall';
import { type ServerRead, useServerRead } from '../server/serverRead';
import { useOpenedSpaceRpc } from '../settings/settingsRpc';
import { showFailure } from '../ui/failureAlert';
import { BoardList } from './boardList';

/** Tickets of the space in which the screen was opened. */
export function BoardScreen() {
  // Hides the imported `t` inside the component. `createTicketMoves` uses the imported one, since
  // it is no hook and cannot call `useI18n`.
  const { t } = useI18n();
  const { native } = useTheme();
  const call = useOpenedSpaceRpc();
  const load = async () => (await call('tickets/list', {})).tickets;
  const board = useServerRead(['tickets/list'], load, { failure: t('Try again.') });
  // Created once, because a new function in each render would start with an empty set and forget
  // which moves are running. It keeps the `call` of the first render, whereas `change` is passed
  // with each move.
  const [moveTicket] = useState(() => createTicketMoves(call));
  // With tickets, an error appears above the board. Without them, the error takes precedence over
  // "No tickets yet.", and the spinner shows only while there is neither data nor an error.
  const { data: tickets, error, reload, change } = board;

  return (
    <View style={[styles.page, { backgroundColor: native.groupedPage }]}>
      {tickets?.length ? (
        <BoardList
          sections={boardSections(tickets)}
          error={error}
          onMove={(ticket, status) => moveTicket(ticket, status, change)}
          onRefresh={reload}
        />
      ) : (
        <View style={styles.centred}>
          {tickets || error ? (
            <Text style={[typeScale.secondary, styles.message, { color: native.secondaryLabel }]}>
              {error ?? t('No tickets yet.')}
            </Text>
          ) : (
            <ActivityIndicator />
          )}
        </View>
      )}
    </View>
  );
}

/** Returns a function that moves a ticket, ignoring calls while the same ticket is being moved. */
function createTicketMoves(call: typeof rpc) {
  // Ids of tickets whose move is running. Different tickets can move at the same time, but a
  // second choice for the same ticket is dropped, not queued.
  const moving = new Set<string>();
  return async (
    { id }: Ticket,
    status: TicketStatus,
    change: ServerRead<Ticket[]>['change'],
  ): Promise<void> => {
    if (moving.has(id)) return;
    moving.add(id);
    // Cancels a pending refetch, whose response would revert the move.
    change((tickets) => tickets);
    await showFailure(async () => {
      const moved = await call('tickets/move', { id, status });
      // Replaces the old copy by id and puts the moved ticket first: moving B in A, B, C gives B,
      // A, C. Without the filter, B would be listed twice.
      change((tickets) => [moved, ...tickets.filter((ticket) => ticket.id !== id)]);
    }, t('Could not move the ticket'));
    moving.delete(id);
  };
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  centred: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32 },
  message: { textAlign: 'center' },
});
