import { Asset } from 'expo-asset';
import { File } from 'expo-file-system';

/** The text of a file that comes with the app, as `require` names it. */
export async function readBundledText(asset: number): Promise<string> {
  const { localUri } = await Asset.fromModule(asset).downloadAsync();
  return new File(localUri!).text();
}
