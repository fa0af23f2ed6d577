/** The opening marks of the code fence in which the text ends; empty outside of one. */
export function unterminatedFence(text: string): string {
  let open = '';
  for (const line of text.split('\n')) {
    const [, fence = '', info = ''] = /^ {0,3}(`{3,}|~{3,})(.*)/.exec(line) ?? [];
    if (!open) open = fence;
    else if (fence.startsWith(open) && !info.trim()) open = '';
  }
  return open;
}

export function closeUnterminatedFence(text: string): string {
  const open = unterminatedFence(text);
  return open ? `${text}\n${open}` : text;
}

/** Whether a fence contains text to read, which wraps, instead of code. */
export const isProseFence = (language: string): boolean => /^(?:te?xt|plaintext)$/i.test(language);
