import { t } from '@wemblix/i18n';
import type { BlockOfKind, MessageBlock, ThreadMessage } from '@wemblix/schema/thread';
import { messagingProviderLabel } from '../chatApps/providers';

type WithBlocks = Pick<ThreadMessage, 'blocks'>;

const lines = (pieces: readonly string[]) => pieces.filter(Boolean).join('\n');

const channelText = ({ fromLabel, provider, transport, text }: BlockOfKind<'channel_message'>) =>
  `${fromLabel} (${messagingProviderLabel(provider, transport)}): ${text}`;

/** What was said in a message, as text to select. */
export const selectableMobileMessageText = ({ blocks }: WithBlocks): string =>
  lines(
    blocks.map((block) => {
      if (block.kind === 'channel_message') return channelText(block);
      const isSaid = block.kind === 'text' || block.kind === 'progress' || block.kind === 'ask';
      return isSaid ? block.text : '';
    }),
  );

export const copyableMobileMessageText = (message: WithBlocks): string =>
  selectableMobileMessageText(message).trim();

function textOfBlock(block: MessageBlock): string {
  switch (block.kind) {
    case 'channel_message':
      return channelText(block);
    case 'cloud_agent':
      return `${block.title}: ${block.status}${block.prUrl ? ` ${block.prUrl}` : ''}`;
    case 'subagent':
      return `${block.name ?? t('subagent')}: ${block.result || block.progress || block.task || ''}`;
    case 'child_bot': {
      const { name, status } = block;
      if (status === 'archived') return t('Archived {name}', { name });
      if (status === 'deleted') return t('Deleted {name}', { name });
      return `${t('Bot')} ${name ?? ''}`;
    }
    case 'chart':
      return t('[chart: {name}]', { name: block.name ?? t('chart') });
    case 'page':
      return t('[page: {title}]', { title: block.title });
    case 'image':
      return t('[image: {name}]', { name: block.name ?? t('attachment') });
    case 'file': {
      const { name = t('attachment'), size } = block;
      return size
        ? t('[file: {name} ({size} bytes)]', { name, size })
        : t('[file: {name}]', { name });
    }
    case 'steps':
      return block.steps
        .map(({ label, count }) => (count > 1 ? `${label} ×${count}` : label))
        .join(', ');
    default:
      return 'text' in block ? block.text : '';
  }
}

/** A message as text, with a line for each block that has one: to be spoken, copied or previewed. */
export const blockText = ({ blocks }: WithBlocks): string => lines(blocks.map(textOfBlock));

/** Does the block tell what the bot does, rather than what it says? */
export const isToolActivityBlock = (block: MessageBlock): boolean =>
  block.kind === 'steps' || (block.kind === 'progress' && block.activity === true);

/** The steps after an import that was undone, or that left nothing to set up. */
export const isRetiredImportSetup = (block: MessageBlock): boolean =>
  block.kind === 'import_setup' && (block.undone === true || !block.items.length);
