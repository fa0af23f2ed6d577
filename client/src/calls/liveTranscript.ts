/** A line of what was said in a call. */
export interface CallExchange {
  role: 'user' | 'bot';
  text: string;
}
/** Some of it, which the next piece of the same speaker replaces unless it is final. */
export interface TranscriptPiece extends CallExchange {
  final: boolean;
}
/** Where each speaker's unfinished line stands. */
export type OpenLines = Partial<Record<CallExchange['role'], number>>;

/** The lines with a piece added; nothing when it changes nothing. It keeps `openIndex` up to date. */
export function mergeLiveTranscript(
  exchanges: readonly CallExchange[],
  openIndex: OpenLines,
  { role, text, final }: TranscriptPiece,
): CallExchange[] | undefined {
  const line = { role, text: text.trim() };
  if (!line.text) return undefined;
  const merged = [...exchanges];
  const open = openIndex[role];
  const place = open !== undefined && merged[open]?.role === role ? open : merged.length;
  merged[place] = line;
  openIndex[role] = final ? undefined : place;
  return merged;
}
