// For other programs: the phone lets the server name what it adds.

/** The slug of an MCP server with this name. */
export const deriveMcpSlug = (name: string): string =>
  name
    .trim()
    .toLowerCase()
    .replace(/[^a-z\d_-]+/g, '-')
    .replace(/^[_-]+|-+$/g, '')
    .slice(0, 64) || `mcp-${Date.now()}`;
