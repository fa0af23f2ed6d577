/*
 * Asks whether a bot may use an MCP server, shows the server's address, and sends the user's
 * decision. The card hands its props to one part for the address and one for the decision. The
 * latter renders the status that useMcpDecision derives from the block and from a decision made on
 * this device. Approving and dismissing take the same path: send the request, wait for the change,
 * then record the decision locally, so the outcome shows even while the block still says pending.
 */
import { fontWeight, typeScale } from '@wemblix/client/appearance';
import { displayApiHost } from '@wemblix/client/server';
import { revealOrderControls } from '@wemblix/client/text';
import type { BlockOfKind } from '@wemblix/schema/thread';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { rpcIn } from '../../server/spaceCall';
import { NativeActionButton } from '../../ui/actionButton';
import { useMovedListGuard } from '../../ui/secondTap';
import type { CardProps } from '../messageProps';
import { useThreadReadOnly } from '../threadReadOnly';
import { awaitChange, useCardAction } from './cardAction';
import { CardSurface } from './cardSurface';

/** A bot's request to use the tools of an MCP server. */
export function McpApprovalCard(props: CardProps<'mcp_approval'>) {
  const { block, thread, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const title = t('Connect MCP server {name}', { name: block.name });
  return (
    <CardSurface thread={thread}>
      <View role="group" aria-label={title} style={styles.content}>
        <View style={styles.header}>
          <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.badge}>
            <Text style={styles.letter}>M</Text>
          </View>
          <View style={styles.texts}>
            <Text {...actionProps} style={styles.title}>
              {title}
            </Text>
            <Endpoint {...block} />
          </View>
        </View>
        <Decision {...props} />
      </View>
    </CardSurface>
  );
}

/** Shows the host separately: the start of a long URL could disguise it. */
function Endpoint({ endpoint, transport }: BlockOfKind<'mcp_approval'>) {
  const styles = useThemedStyles(createStyles);
  // A server without an endpoint is described by its transport, such as "stdio (stdio)".
  const address = endpoint ?? `stdio (${transport})`;
  // The host gets its own line if it differs from the address. That line has no length limit,
  // while the address is cut after two lines. Both pass through revealOrderControls, so U+202E
  // appears as "[U+202E]" and can't reorder what the user reads before approving.
  const host = displayApiHost(address);
  return (
    <>
      {host !== address && <Text style={styles.text}>{revealOrderControls(host)}</Text>}
      <Text numberOfLines={2} style={styles.quiet}>
        {revealOrderControls(address)}
      </Text>
    </>
  );
}

/** The decision, or the buttons for it. */
function Decision(props: CardProps<'mcp_approval'>) {
  const { block, actionProps } = props;
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  const readOnly = useThreadReadOnly();
  const { status, busy, approve, dismiss } = useMcpDecision(props);
  // Approve runs through this guard, since it grants access to tools; dismissing is called
  // directly.
  const unlessMoved = useMovedListGuard();
  // The outcomes are checked before readOnly, so a read-only thread still shows a settled
  // decision. It hides just the open question and its buttons.
  if (status === 'connected') return <Text style={styles.connected}>{t('Connected.')}</Text>;
  if (status === 'dismissed')
    return <Text style={styles.quiet}>{t('Dismissed. Reconnect anytime from MCP settings.')}</Text>;
  if (readOnly) return null;
  const menu = {
    accessibilityActions: actionProps.accessibilityActions,
    onAccessibilityAction: actionProps.onAccessibilityAction,
  };
  // A server that needs OAuth can't be approved here: the text points to the web app, and "Not
  // now" is the one button left.
  return (
    <>
      <Text style={styles.text}>
        {block.needsOAuth
          ? t('Finish MCP authorization in the web app.')
          : t('Approve this server to let your agent use its tools.')}
      </Text>
      <View style={styles.buttons}>
        {!block.needsOAuth && (
          <NativeActionButton
            {...menu}
            label={t('Approve')}
            fill={false}
            disabled={busy}
            onPress={() => unlessMoved(approve)}
          />
        )}
        <NativeActionButton
          {...menu}
          label={t('Not now')}
          prominence="secondary"
          disabled={busy}
          onPress={dismiss}
        />
      </View>
    </>
  );
}

type Status = NonNullable<BlockOfKind<'mcp_approval'>['status']>;

function useMcpDecision(props: CardProps<'mcp_approval'>) {
  const { block, message, thread } = props;
  const { t } = useI18n();
  // Two separate actions, so that each has its own error text. Their busy states are joined below,
  // so a running approval also disables "Not now", and the other way round.
  const approval = useCardAction(t('Could not approve this server'));
  const dismissal = useCardAction(t('Could not complete action'));
  // Here 'pending' means that nothing was decided on this device.
  const [decided, setDecided] = useState<Status>('pending');
  const received = block.status ?? 'pending';
  const [lastReceived, setLastReceived] = useState(received);
  // A later status from the server replaces the local decision: it may ask again.
  if (received !== lastReceived) {
    // Setting state during render makes React render again before it shows anything. lastReceived
    // must change here, or the condition would stay true and the renders would never end. Example:
    // after a local 'connected', the block goes from pending to connected and back to pending; the
    // local value was reset, so the buttons return.
    setLastReceived(received);
    setDecided('pending');
  }

  const rpc = rpcIn(thread.spaceId);
  const botId = message.botId ?? thread.botId ?? '';
  const { serverId } = block;
  const input = { botId, serverId, threadId: message.threadId };
  const decide = async (request: Promise<unknown>, decision: Status) => {
    // The block must be about the same server and have the chosen status to count as the change.
    // If this wait rejects, setDecided isn't reached, and the question stays open for another try.
    await awaitChange(
      props,
      request,
      (now) => now.serverId === serverId && now.status === decision,
    );
    setDecided(decision);
  };
  // A settled status from the server wins. With 'pending' received and 'dismissed' decided, the
  // result is 'dismissed'; with 'connected' received, it is 'connected' whatever was decided.
  return {
    status: received === 'pending' ? decided : received,
    busy: approval.busy || dismissal.busy,
    // The request is created inside the callback, so it isn't sent unless run calls it.
    approve: () => approval.run(() => decide(rpc('mcp/assignments/approve', input), 'connected')),
    dismiss: () => dismissal.run(() => decide(rpc('mcp/assignments/dismiss', input), 'dismissed')),
  };
}

/**
 * The flex of the texts keeps a long title or URL within the space beside the badge.
 */
const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    content: { gap: 12 },
    header: { flexDirection: 'row', gap: 12 },
    badge: {
      width: 28,
      height: 28,
      borderRadius: 8,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: tokens.accent,
    },
    letter: { ...typeScale.secondary, fontWeight: fontWeight.semibold, color: tokens.foreground },
    texts: { flex: 1, gap: 2 },
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    text: { ...typeScale.secondary, color: tokens.foreground },
    quiet: { ...typeScale.secondary, color: tokens.mutedForeground },
    connected: { ...typeScale.secondary, color: tokens.success },
    buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  });
