/** A hash of the id, so two tickets rarely have the same number. */
export function formatSupportFolio(ticketId: string): string {
  const id = ticketId.trim() || 'ticket';
  // FNV-1a over UTF-16 units.
  let hash = 0x811c9dc5;
  for (let index = 0; index < id.length; index += 1)
    hash = Math.imul(hash ^ id.charCodeAt(index), 0x01000193);
  return `SOP-${((hash >>> 0) % 90_000) + 10_000}`;
}

export const extractSupportFolio = (text?: string | null): string | null =>
  /\bSOP-\d{5}\b/i.exec(text ?? '')?.[0].toUpperCase() ?? null;
