import { dateLocaleForUi } from '@wemblix/i18n';

/** Formats an amount in US dollars. Below one cent, returns "<$0.01" instead of "$0.00". */
export function formatDollars(amount: number, locale = dateLocaleForUi()): string {
  const format = new Intl.NumberFormat(locale, { style: 'currency', currency: 'USD' });
  return amount > 0 && amount < 0.01 ? `<${format.format(0.01)}` : format.format(amount);
}
