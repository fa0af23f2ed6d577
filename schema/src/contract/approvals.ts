import { oc } from '@orpc/contract';
import * as v from 'valibot';
import {
  ActionApprovalRuleSchema,
  ActionAutoReviewSettingsSchema,
  ApprovalModeSchema,
} from '../integrations/connection';
import { settingsScopeInput } from '../shared/baseTypes';
import { Id, text, trimmedText } from '../shared/fields';
import { ok, scope } from './replies';

/** Actions that bots may always perform, must ask for, or may never perform. @internal */
export const approvalRules = {
  list: oc.input(v.optional(settingsScopeInput)).output(v.array(ActionApprovalRuleSchema)),
  set: oc
    .input(
      v.object({
        scope,
        effect: ActionApprovalRuleSchema.entries.effect,
        matchKind: v.picklist(['tool', 'connector', 'site']),
        matchValue: trimmedText(1),
      }),
    )
    .output(ActionApprovalRuleSchema),
  remove: oc.input(v.object({ scope, id: Id })).output(ok),
};

/** Sites whose links open without a confirmation. @internal */
export const trustedLinkSites = {
  list: oc.output(v.array(v.string())),
  /** Accepts a full link and returns its site. */
  trust: oc.input(v.object({ url: text(1, 8192) })).output(v.object({ site: v.string() })),
  remove: oc.input(v.object({ site: text(1, 253) })).output(ok),
};

/** @internal */
export const autoReview = {
  get: oc.input(v.optional(settingsScopeInput)).output(ActionAutoReviewSettingsSchema),
  set: oc
    .input(
      v.object({
        scope,
        mode: v.optional(ApprovalModeSchema),
        enabled: v.optional(v.boolean()),
        skipApprovals: v.optional(v.boolean()),
      }),
    )
    .output(ActionAutoReviewSettingsSchema),
};
