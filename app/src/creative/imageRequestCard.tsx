/*
 * Draws the card of an image request and sends the user's answer. `useImageRequest` creates one
 * state that the details, the options, the summary and the buttons share, so an option changed in
 * one part updates the total and the labels in the others. During the `plan` stage the options can
 * be edited; in any other stage, or after an answer, a read-only summary takes their place. An
 * answered card ends with its outcome instead of buttons.
 */
import {
  formatImageUsd,
  imageCount,
  imageOptionNames,
  imageReviewDecision,
  imageTotalUsd,
} from '@wemblix/client/creative';
import type { ImageRequest, ImageSelection } from '@wemblix/schema/creative';
import type { ComponentProps } from 'react';
import { Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { useMovedListGuard } from '../ui/secondTap';
import { ImageOptions } from './imageOptions';
import { ImageRequestDetails, type PreviewReference } from './imageRequestDetails';
import { CardButton, MessageMenuContext, useImageCardStyles } from './imageRequestParts';
import {
  type ImageAnswerKind,
  type ImageRequestProps,
  type ImageRequestState,
  useImageRequest,
} from './imageRequestState';

interface ImageRequestChoicesProps extends ImageRequestProps {
  onPreviewReference: PreviewReference;
  messageMenu: ComponentProps<typeof MessageMenuContext>['value'];
}

/**
 * A request for images that cost money. The user first selects the options, then confirms the final
 * prompt and its price. Use the request's id as `key`.
 */
export function ImageRequestChoices(props: ImageRequestChoicesProps) {
  const { request, answered, answer, onPreviewReference, messageMenu } = props;
  const { t, locale } = useI18n();
  const styles = useImageCardStyles();
  const state = useImageRequest(props);
  const names = imageOptionNames(locale, request);
  // `answered` comes from the caller and `state.sent` from this card. Checking both replaces the
  // buttons as soon as the state records an answer, even if the caller's props haven't changed
  // yet.
  const isAnswered = answered || state.sent !== undefined;
  // Only affects the style of the status area here; the consent itself is asked for in
  // `ImageRequestDetails`.
  const asksForConsent = request.stage === 'review' && request.referenceMode === 'edit';
  const total = imageTotalUsd(request, state.selection);
  // False if the total isn't positive, and React renders nothing for false.
  const cost = total > 0 && (
    <Text style={styles.strong}>{t('Up to {cost}', { cost: formatImageUsd(total) })}</Text>
  );
  return (
    <MessageMenuContext value={messageMenu}>
      <View style={styles.card}>
        <ImageRequestDetails
          request={request}
          state={state}
          isAnswered={isAnswered}
          onPreviewReference={onPreviewReference}
        />
        {isAnswered || request.stage !== 'plan' ? (
          <Summary selection={state.selection} request={request} names={names} />
        ) : (
          <ImageOptions request={request} state={state} names={names} />
        )}
        {isAnswered ? (
          <>
            {cost}
            <Text style={styles.quiet}>{t(outcomeOf(request, state.sent, answer))}</Text>
          </>
        ) : (
          <>
            <View style={[styles.status, asksForConsent && styles.consentStatus]}>
              {cost}
              {state.missing && <Text style={styles.quiet}>{state.missing}</Text>}
            </View>
            <Answers request={request} state={state} total={total} />
          </>
        )}
      </View>
    </MessageMenuContext>
  );
}

/**
 * The order of the checks matters. A denial counts in each stage, so it comes first. During
 * `plan`, any other answer just saves the options: `allow` gives "Options saved" there and not
 * "Allowed once". The results are message keys that the caller translates, so a new text needs an
 * entry in the translations.
 */
function outcomeOf(request: ImageRequest, sent: ImageAnswerKind | undefined, answer = '') {
  if (sent === 'deny' || answer === 'deny') return 'Denied';
  if (request.stage === 'plan') return 'Options saved';
  // `sent` covers an answer given in this card, and `answer` one that is passed in by the caller.
  if (sent === 'revise' || imageReviewDecision(request, answer) === 'revise')
    return 'Options reopened';
  return answer === 'always' ? 'Always allowed' : 'Allowed once';
}

interface SummaryProps {
  request: ImageRequest;
  selection: ImageSelection;
  names: ReturnType<typeof imageOptionNames>;
}

/** Summary of the images that will be or were created. */
function Summary({ request, selection, names }: SummaryProps) {
  const { t } = useI18n();
  const styles = useImageCardStyles();
  const { formats, versions, picks, quality, engine } = selection;
  // If picks carry their own numbers, the common `versions` would be misleading, so it is left off
  // the formats.
  const hasOwnVersions =
    request.offer?.grid?.quantities || picks?.some((pick) => pick.versions !== undefined);
  // A pick with 3 versions ends in "× 3", while one without a number shows only engine and
  // quality. The fallback applies only if `picks` is undefined, not if it is empty. It is one line
  // for the whole request, and it becomes an empty string if neither quality nor engine is set,
  // which is filtered out below.
  const makers = picks?.map((pick) => {
    const name = `${names.engine(pick.engine)} · ${names.quality(pick.quality)}`;
    return pick.versions ? `${name} × ${pick.versions}` : name;
  }) ?? [
    [quality && names.quality(quality), engine && names.engine(engine)].filter(Boolean).join(' · '),
  ];
  return (
    <View>
      {formats.map((format) => (
        <Text key={format} style={styles.text}>
          {`${names.format(format)}${hasOwnVersions ? '' : ` × ${versions}`}`}
        </Text>
      ))}
      {formats.length === 0 && versions > 1 && (
        <Text style={styles.text}>{`${t('Versions')}: ${versions}`}</Text>
      )}
      {makers.filter(Boolean).map((maker) => (
        <Text key={maker} style={styles.quiet}>
          {maker}
        </Text>
      ))}
    </View>
  );
}

interface AnswersProps {
  request: ImageRequest;
  state: ImageRequestState;
  total: number;
}

function Answers({ request, state, total }: AnswersProps) {
  const { t } = useI18n();
  const styles = useImageCardStyles();
  const { send, sending, canSend } = state;
  // Wraps only the button that allows the request. Changing the options and denying are sent
  // directly.
  const unlessMoved = useMovedListGuard();
  const count = imageCount(state.selection);
  const cost = t('Up to {cost}', { cost: formatImageUsd(total) });
  // Preparing the prompt comes before any price is confirmed, so the `plan` label has none. A
  // total of 0 falls back to "Allow once", since "Up to" would have no amount to name. Otherwise
  // the label states count and price, with a separate message for exactly one image.
  const submitLabel = () => {
    if (request.stage === 'plan') return t('Prepare prompt');
    if (total <= 0) return t('Allow once');
    return count === 1
      ? t('Generate 1 image · {cost}', { cost })
      : t('Generate {count} images · {cost}', { count, cost });
  };
  // These buttons ignore `canSend`, so a request can still be denied when its selection doesn't
  // allow it to be submitted.
  const isOff = state.isLocked || state.isUploading;
  return (
    <View style={styles.row}>
      <CardButton
        label={submitLabel()}
        fill={false}
        disabled={!canSend}
        busy={sending === 'allow'}
        // Images cost money.
        onPress={() => unlessMoved(() => send('allow'))}
      />
      {request.stage === 'review' && (
        <CardButton
          label={t('Change options')}
          prominence="secondary"
          disabled={isOff}
          busy={sending === 'revise'}
          onPress={() => send('revise')}
        />
      )}
      <CardButton
        label={t('Deny')}
        prominence="secondary"
        disabled={isOff}
        busy={sending === 'deny'}
        onPress={() => send('deny')}
      />
    </View>
  );
}
