import { Asset } from 'expo-asset';

/** Reads a bundled text file, given the result of `require`. */
export async function readBundledText(asset: number): Promise<string> {
  const response = await fetch(Asset.fromModule(asset).uri);
  if (!response.ok) throw new Error(`The app's file is missing: ${response.status}`);
  return response.text();
}
