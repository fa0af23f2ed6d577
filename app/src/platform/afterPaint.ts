/** Runs `task` after the next frame is painted. The returned function cancels it. */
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
