export { CARD_TITLE_ESCAPED_CHARACTERS, isApprovalAskBlock, isSecretAskBlock } from './askBlocks';
export {
  approvalModeChoices,
  approvalModeLabel,
  isSameSubject,
  ruleEffectLabel,
  ruleTitle,
  withAddedRule,
  withChangedRule,
} from './ruleList';
export { humanizeToolName, toolLabel, toolNameFromInput, toolNameFromLabel } from './toolNames';
