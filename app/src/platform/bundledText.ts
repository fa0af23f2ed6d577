import { Asset } from 'expo-asset';
import { File } from 'expo-file-system';

/** Reads a bundled text file, given the result of `require`. */
export async function readBundledText(asset: number): Promise<string> {
  const copy = Asset.fromModule(asset);
  // The system may have deleted the copy from the cache, which the library wouldn't notice.
  copy.downloaded &&= new File(copy.localUri!).exists;
  const { localUri } = await copy.downloadAsync();
  return new File(localUri!).text();
}
