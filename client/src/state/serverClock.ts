// The clock of a device can be wrong by hours, so times of the server are compared with its own
// clock.

let aheadMs = 0;

/** Call this as soon as response headers arrive. Browsers may hide the `date` header. */
export function noteServerTime(headers: Headers): void {
  const time = Date.parse(headers.get('date') ?? '');
  if (!Number.isNaN(time)) aheadMs = Date.now() - time;
}

/** The current time on the server's clock; the device's own until the first response. */
export const serverNow = (): number => Date.now() - aheadMs;
