import { Asset } from 'expo-asset';

/** The text of a file that comes with the app, as `require` names it. */
export async function readBundledText(asset: number): Promise<string> {
  const answer = await fetch(Asset.fromModule(asset).uri);
  if (!answer.ok) throw new Error(`The app's file is missing: ${answer.status}`);
  return answer.text();
}
