/** One line in the transcript of a call. */
export interface CallExchange {
  role: 'user' | 'bot';
  text: string;
}
/** An update of a line. Unless it is final, the speaker's next update replaces it. */
export interface TranscriptPiece extends CallExchange {
  final: boolean;
}
/** The index of each speaker's unfinished line. */
export type OpenLines = Partial<Record<CallExchange['role'], number>>;

/** Returns the transcript with the update, or undefined if the text is empty. Also updates `openIndex`. */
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
