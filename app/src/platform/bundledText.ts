import { Asset } from 'expo-asset';
import { File } from 'expo-file-system';

/** Reads a bundled text file, given the result of `require`. */
export async function readBundledText(asset: number): Promise<string> {
  const { localUri } = await Asset.fromModule(asset).downloadAsync();
  return new File(localUri!).text();
}
