import { BackHandler } from 'react-native';

/** The latest handler is called first. If none returns true, the screen closes. */
export function subscribeBackButton(onBack: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', onBack);
  return () => subscription.remove();
}
