import type { TestInstance } from 'test-renderer';

/** Has the document in a web view speak to the app: its frame passes that on, marked as its own. */
export function documentSays({ props }: TestInstance, message: string): void {
  const [, frame] = /\)\("([^"]+)"\)/.exec(props.source.html)!;
  props.onMessage({ nativeEvent: { url: 'null', data: JSON.stringify({ frame, message }) } });
}
