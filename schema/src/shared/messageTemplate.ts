export type MessageParams = Readonly<Record<string, unknown>>;

const asText = (value: unknown): string =>
  Array.isArray(value) ? value.map(asText).join(',') : String(value);

/** Fills `{name}` placeholders; one without a parameter stays as written. */
export function fillMessage(template: string, params?: MessageParams | null): string {
  if (!params) return template;
  return template.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(params, name) ? asText(params[name]) : placeholder,
  );
}

/** An error whose English template a client can translate and fill again. */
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
