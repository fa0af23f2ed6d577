/*
 * Shows the connection card and runs the authorization behind its button. An attempt first checks
 * the connections begun earlier, begins a new one only if none of them is connected, polls until
 * it is, and then notifies the bot. The ids of begun connections are kept in a stored record, so a
 * card mounted later can pick up the result without another press. An abort controller per attempt
 * keeps a replaced or unmounted attempt from going on to the next step.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import {
  appConnectedInput,
  appConnectPresentation,
  waitForConnection,
} from '@wemblix/client/integrations';
import { errorStatus, errorText, isRetryableError } from '@wemblix/client/server';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { useTextScale } from '../../appearance/systemTextScale';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { afterReturn } from '../../integrations/browserReturn';
import { ConnectorIcon } from '../../integrations/connectorIcon';
import { openExternalAddress } from '../../platform/externalAddress';
import { rpcIn } from '../../server/spaceCall';
import { returnRecord } from '../../session/returnRecord';
import { NativeActionButton } from '../../ui/actionButton';
import { AlertText } from '../../ui/alertText';
import { useOfflineError } from '../../ui/offlineError';
import type { CardProps } from '../messageProps';
import { useThreadReadOnly } from '../threadReadOnly';
import { awaitChange } from './cardAction';

/** Less would break the names of apps. The button then gets a line of its own. */
const MIN_TITLE_WIDTH = 92;

