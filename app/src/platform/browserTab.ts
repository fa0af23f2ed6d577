/*
 * Leaves it to the system which app opens the address.
 */
import { Linking } from 'react-native';

export const openInBrowser = (address: string): Promise<void> => Linking.openURL(address);
