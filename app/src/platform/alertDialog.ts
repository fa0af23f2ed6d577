import { Alert } from 'react-native';

import { subscribeAppState } from './appForeground';

export interface AlertContent {
  title: string;
  message?: string;
  buttons: readonly { text: string; style?: 'cancel' | 'destructive' }[];
  dismissible?: boolean;
}

/**
 * Shows the system's alert. Resolves to the place of the pressed button, or null when dismissed.
 *
 * Android drops an alert that comes while the app is not quite in front, and tells nobody. So it is
 * shown anew whenever the app is back; that dismisses the earlier showing, which is no answer.
 */
export const presentAlert = ({
  title,
  message,
  buttons,
  dismissible = true,
}: AlertContent): Promise<number | null> =>
  new Promise((resolve) => {
    let showings = 0;
    const answer = (place: number | null) => {
      unsubscribe();
      resolve(place);
    };
    const show = () => {
      showings += 1;
      const showing = showings;
      Alert.alert(
        title,
        message,
        buttons.map(({ text, style }, place) => ({ text, style, onPress: () => answer(place) })),
        { cancelable: dismissible, onDismiss: () => showing === showings && answer(null) },
      );
    };
    const unsubscribe = subscribeAppState((state) => {
      if (state === 'active') show();
    });
    show();
  });
