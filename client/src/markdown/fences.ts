/** The marks that began the fence of code in which a text ends; empty outside of one. */
export function unterminatedFence(text: string): string {
  let open = '';
  for (const line of text.split('\n')) {
    const [, fence = '', info = ''] = /^ {0,3}(`{3,}|~{3,})(.*)/.exec(line) ?? [];
    if (!open) open = fence;
    else if (fence.startsWith(open) && !info.trim()) open = '';
  }
  return open;
}

/** A text that ends inside a fence of code, with that fence closed. */
export function closeUnterminatedFence(text: string): string {
  const open = unterminatedFence(text);
  return open ? `${text}\n${open}` : text;
}

/** Such a fence holds words to read, which wrap, and no code. */
export const isProseFence = (language: string): boolean => /^(?:te?xt|plaintext)$/i.test(language);
