import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';

interface PreferenceOptions {
  load: () => Promise<boolean>;
  save: (value: boolean) => Promise<void>;
  enabled?: boolean;
}

/** Reads and writes a preference that is stored on this device. */
export function useDevicePreference(name: string, { load, save, enabled }: PreferenceOptions) {
  const { t } = useI18n();
  const failure = t('Could not load voice settings');
  const { data, error, show, reload } = useServerRead([name], load, { failure, enabled });
  return {
    /** Undefined until it has loaded. */
    value: data,
    error,
    /** Updates `value` at once. Rejects if the device could not store it. */
    async choose(value: boolean) {
      show(value);
      try {
        await save(value);
      } catch {
        throw new Error(t('Could not save that preference'));
      } finally {
        await reload();
      }
    },
  };
}
