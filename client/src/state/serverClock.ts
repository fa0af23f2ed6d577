// A phone's clock may be hours off. What the server says about time is compared with the server's own.

let aheadMs = 0;

/** Reads the server's clock from a response that has just begun. Browsers may hide its date. */
export function noteServerTime(headers: Headers): void {
  const time = Date.parse(headers.get('date') ?? '');
  if (!Number.isNaN(time)) aheadMs = Date.now() - time;
}

/** The time on the server's clock; on the device's own until the server has responded. */
export const serverNow = (): number => Date.now() - aheadMs;