/** Connects an app that the bot needs. */
export function AppConnectCard(props: CardProps<'app_connect'>) {
  const { block, message, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const readOnly = useThreadReadOnly();
  const { isConnected, busy, error, connect } = useAppConnection(props);
  // `isConnected` overrides the status in the block, so the card can show success before the
  // message itself is updated.
  const { title, description, connected, showAuthorize, actionLabel } = appConnectPresentation(
    { ...block, status: isConnected ? 'connected' : block.status },
    { busy, t },
  );
  return (
    <View
      role="group"
      aria-label={t('{name} connection', { name: block.name })}
      style={styles.card}
    >
      <View style={styles.row}>
        <ConnectorIcon name={block.name} logo={block.logo} size={40} />
        <View style={[styles.texts, { minWidth: MIN_TITLE_WIDTH * useTextScale() }]}>
          <Text {...actionProps} style={styles.title}>
            {title}
          </Text>
          {description !== '' && (
            <Text numberOfLines={1} style={styles.description}>
              {description}
            </Text>
          )}
        </View>
        {connected && <Text style={styles.connected}>{actionLabel}</Text>}
        {showAuthorize && !readOnly && message.threadId && (
          <NativeActionButton
            label={actionLabel}
            accessibilityLabel={t('Connect {name}', { name: block.name })}
            fill={false}
            size="compact"
            busy={busy}
            style={styles.connect}
            onPress={connect}
          />
        )}
      </View>
      {error && !connected && <AlertText style={styles.error}>{error}</AlertText>}
    </View>
  );
}

/** About two minutes. */
const ATTEMPTS = 60;

/**
 * Opens the authorization page and polls until the app is connected. A new attempt and unmounting
 * abort the previous one.
 */
function useAppConnection(props: CardProps<'app_connect'>) {
  const { block, message, thread } = props;
  const { t } = useI18n();
  const [isConnected, setConnected] = useState(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  useOfflineError(error, () => setError(undefined));
  // Also tells whether this mount has started an attempt at all, which `resume` relies on.
  const latest = useRef<AbortController>(undefined);
  // The ref is read at unmount, not when the effect runs, so the newest attempt is the one
  // aborted.
  useEffect(() => () => latest.current?.abort(), []);

  const rpc = rpcIn(thread.spaceId);
  const { connectorId, provider, name: displayName } = block;
  /** The connections that the user was asked to authorize, until the bot is notified. */
  const [begun] = useState(() =>
    returnRecord<string[]>(`connections ${message.id} ${connectorId} ${provider}`),
  );

  /** The user may authorize a connection after its polling has ended. */
  async function findAuthorized(connectionIds: readonly string[], signal: AbortSignal) {
    // Asks one after another, oldest first, and stops at the first connected one. With two ids of
    // which only the second is connected, that takes two requests.
    for (const connectionId of connectionIds) {
      // A failure with a status counts as "not connected" and the loop moves on to the next id.
      // One without a status ends the whole search.
      const connection = await rpc('connections/complete', { connectionId }, { signal }).catch(
        (failure) => {
          // Without a response, it may be authorized: another one would connect the account twice.
          if (errorStatus(failure) === undefined) throw failure;
        },
      );
      if (connection?.status === 'connected') return connection;
    }
    return undefined;
  }

  async function authorize(earlier: readonly string[], signal: AbortSignal) {
    const { connectionId, authorizationUrl } = await rpc(
      'connections/begin',
      { connectorId, provider, displayName },
      { signal },
    );
    // Saved before the page opens, because the app may not survive the visit to the browser.
    // Earlier ids are kept: `['first']` becomes `['first', 'id']`.
    await begun.save([...earlier, connectionId]);
    // Checked after saving, so the new id is recorded even if the card is gone, but no page opens
    // for it.
    if (signal.aborted) return undefined;
    if (authorizationUrl) await openExternalAddress(authorizationUrl);
    // Enables the button again while the polling below goes on. A press then starts a new attempt,
    // which aborts this one.
    const cancelRetry = afterReturn(() => setBusy(false));
    // Each poll checks the earlier connections before the new one. With one earlier id and nothing
    // connected yet, a poll thus makes two requests.
    const outcome = await waitForConnection(
      connectionId,
      // The page of an earlier attempt may still be open.
      async (input) =>
        (await findAuthorized(earlier, signal)) ?? rpc('connections/complete', input, { signal }),
      { signal, attempts: ATTEMPTS },
    );
    // A countdown that is still running would otherwise enable the button while the bot is being
    // notified.
    cancelRetry();
    if (outcome.status === 'pending') setError(t('Authorization timed out. Please try again.'));
    return outcome.status === 'connected' ? outcome.row : undefined;
  }

  // With `mayAuthorize` false, it only looks for a connection that was authorized meanwhile and
  // quietly ends if there is none. No page opens without a press.
  async function attempt(signal: AbortSignal, mayAuthorize: boolean) {
    const earlier = (await begun.load()) ?? [];
    let connection = await findAuthorized(earlier, signal);
    // A replaced attempt must stop here, or it would begin a connection next to that of its
    // successor.
    if (signal.aborted) return;
    if (mayAuthorize) connection ??= await authorize(earlier, signal);
    if (!connection) return;
    const { id } = connection;
    // The button may have been enabled since the user's return, so it has to be blocked again for
    // the notification.
    setBusy(true);
    // Before the request, so that a card that is mounted meanwhile doesn't send it as well.
    await begun.forget();
    const botId = message.botId ?? thread.botId ?? '';
    const told = appConnectedInput(botId, message.threadId, block, message.id);
    await awaitChange(
      props,
      rpc('onboarding/appConnected', told),
      (now) => now.provider === provider && now.status === 'connected',
    ).catch((failure) => {
      // After a rejection, the authorization may have been revoked. Otherwise, a retry can use it.
      if (isRetryableError(failure)) void begun.save([id]);
      // Passed on so that `start` can display it.
      throw failure;
    });
    if (!signal.aborted) setConnected(true);
  }

  const start = (mayAuthorize: boolean) => {
    // The previous attempt is aborted before the new controller takes its place in `latest`.
    // Afterwards, nothing would refer to the old one.
    latest.current?.abort();
    const current = new AbortController();
    latest.current = current;
    setBusy(true);
    setError(undefined);
    attempt(current.signal, mayAuthorize)
      .catch((failure) => {
        // An aborted attempt may fail late, and its error would then appear under the attempt that
        // replaced it.
        if (!current.signal.aborted)
          setError(errorText(failure, t('Could not authorize this app')));
      })
      .finally(() => {
        // A replaced attempt also gets here, possibly while its successor is running. Without the
        // comparison, it would enable the button too early.
        if (latest.current === current) setBusy(false);
      });
  };

  // Android may have ended the app while the user authorized the connection.
  const resume = useEffectEvent(() => latest.current ?? start(false));
  const isPending = block.status !== 'connected';
  useEffect(() => {
    if (!isPending) return undefined;
    // The record loads asynchronously. The flag keeps a late result from starting an attempt after
    // unmounting or once the block is connected.
    let isMounted = true;
    // Nothing is known if no connection was begun or the bot was already notified. `resume` also
    // does nothing if a press has started an attempt in the meantime.
    void begun.load().then((known) => {
      if (known && isMounted) resume();
    });
    return () => {
      isMounted = false;
    };
  }, [begun, isPending]);
  return { isConnected, busy, error, connect: () => start(true) };
}

const createStyles = ({ native, tokens }: Theme) =>
  StyleSheet.create({
    card: { width: '100%', gap: 8, padding: 14, borderRadius: 18, backgroundColor: native.fill },
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
    texts: { flex: 1, gap: 2 },
    title: { ...typeScale.cardTitle, color: native.label },
    description: { ...typeScale.secondary, color: native.secondaryLabel },
    connect: { alignSelf: 'center', paddingHorizontal: 14 },
    connected: { ...typeScale.secondary, fontWeight: fontWeight.medium, color: tokens.success },
    error: { ...typeScale.caption, color: tokens.destructive },
  });
