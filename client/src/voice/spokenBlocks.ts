import type { MessageBlock } from '@wemblix/schema/thread';

function spoken(block: MessageBlock): string {
  switch (block.kind) {
    case 'text':
    case 'progress':
    case 'meta':
    case 'ask':
    case 'computer':
      return block.text ?? '';
    case 'cloud_agent':
      return [`${block.title}: ${block.status}`, block.prUrl].filter(Boolean).join(' ');
    case 'subagent':
      if (block.status === 'running') return `${block.name} is working on ${block.task}`;
      if (block.status === 'failed') return `${block.name} failed`;
      return block.result || `${block.name} finished`;
    case 'card':
      return block.lines.map(({ k, v }) => `${k}: ${v}`).join('. ');
    default:
      return '';
  }
}

/** What is read aloud of a message. */
export const speechFromBlocks = (blocks: readonly MessageBlock[]): string =>
  blocks.map(spoken).filter(Boolean).join('\n');
