import { useWindowDimensions } from 'react-native';

const LOW_BELOW = 480;

/** Whether the keyboard would cover about half of the window, as on phones in landscape. */
export const useLowWindow = (): boolean => useWindowDimensions().height < LOW_BELOW;
