import type {
  ImageFormatId,
  ImagePick,
  ImageRequest,
  ImageSelection,
} from '@wemblix/schema/creative';
import { imageSelectionFits, maxImageVersionsFor } from './imageAmounts';
import { type ImageGrid, sortImagePicks } from './imageAnswers';

// What a tap makes of the options. One that would leave nothing to make, or too much, changes nothing.

/** The new selection, with no more versions than it has room for. */
const ifItFits = (next: ImageSelection, last: ImageSelection): ImageSelection =>
  imageSelectionFits(next)
    ? { ...next, versions: Math.min(next.versions, maxImageVersionsFor(next)) }
    : last;

export function toggleImageFormat(
  { offer }: ImageRequest,
  selection: ImageSelection,
  format: ImageFormatId,
): ImageSelection {
  const isChosen = (id: ImageFormatId) => selection.formats.includes(id) !== (id === format);
  const formats = offer?.formats?.filter(isChosen) ?? [];
  return formats.length ? ifItFits({ ...selection, formats }, selection) : selection;
}

type Cell = Pick<ImagePick, 'engine' | 'quality'>;

export const hasImagePick = ({ picks }: ImageSelection, { engine, quality }: Cell): boolean =>
  picks?.some((pick) => pick.engine === engine && pick.quality === quality) ?? false;

export function toggleImagePick(
  grid: ImageGrid,
  selection: ImageSelection,
  { engine, quality }: Cell,
): ImageSelection {
  const { picks = [] } = selection;
  const chosen = hasImagePick(selection, { engine, quality })
    ? picks.filter((pick) => pick.engine !== engine || pick.quality !== quality)
    : sortImagePicks(grid, [...picks, { engine, quality }]);
  const [first] = chosen;
  if (!first) return selection;
  const made = { picks: chosen, engine: first.engine, quality: first.quality };
  return ifItFits({ ...selection, ...made }, selection);
}
