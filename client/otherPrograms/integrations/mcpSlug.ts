/** Derives the slug of an MCP server from its name. */
export const deriveMcpSlug = (name: string): string =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d_-]+/g, '-')
    .replace(/^[_-]+|-+$/g, '')
    .slice(0, 64) || `mcp-${Date.now()}`;
