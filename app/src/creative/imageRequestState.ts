/*
 * Holds the state behind the card of one image request and turns it into the text of an answer.
 * Each render derives the possible answers from the request, the kept draft and the consent to a
 * redraw, and works out whether the draft is complete. Sending and uploading a logo run as two
 * separate busy actions, but a running upload also blocks sending. A finished upload writes its
 * result back into the draft, so that it goes out with the next answer.
 */
import {
  imageChoiceAnswer,
  imageChoiceDraft,
  imageReviewDecision,
  missingImageChoice,
  resolveImagePlanAnswer,
} from '@wemblix/client/creative';
import { errorText } from '@wemblix/client/server';
import type { ImageRequest, ImageSelection } from '@wemblix/schema/creative';
import { useState } from 'react';

import { useI18n } from '../appearance/language';
import { showAlert } from '../platform/alerts';
import { useKeptAnswer } from '../session/keptAnswer';
import { captureUser } from '../session/requestScope';
import { useBusyAction } from '../ui/busyAction';

/** Create the images, go back to the options, or decline. */
export type ImageAnswerKind = 'allow' | 'revise' | 'deny';

type BrandLogos = NonNullable<NonNullable<ImageRequest['offer']>['brandLogos']>;
type BrandLogoAsset = BrandLogos['assets'][number];

export interface ImageRequestProps {
  request: ImageRequest;
  answered: boolean;
  answer?: string;
  /** The user isn't allowed to answer. */
  disabled: boolean;
  /** Lets the user pick a logo and uploads it. Resolves to undefined if the user cancels. */
  onUploadLogo: (uploadTo: BrandLogos['uploadTo']) => Promise<BrandLogoAsset | undefined>;
  /** Rejects if the request fails. */
  onAnswer: (answer: string) => Promise<void>;
}

export function useImageRequest(props: ImageRequestProps) {
  const { request, answered, disabled, onUploadLogo, onAnswer } = props;
  const { t } = useI18n();
  const [draft, setDraft] = useKeptAnswer('draft', imageChoiceDraft(request));
  const [consentsToRedraw, setConsent] = useState(false);
  // Kept apart from the draft, so that choosing another logo doesn't discard the uploaded one.
  const [uploadedLogo, setUploadedLogo] = useKeptAnswer<BrandLogoAsset | undefined>(
    'uploadedLogo',
    undefined,
  );
  // Set before the request starts, whereas `sent` is set only after it succeeded. A failed answer
  // therefore never counts as sent.
  const [pressed, setPressed] = useState<ImageAnswerKind>();
  const [sent, setSent] = useState<ImageAnswerKind>();
  const answering = useBusyAction();
  const uploading = useBusyAction();

  const isReview = request.stage === 'review';
  // Spreading `false` adds nothing: without consent a review sends `{"phase":"generate"}`, and
  // with it also `"confirmRedraw":true`.
  const choice = isReview
    ? { phase: 'generate', ...(consentsToRedraw && { confirmRedraw: true }) }
    : imageChoiceAnswer(request, draft, consentsToRedraw);
  // An offer with a grid needs at least one pick, so both missing and empty `picks` leave it
  // incomplete. Without a grid, only the plan has to resolve.
  const isComplete = isReview
    ? imageReviewDecision(request, choice) === 'generate'
    : (!request.offer?.grid || Boolean(draft.picks?.length)) &&
      resolveImagePlanAnswer(request, choice) !== undefined;

  const texts: Record<ImageAnswerKind, string> = {
    allow: JSON.stringify(choice),
    revise: JSON.stringify({ phase: 'revise' }),
    deny: 'deny',
  };
  const send = (kind: ImageAnswerKind) =>
    void answering.run(async () => {
      setPressed(kind);
      try {
        await onAnswer(texts[kind]);
        setSent(kind);
      } catch (failure) {
        void showAlert(t('Could not submit answer'), errorText(failure, t('Please try again.')));
      }
    });

  const chooseLogo = (brandLogo: ImageSelection['brandLogo']) => setDraft({ ...draft, brandLogo });
  const uploadLogo = (uploadTo: BrandLogos['uploadTo']) =>
    void uploading.run(async () => {
      // Has to be captured before the upload, because the user may change while it runs.
      const isSameUser = captureUser();
      // The user may have returned from another chat, and chosen something else meanwhile.
      const choose = (brandLogo?: ImageSelection['brandLogo']) =>
        setDraft((last) => (last.brandLogo === draft.brandLogo ? { ...last, brandLogo } : last));
      try {
        const logo = await onUploadLogo(uploadTo);
        // Cancelling leaves the draft as it was.
        if (!logo || !isSameUser()) return;
        setUploadedLogo(logo);
        // Changes nothing if `brandLogo` differs from its value when the upload began. The later
        // choice wins, but the upload remains available as `uploadedLogo`.
        choose({ mode: 'asset', artifactId: logo.artifactId });
      } catch (failure) {
        if (!isSameUser()) return;
        // Unlike cancelling, a failure clears the logo choice, unless it has changed since the
        // upload began.
        choose(undefined);
        void showAlert(t('Could not upload the logo'), errorText(failure));
      }
    });

  return {
    selection: answered ? request.selection : draft,
    setSelection: setDraft,
    consentsToRedraw,
    setConsent,
    uploadedLogo,
    chooseLogo,
    uploadLogo,
    isUploading: uploading.busy,
    /** Undefined once the request itself contains the answer. */
    sent: answered ? undefined : sent,
    sending: answering.busy ? pressed : undefined,
    send,
    /** Options can't be changed while an answer is being sent. */
    isLocked: disabled || answering.busy,
    /** Why the answer can't be sent yet, unless other controls show the reason. */
    missing:
      disabled || uploading.busy
        ? undefined
        : missingImageChoice(request, draft, consentsToRedraw, t),
    canSend: isComplete && !uploading.busy && !disabled && !answering.busy,
  };
}
export type ImageRequestState = ReturnType<typeof useImageRequest>;
