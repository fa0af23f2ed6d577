import { useTextScale } from './systemTextScale';

/** From this size of texts on, a row has no room for its value beside its title. */
export const stacksAtTextScale = (scale: number): boolean => scale >= 1.35;

export const useStackedSettings = (): boolean => stacksAtTextScale(useTextScale());
