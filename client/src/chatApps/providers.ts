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

/** The one app that a server can install into a workspace. */
export const INSTALLED_PROVIDER = 'slack';

export interface MessagingConnectOption {
  provider: string;
  /** "install" puts this system's app into a workspace; for "link" the user sends a code from the app. */
  method: 'install' | 'link';
}

export function messagingConnectOptions(
  providers: readonly string[],
  canInstall: boolean,
): MessagingConnectOption[] {
  const offered = new Set(canInstall ? [...providers, INSTALLED_PROVIDER] : providers);
  return [...offered].map((provider) => ({
    provider,
    method: canInstall && provider === INSTALLED_PROVIDER ? 'install' : 'link',
  }));
}
