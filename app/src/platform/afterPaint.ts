/**
 * Does something once the user can see what has just been drawn, unless the returned function is called
 * before.
 */
export function afterPaint(task: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(() => task());
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
