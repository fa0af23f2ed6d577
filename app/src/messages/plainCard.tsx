/*
 * Turns a message block into markdown words, chosen by the block's kind, and hands them to a text
 * card together with the remaining card props. A block that yields no words renders nothing, so no
 * empty card appears.
 */
import { blockText } from '@wemblix/client/messages';
import type { MessageBlock } from '@wemblix/schema/thread';

import { useI18n } from '../appearance/language';
import type { CardProps } from './messageProps';
import { MessageTextCard } from './messageTextCard';

/** A block that has no card, in words. */
export function PlainCard({ block, ...props }: CardProps<MessageBlock['kind']>) {
  const { t } = useI18n();
  const text = wordsOf(block, t);
  return text ? <MessageTextCard {...props} text={text} /> : null;
}

function wordsOf(block: MessageBlock, t: ReturnType<typeof useI18n>['t']): string {
  switch (block.kind) {
    case 'choice': {
      const { question, subtitle, options, answerId } = block;
      // Without an answer, or with an answerId that matches no option, chosen is undefined and the
      // list shows every option. With a match it shows that option alone.
      const chosen = options.find(({ id }) => id === answerId);
      const answers = chosen ? [chosen] : options;
      return [
        `**${question}**`,
        ...(subtitle ? [subtitle] : []),
        answers.map(({ letter, label }) => `- ${letter}: ${label}`).join('\n'),
      ].join('\n\n');
    }
    case 'app_connect':
      return [`**${block.name}**`, block.description].join('\n\n');
    case 'mcp_approval':
      return t('Connect MCP server {name}', { name: block.name });
    default:
      return blockText({ blocks: [block] });
  }
}
