/*
 * Checks which question blocks count as approvals or secret requests, and how typed text becomes a
 * tool name.
 */
import { isApprovalAskBlock, isSecretAskBlock } from './askBlocks';
import { toolNameFromInput } from './toolNames';

test('distinguishes approvals and secret requests from other questions', () => {
  // Every block has `input: 'secret'`, so only the effect id keeps an approval from passing as a
  // secret request.
  const ask = (...ids: string[]) => ({
    kind: 'ask' as const,
    text: 'Send it?',
    input: 'secret' as const,
    actions: ids.map((id) => ({ id, label: id })),
  });
  const approval = (...ids: string[]) => ({ ...ask(...ids), approvalEffectId: 'effect-1' });
  expect(isApprovalAskBlock(approval('allow', 'always', 'deny'))).toBe(true);
  // One unknown answer is enough to fail, even beside both required ones.
  expect(isApprovalAskBlock(approval('allow', 'deny', 'later'))).toBe(false);
  expect(isApprovalAskBlock(approval('allow', 'always'))).toBe(false);
  expect(isApprovalAskBlock(ask('allow', 'deny'))).toBe(false);
  expect(isSecretAskBlock(ask())).toBe(true);
  expect(isSecretAskBlock(approval())).toBe(false);
});

test('a typed label finds the built-in tool', () => {
  expect(toolNameFromInput(' web SEARCH ')).toBe('web_search');
  expect(toolNameFromInput('My  Tool')).toBe('My_Tool');
});
