import { type MentionConnector, mentionConnectorsFrom } from '@wemblix/client/composer';
import { createRoutineMentionBatcher } from '@wemblix/client/routines';
import type { Bot } from '@wemblix/schema/bots';
import type { Routine } from '@wemblix/schema/routines';
import { useEffect, useState } from 'react';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';
import { useLatestActions } from '../ui/latestActions';

// Routines and connectors can also be mentioned, but rarely are: they are loaded when the user
// first types an "@" after opening the conversation or returning to it.

type MentionRoutine = Routine & { botName: string };

interface MentionLists {
  routines: readonly MentionRoutine[];
  connectors: readonly MentionConnector[];
}

interface MentionCatalogState extends MentionLists {
  /** Identifies the conversation, server, session and space of the lists. */
  scope: string;
  /** Set once loading was requested. Reset if it fails, or when the user leaves the conversation. */
  activation?: object;
}

const NOTHING: MentionLists = { routines: [], connectors: [] };

type Roster = readonly Pick<Bot, 'id' | 'name'>[];

/**
 * `key` identifies the conversation. `bots` must keep its identity while the bots are the same.
 */
export function useThreadMentionCatalog(
  key: string,
  bots: Roster,
  isVisible: boolean,
): MentionLists & { onMentionRequested: () => void } {
  'use no memo'; // Server, session and space are read from outside of React.
  const { apiBase, sessionGeneration, selectionId } = captureRequestScope();
  const scope = JSON.stringify([key, apiBase, sessionGeneration, selectionId]);
  const [state, setState] = useState<MentionCatalogState>({ ...NOTHING, scope });
  if (state.scope !== scope) setState({ ...NOTHING, scope });

  useEffect(() => {
    if (!isVisible) setState((current) => ({ ...current, activation: undefined }));
  }, [isVisible]);

  const { activation } = state;
  useEffect(() => {
    if (!activation || !bots.length) return;
    const abort = new AbortController();
    const update = (change: (current: MentionLists) => Partial<MentionCatalogState>) =>
      setState((current) =>
        current.activation === activation && !abort.signal.aborted
          ? { ...current, ...change(current) }
          : current,
      );
    const allowRetry = () => update(() => ({ activation: undefined }));
    loadMentionLists(bots, abort.signal, update).then(
      (isComplete) => !isComplete && allowRetry(),
      allowRetry,
    );
    return () => abort.abort();
  }, [activation, bots]);

  const actions = useLatestActions({
    onMentionRequested: () =>
      setState((current) =>
        current.scope === scope && !current.activation ? { ...current, activation: {} } : current,
      ),
  });
  return { ...(state.scope === scope && bots.length ? state : NOTHING), ...actions };
}

/**
 * Updates each list once it is loaded; an incomplete one doesn't replace an older one. Resolves to false
 * if any is incomplete, to allow a retry.
 */
async function loadMentionLists(
  bots: Roster,
  signal: AbortSignal,
  update: (change: (known: MentionLists) => Partial<MentionLists>) => void,
): Promise<boolean> {
  const scope = captureRequestScope();
  const requestContext = await captureApiRequestContext(scope.selectionId);
  const options = () => {
    if (signal.aborted || !scope.isCurrent()) throw new Error('Request aborted.');
    return { signal, requestContext };
  };
  const show = (list: Partial<MentionLists>, isReplaced: (known: MentionLists) => boolean) =>
    update((known) => {
      if (!scope.isCurrent()) return NOTHING;
      return isReplaced(known) ? list : {};
    });

  const loadRoutines = async () => {
    const lookUp = createRoutineMentionBatcher(
      async (botIds) => rpc('routines/listForMentions', { botIds }, options()),
      async (botId) => rpc('routines/list', { botId }, options()),
    );
    const found = await Promise.allSettled(bots.map(({ id }) => lookUp(id, signal)));
    const routines = found.flatMap((outcome, at) =>
      outcome.status === 'fulfilled'
        ? outcome.value.map((routine) => ({ ...routine, botName: bots[at]!.name }))
        : [],
    );
    const isComplete = found.every(({ status }) => status === 'fulfilled');
    show({ routines }, (known) => isComplete || known.routines.length === 0);
    return isComplete;
  };
  const loadConnectors = async () => {
    const [connections, catalog] = await Promise.allSettled([
      rpc('connections/list', {}, options()),
      rpc('connections/catalog', {}, options()),
    ]);
    const connectors = mentionConnectorsFrom(
      connections.status === 'fulfilled' ? connections.value : [],
      catalog.status === 'fulfilled' ? catalog.value : [],
    );
    const isComplete = connections.status === 'fulfilled' && catalog.status === 'fulfilled';
    show({ connectors }, (known) => isComplete || known.connectors.length === 0);
    return isComplete;
  };
  const isComplete = await Promise.all([loadRoutines(), loadConnectors()]);
  return scope.isCurrent() && isComplete.every(Boolean);
}
