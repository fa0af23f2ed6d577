import type { MessageBlock } from '@wemblix/schema/thread';

/** States of a "computer" block that asks the user to take over the bot's computer. */
export const TAKEOVER_COMPUTER_PENDING_STATE = 'Needs you';
export const TAKEOVER_COMPUTER_DONE_STATE = 'Done';
export const TAKEOVER_COMPUTER_SKIPPED_STATE = 'Skipped';

export const takeoverComputerSettledState = (outcome?: string | null): string =>
  outcome === 'skipped' || outcome === 'takeover-skipped'
    ? TAKEOVER_COMPUTER_SKIPPED_STATE
    : TAKEOVER_COMPUTER_DONE_STATE;

/** Sets the final state once a takeover has ended. Null if no block was waiting for it. */
export function releasedTakeoverComputerBlocks(
  blocks: readonly MessageBlock[],
  outcome?: string | null,
): MessageBlock[] | null {
  const isWaiting = (block: MessageBlock) =>
    block.kind === 'computer' && block.state === TAKEOVER_COMPUTER_PENDING_STATE;
  const state = takeoverComputerSettledState(outcome);
  return blocks.some(isWaiting)
    ? blocks.map((block) => (isWaiting(block) ? { ...block, state } : block) as MessageBlock)
    : null;
}
