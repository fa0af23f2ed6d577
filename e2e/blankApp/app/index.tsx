/*
 * Shows a line of text and a link to the second screen.
 */
import { Link } from 'expo-router';
import { Text } from 'react-native';

export default function Home() {
  return (
    <>
      <Text>Blank</Text>
      <Link href="/next">Next</Link>
    </>
  );
}
