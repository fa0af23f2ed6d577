export { ApprovalRulesScreen as default } from '../../approvals/approvalRulesScreen';
