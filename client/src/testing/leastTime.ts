/**
 * The shortest of several attempts in milliseconds, since other load only adds to the time.
 * Excludes `prepare`.
 */
export function leastTime<Prepared = void>(
  attempts: number,
  run: (prepared: Prepared) => unknown,
  prepare?: () => Prepared,
): number {
  let least = Number.POSITIVE_INFINITY;
  for (let attempt = 0; attempt < attempts; attempt += 1) {
    const prepared = prepare?.() as Prepared;
    const begin = performance.now();
    run(prepared);
    least = Math.min(least, performance.now() - begin);
  }
  return least;
}
