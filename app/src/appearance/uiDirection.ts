import { textDirectionForLocale } from '@wemblix/i18n';
import { reloadAppAsync } from 'expo';
import { I18nManager } from 'react-native';

let isReloading = false;

/**
 * Sets the layout direction of a language. It only takes effect after a reload, which this triggers
 * once if needed.
 */
export function applyMobileUiDirection(tag = 'en'): boolean {
  const wantsRtl = textDirectionForLocale(tag) === 'rtl';
  // Both calls are needed: while RTL is allowed, a right-to-left device ignores `forceRTL(false)`.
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
