/** The text with every line ended by a line feed alone. */
export const withLineFeeds = (text: string): string => text.replace(/\r\n?/g, '\n');
