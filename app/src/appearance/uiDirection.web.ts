import { textDirectionForLocale } from '@wemblix/i18n';

/** Tells the browser the language of the page: screen readers, hyphens and fonts go by it. */
export function applyMobileUiDirection(tag = 'en'): boolean {
  const direction = textDirectionForLocale(tag);
  document.documentElement.lang = tag;
  document.documentElement.dir = direction;
  return direction === 'rtl';
}
