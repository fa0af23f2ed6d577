// biome-ignore lint/style/noRestrictedImports: this is the replacement for the others.
import { Alert } from 'react-native';

import { subscribeAppState } from './appForeground';

export interface AlertContent {
  title: string;
  message?: string;
  buttons: readonly { text: string; style?: 'cancel' | 'destructive' }[];
  dismissible?: boolean;
}

/**
 * Shows the system's alert. Resolves to the index of the pressed button, or to null when dismissed.
 *
 * Android silently drops an alert that is shown while the activity is paused, so the alert is shown
 * again whenever the app becomes active. That dismisses the previous instance, whose `onDismiss` is
 * then ignored.
 */
export const presentAlert = ({
  title,
  message,
  buttons,
  dismissible = true,
}: AlertContent): Promise<number | null> =>
  new Promise((resolve) => {
    let latest = 0;
    const answer = (index: number | null) => {
      unsubscribe();
      resolve(index);
    };
    const show = () => {
      latest += 1;
      const current = latest;
      Alert.alert(
        title,
        message,
        buttons.map(({ text, style }, index) => ({ text, style, onPress: () => answer(index) })),
        { cancelable: dismissible, onDismiss: () => current === latest && answer(null) },
      );
    };
    const unsubscribe = subscribeAppState((state) => {
      if (state === 'active') show();
    });
    show();
  });
