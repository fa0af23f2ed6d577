import type { TestInstance } from 'test-renderer';

/** Simulates a message from the document in a web view, including the key of its frame. */
export function documentSays({ props }: TestInstance, message: string): void {
  const [, frame] = /\)\("([^"]+)"\)/.exec(props.source.html)!;
  props.onMessage({ nativeEvent: { url: 'null', data: JSON.stringify({ frame, message }) } });
}
