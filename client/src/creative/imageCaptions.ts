import { matchUiLocale } from '@wemblix/i18n';
import {
  IMAGE_QUALITIES,
  IMAGE_REQUEST_MAX_IMAGES,
  type ImageQuality,
  type ImageRequest,
} from '@wemblix/schema/creative';
import type { MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { STUDIO_IMAGE_COPY, type StudioImageCopy } from './imageCaptionTexts';

type Locale = string | null | undefined;

const studioLocale = (locale: Locale) =>
  matchUiLocale(locale, Object.keys(STUDIO_IMAGE_COPY) as (keyof typeof STUDIO_IMAGE_COPY)[]);

export const studioImageCopy = (locale: Locale): StudioImageCopy =>
  STUDIO_IMAGE_COPY[studioLocale(locale)];

/** "Version 2 of 4". */
export function studioVersionCaption(locale: Locale, n: number, total?: number): string {
  const { version, progress } = studioImageCopy(locale);
  const number = new Intl.NumberFormat(studioLocale(locale), { maximumFractionDigits: 0 });
  return (total === undefined ? version : progress)
    .replace('{n}', number.format(n))
    .replace('{total}', total === undefined ? '' : number.format(total));
}

const GENERATED_IMAGE = /^generated-[\w-]+\.(?:png|jpe?g|webp)$/i;
/** Captions of older servers, which had no `imageVersion`. An optional label is dropped. */
const WRITTEN_VERSION = /^(?:Version (\d+) of (\d+)|Versión (\d+) de (\d+))(?: · .+)?$/;

/** The localized caption of a generated image, which replaces its text block. */
export function studioReceiptCaption(
  role: ThreadMessage['role'],
  blocks: readonly MessageBlock[],
  locale: Locale,
): string | undefined {
  const [textBlock, image] = blocks;
  if (
    role !== 'bot' ||
    blocks.length !== 2 ||
    textBlock?.kind !== 'text' ||
    image?.kind !== 'image'
  )
    return undefined;
  if (textBlock.imageVersion)
    return studioVersionCaption(locale, textBlock.imageVersion.index, textBlock.imageVersion.total);
  if (!GENERATED_IMAGE.test(image.name)) return undefined;
  const numbers = WRITTEN_VERSION.exec(textBlock.text)?.slice(1).filter(Boolean).map(Number);
  if (!numbers) return undefined;
  const [n = 0, total = 0] = numbers;
  return n >= 1 && n <= total && total <= IMAGE_REQUEST_MAX_IMAGES
    ? studioVersionCaption(locale, n, total)
    : undefined;
}

/** The resolution at the end of a quality's label, such as "(2K)" or "(1024 × 1536)". */
const RESOLUTION = /\((?:\d{1,4}[Kp]|\d{2,5}\s?×\s?\d{2,5})\)$/;

type Labels = Readonly<Record<string, string>>;

/** Options that only the server knows keep the request's own labels, if it has any. */
export function studioImageLabels(
  locale: Locale,
  { labels }: Pick<ImageRequest, 'labels'>,
): Record<'engines' | 'qualities' | 'formats', Labels> {
  const { engines, formats, qualities } = studioImageCopy(locale);
  const withResolution = (quality: ImageQuality) => {
    const [resolution] = RESOLUTION.exec(labels.qualities[quality] ?? '') ?? [];
    return resolution ? `${qualities[quality]} ${resolution}` : qualities[quality];
  };
  return {
    engines: { ...labels.engines, ...engines },
    formats: { ...labels.formats, ...formats },
    qualities: {
      ...labels.qualities,
      ...Object.fromEntries(IMAGE_QUALITIES.map((quality) => [quality, withResolution(quality)])),
    },
  };
}

/** Functions that return the names of options, or the id of an option without a label. */
export function imageOptionNames(locale: Locale, request: Pick<ImageRequest, 'labels'>) {
  const { engines, qualities, formats } = studioImageLabels(locale, request);
  return {
    engine: (id: string) => engines[id] ?? id,
    quality: (id: string) => qualities[id] ?? id,
    format: (id: string) => formats[id] ?? id,
  };
}
