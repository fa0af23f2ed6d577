const PROVIDER_NAMES: Readonly<Record<string, string>> = {
  sendblue: 'iMessage',
  slack: 'Slack',
  whatsapp: 'WhatsApp',
  telegram: 'Telegram',
  lark: 'Feishu',
  photon: 'iMessage (Photon)',
};

/** The name of a chat app; one that a server connects several times is told apart by a suffix. */
export function messagingProviderName(provider: string): string {
  const [, app, suffix] = /^(telegram|photon)-(.+)$/s.exec(provider) ?? [];
  if (suffix) return `${app === 'telegram' ? 'Telegram' : 'iMessage'} (${suffix})`;
  return Object.hasOwn(PROVIDER_NAMES, provider) ? PROVIDER_NAMES[provider]! : provider;
}

/** How a message came: the app, or the network when the app uses several. */
export const messagingProviderLabel = (provider: string, transport?: string | null): string =>
  provider === 'sendblue' && ['iMessage', 'SMS', 'RCS'].includes(transport ?? '')
    ? transport!
    : messagingProviderName(provider);
