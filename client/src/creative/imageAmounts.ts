import {
  IMAGE_REQUEST_MAX_IMAGES,
  IMAGE_REQUEST_MAX_VERSIONS,
  type ImageEngine,
  type ImageFormatId,
  type ImagePick,
  type ImageQuality,
  type ImageRequest,
  type ImageSelection,
  selectedImageCount,
} from '@wemblix/schema/creative';

/** Engine and quality of an image. Undefined if not selected. */
interface ImageMaker {
  engine?: ImageEngine;
  quality?: ImageQuality;
}
interface ImageSlot extends ImageMaker {
  format?: ImageFormatId;
}

export const imageCount = (selection: ImageSelection): number => selectedImageCount(selection);

export function imageSlots({
  formats,
  versions,
  picks,
  engine,
  quality,
}: ImageSelection): ImageSlot[] {
  const makers: readonly (ImageMaker & { versions?: number })[] = picks ?? [{ engine, quality }];
  const groups: readonly (ImageFormatId | undefined)[] = formats.length ? formats : [undefined];
  return groups.flatMap((format) =>
    makers.flatMap((maker) => {
      const slot: ImageSlot = {
        ...(format && { format }),
        ...(maker.engine && { engine: maker.engine }),
        ...(maker.quality && { quality: maker.quality }),
      };
      return Array.from({ length: maker.versions ?? versions }, () => slot);
    }),
  );
}

const atLeastOne = (count: number) => Math.max(1, count);

/** Whether the selection is within the limit with one version of each image. */
export const imageSelectionFits = (selection: ImageSelection): boolean =>
  selectedImageCount({ ...selection, versions: 1 }) <= IMAGE_REQUEST_MAX_IMAGES;

/** The maximum number of versions for a number of different images. */
export const maxImageVersions = (kinds: number): number =>
  atLeastOne(
    Math.min(IMAGE_REQUEST_MAX_VERSIONS, Math.floor(IMAGE_REQUEST_MAX_IMAGES / atLeastOne(kinds))),
  );

export const maxImageVersionsFor = ({ formats, picks }: ImageSelection): number =>
  maxImageVersions(atLeastOne(formats.length) * (picks?.length ?? 1));

type Cell = Pick<ImagePick, 'engine' | 'quality'>;

const otherPicks = ({ picks = [] }: ImageSelection, { engine, quality }: Cell) =>
  picks.filter((pick) => pick.engine !== engine || pick.quality !== quality);

/** The maximum number of images for one engine and quality, given the other picks. */
export function imagePickLimit(selection: ImageSelection, cell: Cell): number {
  const ofOthers = otherPicks(selection, cell).reduce((sum, { versions = 1 }) => sum + versions, 0);
  const perFormat = Math.floor(IMAGE_REQUEST_MAX_IMAGES / atLeastOne(selection.formats.length));
  return Math.min(IMAGE_REQUEST_MAX_VERSIONS, Math.max(0, perFormat - ofOthers));
}

/** Returns the selection unchanged if `count` exceeds the limit. */
export function chooseImageQuantity(
  selection: ImageSelection,
  { engine, quality }: Cell,
  count: number,
): ImageSelection {
  const cell = { engine, quality };
  if (!Number.isInteger(count) || count < 0 || count > imagePickLimit(selection, cell))
    return selection;
  const others = otherPicks(selection, cell);
  const picks = count ? [...others, { ...cell, versions: count }] : others;
  return { ...selection, picks, versions: 1, quality: picks[0]?.quality, engine: picks[0]?.engine };
}

/** The price of one image, or 0 if unknown. */
export const imageUnitUsd = (
  { unitUsd }: Pick<ImageRequest, 'unitUsd'>,
  { engine = 'auto', quality }: ImageMaker,
): number => unitUsd[engine]?.[quality ?? 'default'] ?? 0;

const MICROS = 1_000_000;
const MICROS_IN_CENT = 10_000;
/** Avoids floating-point errors, which would be rounded up to a whole cent. */
const toMicros = (usd: number) => Math.round(usd * MICROS);

export const imageTotalUsd = (request: ImageRequest, selection: ImageSelection): number =>
  toMicros(imageSlots(selection).reduce((sum, slot) => sum + imageUnitUsd(request, slot), 0)) /
  MICROS;

/** Formats an estimated price, rounded up to the next cent. */
export const formatImageUsd = (usd: number): string =>
  `US$${(Math.ceil(toMicros(usd) / MICROS_IN_CENT) / 100).toFixed(2)}`;

/** Formats a price that was charged, with fractions of a cent. */
export const formatSettledImageUsd = (usd: number): string =>
  `US$${usd.toLocaleString('en-US', {
    minimumFractionDigits: 2,
    maximumFractionDigits: 6,
    useGrouping: false,
  })}`;
