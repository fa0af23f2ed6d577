import { textDirectionForLocale } from '@wemblix/i18n';
import { reloadAppAsync } from 'expo';
import { I18nManager } from 'react-native';

let isReloading = false;

/**
 * Lays the app out in the direction of the language. The system takes a new direction only at the
 * next start, so the app reloads, once.
 */
export function applyMobileUiDirection(tag = 'en'): boolean {
  const wantsRtl = textDirectionForLocale(tag) === 'rtl';
  // Both: a right-to-left device stays so for as long as it is allowed, whatever is forced.
  I18nManager.allowRTL(wantsRtl);
  I18nManager.forceRTL(wantsRtl);
  if (I18nManager.isRTL === wantsRtl) return wantsRtl;
  if (!isReloading) {
    isReloading = true;
    queueMicrotask(() =>
      reloadAppAsync('ui-direction').catch(() => {
        isReloading = false;
      }),
    );
  }
  return wantsRtl;
}
