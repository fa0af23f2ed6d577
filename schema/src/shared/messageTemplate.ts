export type MessageParams = Readonly<Record<string, unknown>>;

const asText = (value: unknown): string =>
  Array.isArray(value) ? value.map(asText).join(',') : String(value);

/** Replaces `{name}` placeholders. Those without a parameter remain unchanged. */
export function fillMessage(template: string, params?: MessageParams | null): string {
  if (!params) return template;
  return template.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? asText(params[name]) : placeholder,
  );
}

/** An error with an English message template, which clients can translate. */
export class MessageError extends Error {
  override readonly name = 'MessageError';
  readonly template: string;
  readonly params: MessageParams | null;

  constructor(template: string, params: MessageParams | null = {}, options?: ErrorOptions) {
    super(fillMessage(template, params), options);
    this.template = template;
    this.params = params;
  }
}
