export { deriveMcpSlug } from './mcpSlug';
