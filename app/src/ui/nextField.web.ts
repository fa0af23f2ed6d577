/**
 * Does nothing on the last field; starts at the first if none is focused.
 */
export function focusNextField(): void {
  const fields = [...document.querySelectorAll<HTMLElement>(':read-write')];
  fields[fields.indexOf(document.activeElement as HTMLElement) + 1]?.focus();
}
