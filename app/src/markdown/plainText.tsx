/*
 * Shows a string as unformatted body text in the given colour.
 */
import { typeScale } from '@wemblix/client/appearance';
import { Text } from 'react-native';

export const PlainText = ({ text, color }: { text: string; color: string }) => (
  <Text style={[typeScale.body, { color }]}>{text}</Text>
);
