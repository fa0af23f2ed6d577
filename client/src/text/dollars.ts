import { dateLocaleForUi } from '@wemblix/i18n';

/** A sum in US dollars; one below a cent reads as less than a cent, not as nothing. */
export function formatDollars(amount: number, locale = dateLocaleForUi()): string {
  const format = new Intl.NumberFormat(locale, { style: 'currency', currency: 'USD' });
  return amount > 0 && amount < 0.01 ? `<${format.format(0.01)}` : format.format(amount);
}
