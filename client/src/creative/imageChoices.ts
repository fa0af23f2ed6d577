/*
 * Computes the next selection when the user taps a format or a cell of the grid, and finds the
 * choice that is still open. Both toggles build a candidate and pass it to ifItFits, which accepts
 * it, lowers its versions or falls back to the previous selection. An ignored tap returns the very
 * object that was passed in, so callers can detect it by identity.
 */
import type { MessageKey, Translate } from '@wemblix/i18n';
import {
  IMAGE_REQUEST_MAX_IMAGES,
  type ImageFormatId,
  type ImagePick,
  type ImageRequest,
  type ImageSelection,
} from '@wemblix/schema/creative';
import { imageCount, imageSelectionFits, maxImageVersionsFor } from './imageAmounts';
import { sortImagePicks } from './imageAnswers';

// Changes to a selection on tap. A change that would select no image, or too many, is ignored.

/**
 * Reduces the number of versions if the user can choose it. Returns `last` if it still doesn't fit.
 */
function ifItFits(
  { offer }: ImageRequest,
  next: ImageSelection,
  last: ImageSelection,
): ImageSelection {
  // Without an offer of versions their number is fixed, so a candidate over the limit is refused
  // rather than reduced.
  if (!offer?.versions) return imageCount(next) <= IMAGE_REQUEST_MAX_IMAGES ? next : last;
  return imageSelectionFits(next)
    ? { ...next, versions: Math.min(next.versions, maxImageVersionsFor(next)) }
    : last;
}

export function toggleImageFormat(
  request: ImageRequest,
  selection: ImageSelection,
  format: ImageFormatId,
): ImageSelection {
  // The comparison flips the tapped format and leaves the others: with a chosen, tapping c in an
  // offer of a, b, c gives a and c, in the order of the offer.
  const isChosen = (id: ImageFormatId) => selection.formats.includes(id) !== (id === format);
  const formats = request.offer?.formats?.filter(isChosen) ?? [];
  return formats.length ? ifItFits(request, { ...selection, formats }, selection) : selection;
}

type Cell = Pick<ImagePick, 'engine' | 'quality'>;

export const hasImagePick = ({ picks }: ImageSelection, { engine, quality }: Cell): boolean =>
  picks?.some((pick) => pick.engine === engine && pick.quality === quality) ?? false;

export function toggleImagePick(
  request: ImageRequest,
  selection: ImageSelection,
  { engine, quality }: Cell,
): ImageSelection {
  const grid = request.offer?.grid;
  if (!grid) return selection;
  const { picks = [] } = selection;
  // A second tap on a cell removes its pick. A new pick starts without a number of versions and is
  // sorted into the order of the grid.
  const chosen = hasImagePick(selection, { engine, quality })
    ? picks.filter((pick) => pick.engine !== engine || pick.quality !== quality)
    : sortImagePicks(grid, [...picks, { engine, quality }]);
  const [first] = chosen;
  if (!first) return selection;
  // The single engine and quality mirror the first pick, so they have to be updated with every
  // change of the picks.
  const made = { picks: chosen, engine: first.engine, quality: first.quality };
  return ifItFits(request, { ...selection, ...made }, selection);
}

/** Names the first choice that the user still has to make, or returns undefined. */
export function missingImageChoice(
  { stage, referenceMode, offer = {} }: ImageRequest,
  { brandLogo, formats, versions, picks, quality, engine }: ImageSelection,
  consentsToRedraw: boolean,
  t: Translate,
): string | undefined {
  const unset = (label: MessageKey) => t('Still to choose: {option}', { option: t(label) });
  // In a review the choices are already made; what can still be open is the consent to redraw a
  // reference image.
  if (stage === 'review')
    return referenceMode === 'edit' && !consentsToRedraw
      ? unset('Allow the model to redraw my reference image')
      : undefined;
  const { brandLogos, versions: offersVersions, grid, qualities, engines } = offer;
  if (brandLogos && !brandLogo) return t('Choose a logo or continue without one');
  if (offer.formats && !formats.length) return unset('Formats');
  // With quantities in the grid, each pick carries its own number, so the shared one isn't asked
  // for.
  if (offersVersions && !grid?.quantities && !versions) return unset('Versions of each');
  // A grid replaces the separate questions about quality and engine with its picks.
  if (grid ? !picks?.length : qualities && !quality) return unset('Quality');
  return !grid && engines && !engine ? unset('Appearance') : undefined;
}
