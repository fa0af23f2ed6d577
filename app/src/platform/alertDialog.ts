import { Alert } from 'react-native';

export interface AlertContent {
  title: string;
  message?: string;
  buttons: readonly { text: string; style?: 'cancel' | 'destructive' }[];
  dismissible?: boolean;
}

/** Shows the system's alert. Resolves to the place of the pressed button, or null when dismissed. */
export const presentAlert = ({
  title,
  message,
  buttons,
  dismissible = true,
}: AlertContent): Promise<number | null> =>
  new Promise((resolve) => {
    Alert.alert(
      title,
      message,
      buttons.map(({ text, style }, place) => ({ text, style, onPress: () => resolve(place) })),
      { cancelable: dismissible, onDismiss: () => resolve(null) },
    );
  });
