import { useTextScale } from './systemTextScale';

/** From this scale on, a settings row shows its value below its title. */
export const stacksAtTextScale = (scale: number): boolean => scale >= 1.35;

export const useStackedSettings = (): boolean => stacksAtTextScale(useTextScale());
