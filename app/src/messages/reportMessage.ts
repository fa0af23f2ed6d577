/*
 * Lets the user report a message: an action sheet offers the reasons, and the chosen one is sent
 * as a call in the message's space. An alert then tells whether the call succeeded. Closing the
 * sheet without a choice sends nothing.
 */
import type { Appearance } from '@wemblix/client/appearance';
import { t } from '@wemblix/i18n';
import type { ContentReportReason } from '@wemblix/schema/thread';

import { showAlert } from '../platform/alerts';
import { rpcIn } from '../server/spaceCall';
import { presentMessageActionSheet } from '../ui/actionSheet';

const REASONS = {
  harassment: 'Harassment',
  hate: 'Hate',
  sexual: 'Sexual content',
  violence: 'Violence',
  spam: 'Spam',
  other: 'Something else',
} as const satisfies Record<ContentReportReason, string>;

/** Asks for a reason and reports the message to the operator. `spaceId` is its space. */
export function reportMessage(
  targetId: string,
  colorScheme: Appearance,
  spaceId?: string | null,
): void {
  // Success and failure are two handlers of one then, so a failed call ends in an alert and the
  // caller can discard the promise.
  const report = (reason: ContentReportReason) =>
    rpcIn(spaceId)('safety/report', { targetKind: 'message', targetId, reason }).then(
      () => showAlert(t("Report sent. We'll review it.")),
      () => showAlert(t('Could not send the report')),
    );
  // Object.entries types its keys as plain strings; the cast restores the reason type that report
  // expects.
  const reasons = Object.entries(REASONS) as [ContentReportReason, (typeof REASONS)['hate']][];
  presentMessageActionSheet({
    title: t('Report this'),
    cancel: t('Cancel'),
    more: t('More'),
    colorScheme,
    actions: reasons.map(([reason, label]) => ({
      text: t(label),
      onPress: () => void report(reason),
    })),
  });
}
