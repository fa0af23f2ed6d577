import { type MentionConnector, mentionConnectorsFrom } from '@wemblix/client/composer';
import { createRoutineMentionBatcher } from '@wemblix/client/routines';
import type { Bot } from '@wemblix/schema/bots';
import type { Routine } from '@wemblix/schema/routines';
import { useEffect, useState } from 'react';

import { rpc } from '../server/procedureCall';
import { captureApiRequestContext } from '../server/requestContext';
import { captureRequestScope } from '../session/requestScope';

// Routines and connectors can be mentioned too, yet few messages do so: nothing is loaded before the
// user has typed an "@".

type MentionRoutine = Routine & { botName: string };

interface MentionLists {
  routines: readonly MentionRoutine[];
  connectors: readonly MentionConnector[];
}

interface MentionCatalogState extends MentionLists {
  /** Whose lists they are: of which conversation, server, session and space. */
  scope: string;
  /** A request to load them, which is over only when it has failed. */
  activation?: object;
}

const NOTHING: MentionLists = { routines: [], connectors: [] };

type Roster = readonly Pick<Bot, 'id' | 'name'>[];

/** The `key` names the conversation and the visit; a list of bots with the same ones is the same list. */
export function useThreadMentionCatalog(
  key: string,
  bots: Roster,
): MentionLists & { onMentionRequested: () => void } {
  'use no memo'; // Server, session and space are read anew with each drawing.
  const { apiBase, sessionGeneration, selectionId } = captureRequestScope();
  const scope = JSON.stringify([key, apiBase, sessionGeneration, selectionId]);
  const [state, setState] = useState<MentionCatalogState>({ ...NOTHING, scope });
  if (state.scope !== scope) setState({ ...NOTHING, scope });

  const { activation } = state;
  useEffect(() => {
    if (!activation || !bots.length) return;
    const left = new AbortController();
    const update = (changes: Partial<MentionCatalogState>) =>
      setState((current) =>
        current.activation === activation && !left.signal.aborted
          ? { ...current, ...changes }
          : current,
      );
    loadMentionLists(bots, left.signal, update).then(
      (isComplete) => !isComplete && update({ activation: undefined }),
      () => update({ activation: undefined }),
    );
    return () => left.abort();
  }, [activation, bots]);

  return {
    ...(state.scope === scope && bots.length ? state : NOTHING),
    onMentionRequested: () =>
      setState((current) =>
        current.scope === scope && !current.activation ? { ...current, activation: {} } : current,
      ),
  };
}

/** Shows each list as soon as it is there. False when something is missing, and can be asked again. */
async function loadMentionLists(
  bots: Roster,
  signal: AbortSignal,
  show: (lists: Partial<MentionLists>) => void,
): Promise<boolean> {
  const asked = captureRequestScope();
  const requestContext = await captureApiRequestContext(asked.selectionId);
  const options = () => {
    if (signal.aborted || !asked.isCurrent()) throw new Error('Request aborted.');
    return { signal, requestContext };
  };
  const showIfCurrent = (lists: Partial<MentionLists>) => show(asked.isCurrent() ? lists : NOTHING);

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
    showIfCurrent({ routines });
    return found.every(({ status }) => status === 'fulfilled');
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
    showIfCurrent({ connectors });
    return connections.status === 'fulfilled' && catalog.status === 'fulfilled';
  };
  const isComplete = await Promise.all([loadRoutines(), loadConnectors()]);
  return asked.isCurrent() && isComplete.every(Boolean);
}
