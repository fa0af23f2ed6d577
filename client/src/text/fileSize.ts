/**
 * Divides a byte count by 1024 until it fits its unit; very large sizes stay in TB.
 */
const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'] as const;
const oneDecimal = (value: number) => Math.round(value * 10) / 10;

/** Splits a file size into number and unit. With a locale, the number is formatted for it. */
export function fileSizeParts(
  bytes: number,
  locale?: string,
): { amount: string; unit: string } | null {
  if (!Number.isFinite(bytes) || bytes < 0) return null;
  let step = 0;
  let value = bytes;
  const grow = () => {
    value /= 1024;
    step += 1;
  };
  while (value >= 1024 && step < UNITS.length - 1) grow();
  value = step ? oneDecimal(value) : Math.round(value);
  // Rounding can reach 1024 again: 1,048,575 bytes are about 1023.999 KB, which rounds to 1024 and
  // so becomes 1 MB.
  if (value >= 1024 && step < UNITS.length - 1) {
    grow();
    value = oneDecimal(value);
  }
  const amount = locale
    ? new Intl.NumberFormat(locale, { maximumFractionDigits: 1 }).format(value)
    : String(value);
  return { amount, unit: UNITS[step]! };
}

/**
 * Returns an empty text for negative or non-finite sizes.
 */
export function formatFileSize(bytes: number): string {
  const parts = fileSizeParts(bytes);
  return parts ? `${parts.amount} ${parts.unit}` : '';
}
