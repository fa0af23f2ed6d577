import { useI18n } from '../appearance/language';
import { useServerRead } from '../server/serverRead';

interface PreferenceOptions {
  load: () => Promise<boolean>;
  save: (value: boolean) => Promise<void>;
  enabled?: boolean;
}

/** A choice that this device keeps, as the voice settings show it. */
export function useDevicePreference(name: string, { load, save, enabled }: PreferenceOptions) {
  const { t } = useI18n();
  const failure = t('Could not load voice settings');
  const { data, error, show, reload } = useServerRead([name], load, { failure, enabled });
  return {
    /** Absent until it is known. */
    value: data,
    error,
    /** Shows the choice at once. Rejects if the device did not keep it. */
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
