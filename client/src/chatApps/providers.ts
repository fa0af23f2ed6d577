const PROVIDER_NAMES: Readonly<Record<string, string>> = {
  sendblue: 'iMessage',
  slack: 'Slack',
  whatsapp: 'WhatsApp',
  telegram: 'Telegram',
  lark: 'Feishu',
  photon: 'iMessage (Photon)',
};

/** The display name of a chat app. A suffix distinguishes several connections of the same app. */
export function messagingProviderName(provider: string): string {
  const [, app, suffix] = /^(telegram|photon)-(.+)$/s.exec(provider) ?? [];
  if (suffix) return `${app === 'telegram' ? 'Telegram' : 'iMessage'} (${suffix})`;
  return Object.hasOwn(PROVIDER_NAMES, provider) ? PROVIDER_NAMES[provider]! : provider;
}

/** The name of the app, or of the network for an app that uses several. */
export const messagingProviderLabel = (provider: string, transport?: string | null): string =>
  provider === 'sendblue' && ['iMessage', 'SMS', 'RCS'].includes(transport ?? '')
    ? transport!
    : messagingProviderName(provider);

/** The only app that can be installed into a workspace. */
export const INSTALLED_PROVIDER = 'slack';

export interface MessagingConnectOption {
  provider: string;
  /** "install" adds the Wemblix app to a workspace. For "link", the user sends a code. */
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
