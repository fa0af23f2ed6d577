import { useSplitView } from './splitView';
import { useTextScale } from './systemTextScale';

const MIN_TEXT_SCALE = 1.35;
/** Width of the screen in units of the text scale. */
const MIN_SCALED_WIDTH = 310;

/** With large text or on a narrow screen, settings rows show their value below the title. */
export const stacksAtTextScale = (scale: number, width: number): boolean =>
  scale >= MIN_TEXT_SCALE || width / scale < MIN_SCALED_WIDTH;

export const useStackedSettings = (): boolean =>
  stacksAtTextScale(useTextScale(), useSplitView().contentWidth);
