import { textDirectionForLocale } from '@wemblix/i18n';

/** Sets the language of the page, which screen readers, hyphenation and fonts depend on. */
export function applyMobileUiDirection(tag = 'en'): boolean {
  const direction = textDirectionForLocale(tag);
  document.documentElement.lang = tag;
  document.documentElement.dir = direction;
  return direction === 'rtl';
}
