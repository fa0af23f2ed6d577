/*
 * Shows a single line of text, as the link's target.
 */
import { Text } from 'react-native';

export default function Next() {
  return <Text>As blank</Text>;
}
