/*
 * Renders a bot's question about an image request as a card with choices. A block whose request is
 * missing or expired gets a short notice instead, with declining as its one action. Both variants
 * send the answer through actions.answer together with the message. A logo picked in the choices
 * is first uploaded as an artifact to the thread's space, and the choices get back its id and
 * name. The request itself comes from the block on each render; the card holds no state of its
 * own.
 */
import { typeScale } from '@wemblix/client/appearance';
import { isExpiredImageApproval, studioImageCopy } from '@wemblix/client/creative';
import { plainAskTitle } from '@wemblix/client/messages';
import { newClientId } from '@wemblix/client/text';
import type { AskBlock } from '@wemblix/schema/thread';
import { StyleSheet, Text, View } from 'react-native';

import { useI18n } from '../../appearance/language';
import { type Theme, useThemedStyles } from '../../appearance/theme';
import { ARTIFACT_DOWNLOAD_TIMEOUT_MS } from '../../artifacts/artifactRequests';
import { pickBrandPng } from '../../attachments/filePickers';
import { ImageRequestChoices } from '../../creative/imageRequestCard';
import type { ImageRequestProps } from '../../creative/imageRequestState';
import { rpcIn } from '../../server/spaceCall';
import type { CardProps, MessageThread } from '../messageProps';
import { ApprovalActions } from './askActions';
import { CardSurface } from './cardSurface';

/** Whether the question is about an image request, rather than a simple one with buttons. */
export const isImageAsk = (ask: AskBlock): boolean =>
  isExpiredImageApproval(ask) || Boolean(ask.imageRequest?.stage || ask.imageRequest?.offer);

/** Options or approval of an image request. */
export function ImageAskCard(props: CardProps<'ask'>) {
  const { block, message, thread, actions, actionProps, canAnswer } = props;
  const { locale } = useI18n();
  const styles = useThemedStyles(createStyles);
  const { imageRequest: request, approvalEffectId, text, status, answer } = block;
  // isImageAsk also accepts an expired approval, so the request can be absent here. Past this line
  // it is defined, which the destructuring below needs. The hooks stay above this return, so their
  // order is the same when a request expires between two renders.
  if (!request || isExpiredImageApproval(block)) return <ExpiredRequest {...props} />;
  // A request can have an offer but no stage; its title then comes from the text of the question.
  // The key of the choices is the first of approvalEffectId, planId and stage that is set, so a
  // change from plan p1 to p2 without an approval mounts new choices and drops the local state of
  // the old ones.
  const { stage, planId, description } = request;
  return (
    <CardSurface thread={thread}>
      <Text {...actionProps} style={styles.title}>
        {stage ? studioImageCopy(locale)[stage] : plainAskTitle(text)}
      </Text>
      {description && <Text style={styles.description}>{description}</Text>}
      <View style={styles.request}>
        <ImageRequestChoices
          key={approvalEffectId ?? planId ?? stage}
          request={request}
          answered={status === 'answered'}
          answer={answer}
          disabled={canAnswer !== true}
          messageMenu={{
            accessibilityActions: actionProps.accessibilityActions,
            onAccessibilityAction: actionProps.onAccessibilityAction,
          }}
          onPreviewReference={({ artifactId, name, mimeType = 'image/png' }) =>
            artifactId && actions.previewImage({ artifactId, name, mimeType })
          }
          onUploadLogo={logoUpload(thread)}
          onAnswer={(choice) => actions.answer(message, { answer: choice })}
        />
      </View>
    </CardSurface>
  );
}

/** The server no longer supports this request. The bot continues after it is declined. */
function ExpiredRequest({ message, thread, actions, actionProps, canAnswer }: CardProps<'ask'>) {
  const { t } = useI18n();
  const styles = useThemedStyles(createStyles);
  return (
    <CardSurface thread={thread}>
      <Text {...actionProps} style={styles.expired}>
        {t('This image request has expired. Decline it and ask for a new plan.')}
      </Text>
      {canAnswer && (
        <View style={styles.request}>
          <ApprovalActions
            accessibilityActions={actionProps.accessibilityActions}
            onAccessibilityAction={actionProps.onAccessibilityAction}
            actions={[{ id: 'deny', label: 'Deny' }]}
            approval
            disabled={canAnswer !== true}
            onAnswer={(answer) => actions.answer(message, { answer })}
          />
        </View>
      )}
    </CardSurface>
  );
}

/**
 * Binds the space when the card renders, and returns the function that the choices call with the
 * target of the upload. A rejected pick or upload isn't caught here, so it reaches that caller.
 */
const logoUpload =
  ({ spaceId }: MessageThread): ImageRequestProps['onUploadLogo'] =>
  async (uploadTo) => {
    const logo = await pickBrandPng();
    // Without a picked logo, nothing is sent, and the caller gets undefined.
    if (!logo) return undefined;
    // Later spreads win: a field of the logo replaces one of the same name in uploadTo, and
    // neither can replace the nonce. Each upload gets a new nonce, even for the same picture.
    const file = { ...uploadTo, ...logo, clientNonce: newClientId() };
    const { id } = await rpcIn(spaceId)('artifacts/create', file, {
      timeoutMs: ARTIFACT_DOWNLOAD_TIMEOUT_MS,
    });
    // The reference has no mimeType. If it is previewed like this, onPreviewReference above falls
    // back to image/png.
    return { artifactId: id, name: logo.name };
  };

const createStyles = ({ tokens }: Theme) =>
  StyleSheet.create({
    title: { ...typeScale.cardTitle, color: tokens.foreground },
    description: { ...typeScale.secondary, marginTop: 4, color: tokens.mutedForeground },
    expired: { ...typeScale.secondary, color: tokens.foreground },
    request: { marginTop: 12 },
  });
