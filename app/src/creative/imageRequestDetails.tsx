/*
 * Displays what an image request is based on: creative direction, artwork texts, reference image
 * and prompt. Most of it is read from the request; the shared state supplies the selected logo and
 * the consent to redraw the reference, which is the one value changed here. A reference with an
 * artifact becomes a button that calls `onPreviewReference`, and one without is just its name.
 * `logoText` finds the label of the logo, and `ArtworkLines` turns it and the artwork into lines
 * of name and value.
 */
import { type MessageKey, runtimeText, type t as translate } from '@wemblix/i18n';
import type { ImageRequest } from '@wemblix/schema/creative';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { useI18n } from '../appearance/language';
import { CardButton, Choice, Section, useImageCardStyles } from './imageRequestParts';
import type { ImageRequestState } from './imageRequestState';

type Artwork = NonNullable<ImageRequest['artwork']>;
export type PreviewReference = (reference: NonNullable<ImageRequest['reference']>) => void;

interface ImageRequestDetailsProps {
  request: ImageRequest;
  state: ImageRequestState;
  isAnswered: boolean;
  onPreviewReference: PreviewReference;
}

/** The prompt, the reference image and the texts of the images. */
export function ImageRequestDetails(props: ImageRequestDetailsProps) {
  const { request, state, isAnswered, onPreviewReference } = props;
  const { t } = useI18n();
  const styles = useImageCardStyles();
  const { creativeDirection, artwork, referenceMode, reference, prompt, stage } = request;
  // While this holds, the consent choice replaces the line that says how the reference is used.
  // During `plan` and after an answer, the line is shown instead.
  const asksForConsent = referenceMode === 'edit' && stage !== 'plan' && !isAnswered;
  // Only the first render uses this initial value. The prompt starts open if it is waiting for a
  // decision, and afterwards only the button opens or closes it, so answering doesn't collapse the
  // text.
  const [isPromptShown, setPromptShown] = useState(stage === 'review' && !isAnswered);
  return (
    <>
      {creativeDirection && (
        <Section caption={t('Your creative direction')}>
          <Text selectable style={styles.text}>
            {creativeDirection}
          </Text>
        </Section>
      )}
      {artwork && <ArtworkLines {...artwork} logo={logoText(request, state, t)} />}
      {referenceMode && !asksForConsent && (
        <Text style={styles.quiet}>
          {t(REFERENCE_USES[referenceMode] ?? runtimeText(referenceMode))}
        </Text>
      )}
      {asksForConsent && (
        <Choice
          label={t('Allow the model to redraw my reference image')}
          selected={state.consentsToRedraw}
          disabled={state.isLocked || state.isUploading}
          onPress={() => state.setConsent(!state.consentsToRedraw)}
        />
      )}
      {reference?.artifactId && (
        <CardButton
          label={reference.name}
          prominence="secondary"
          size="compact"
          icon={{ android: 'image-outline' }}
          onPress={() => onPreviewReference(reference)}
        />
      )}
      {reference && !reference.artifactId && (
        <Text selectable style={styles.quiet}>
          {reference.name}
        </Text>
      )}
      {prompt && (
        <View style={styles.section}>
          <CardButton
            label={t('Image prompt')}
            prominence="secondary"
            size="compact"
            icon={{ android: isPromptShown ? 'chevron-up' : 'chevron-down' }}
            onPress={() => setPromptShown(!isPromptShown)}
          />
          {isPromptShown && (
            <Text selectable style={styles.text}>
              {prompt}
            </Text>
          )}
        </View>
      )}
    </>
  );
}

// A newer server may send other values, which are shown as they are.
type Texts = Readonly<Record<string, MessageKey>>;

const REFERENCE_USES: Texts = {
  edit: 'Edit the reference image',
  preserve: 'Keep the original reference image',
};

const TYPOGRAPHY: Texts = {
  editorial: 'Editorial typography',
  minimal: 'Minimal typography',
  bold: 'Bold typography',
};

/** Label of the selected logo, or undefined if its name is unknown. */
function logoText(
  { artwork, offer }: ImageRequest,
  { selection, uploadedLogo }: ImageRequestState,
  t: typeof translate,
): string | undefined {
  // Undefined if the request offers no logos, even if the selection contains one.
  const chosen = offer?.brandLogos && selection.brandLogo;
  // Without a choice, the logo named by the artwork is shown if there is one. A choice of `omit`
  // skips that name and gives "No logo".
  if (chosen?.mode !== 'asset') return (!chosen && artwork?.logoName) || t('No logo');
  // An uploaded logo is missing from the offer, so it is searched as well. It may be undefined,
  // hence the optional access in the search.
  const logos = [...(offer?.brandLogos?.assets ?? []), uploadedLogo];
  return logos.find((logo) => logo?.artifactId === chosen.artifactId)?.name;
}

function ArtworkLines({
  headline,
  adStyle = 'bold',
  emphasis,
  accent,
  logo,
}: Artwork & { logo?: string }) {
  const { t } = useI18n();
  const styles = useImageCardStyles();
  // Style, highlighted phrase and accent color describe the headline and are left out without one,
  // whereas the logo stands on its own. A headline with a logo but no emphasis or accent gives
  // four lines: headline, style, "Matched to the artwork" as the color, and logo. The names serve
  // as React keys, so they have to differ from each other.
  const lines = [
    ...(headline
      ? [
          [t('Ad headline'), headline],
          [t('Headline style'), t(TYPOGRAPHY[adStyle] ?? runtimeText(adStyle))],
          ...(emphasis ? [[t('Highlighted phrase'), emphasis]] : []),
          [t('Accent color'), accent ?? t('Matched to the artwork')],
        ]
      : []),
    ...(logo ? [[t('Brand logo'), logo]] : []),
  ];
  return (
    <View>
      {lines.map(([name, value]) => (
        <Text key={name} style={styles.quiet}>{`${name} · ${value}`}</Text>
      ))}
    </View>
  );
}
