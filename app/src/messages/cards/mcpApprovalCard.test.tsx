/*
 * Checks that the card shows a server's host in full, spells out characters that reverse text, and
 * describes a server without a URL.
 */
import { render, screen } from '@testing-library/react-native';
import { aMessage } from '@wemblix/client/testing';

import type { CardProps } from '../messageProps';
import { McpApprovalCard } from './mcpApprovalCard';

const block: CardProps<'mcp_approval'>['block'] = {
  kind: 'mcp_approval',
  name: 'Code host',
  serverId: 'server-code',
  transport: 'streamable_http',
  endpoint: null,
  needsOAuth: false,
};
const props = {
  message: aMessage({ id: 'message', role: 'bot', botId: 'bot-mira' }),
  thread: { botId: 'bot-mira', botName: 'Mira', bots: [], columnWidth: 400 },
  actions: { reload: async () => undefined },
  actionProps: {},
} as unknown as CardProps<'mcp_approval'>;

test('shows the whole host name of the server above its URL', async () => {
  // The host has 21 + 120 + 9 = 150 characters, and its decisive part comes last, where a
  // shortened line would hide it.
  const host = `mcp.codehost.example.${'login.'.repeat(20)}evil.test`;
  const endpoint = `https://${host}/\u202Epcm`;
  const { rerender } = await render(<McpApprovalCard {...props} block={{ ...block, endpoint }} />);
  expect(screen.getByText(host).props.numberOfLines).toBeUndefined();
  screen.getByText(`https://${host}/[U+202E]pcm`);
  // getByText throws on two matches, so this also proves that no separate host line repeats the
  // address.
  await rerender(<McpApprovalCard {...props} block={{ ...block, transport: 'stdio' }} />);
  screen.getByText('stdio (stdio)');
});
