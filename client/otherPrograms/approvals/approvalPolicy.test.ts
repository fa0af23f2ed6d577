/*
 * Checks the approval decisions stage by stage: tool names are classified as reads or writes,
 * rules are matched against an action, and the resulting decision and source feed the gate that
 * picks allow, ask, deny or judge. The gate tests write their rule results by hand instead of
 * resolving rules, so a failure points to one stage. Expected values rest on the real tool lists,
 * word patterns and categories, so editing those can change rows here. The shared constants are
 * not mutated, so the tests can run in any order.
 */
import type { ActionApprovalRule } from '@wemblix/schema/integrations';
import {
  type ActionFacts,
  applyJudgeDecision,
  batchActions,
  newSiteOutcome,
  planActionGate,
  repeatsDeniedAction,
} from './approvalPolicy';
import {
  decisiveActionApprovalRules,
  outboundSiteGate,
  resolveActionApproval,
  resolveActionApprovalDetail,
  resolveActionApprovalForTools,
  watchToolRefusal,
} from './approvalRules';
import {
  connectorKindFromToolName,
  connectorToolRequiresApproval,
  toolRequiresApproval,
  unattendedTriggerToolRequiresApproval,
} from './toolActions';

/** "deny tool:gmail_send_email" */
const rule = (text: string): ActionApprovalRule => {
  // Only the first three parts are read, so a value that itself contains a space or a colon would
  // be cut short. The cast is not checked at run time: a misspelt effect or kind gives a rule that
  // silently behaves differently.
  const [effect, matchKind, matchValue] = text.split(/[ :]/) as [
    ActionApprovalRule['effect'],
    ActionApprovalRule['matchKind'],
    string,
  ];
  // Rule matching doesn't read `id` or `createdAt`, so the text can serve as the id.
  return { id: text, effect, matchKind, matchValue, createdAt: '' };
};

describe('tool names', () => {
  // A write word outweighs a declared read-only flag: "drive_get_share_link" contains "get" but
  // asks because of "share". Words count only between separators or at the ends of the name, so
  // "getaway" is no read. "gmail_list_then_sort" asks because of "then" alone.
  test.each([
    ['gmail_list_messages', undefined, false],
    ['GMAIL-SEARCH', true, false],
    ['gmail_list_messages', false, true],
    ['gmail_list_and_send', undefined, true],
    ['gmail_list_then_sort', true, true],
    ['drive_get_share_link', true, true],
    ['fetch_thing', true, true],
    ['getaway', true, true],
  ])('%s with readOnly %s requires approval: %s', (name, readOnly, asks) => {
    expect(connectorToolRequiresApproval(name, readOnly)).toBe(asks);
  });

  // The built-in lists are consulted before the name is analysed. "shell" is on the free list, so
  // it passes even as a connector tool, whereas "message_user" passes because it is on no approval
  // list and isn't a connector tool.
  test.each([
    ['shell', true, false],
    ['create_space', false, true],
    ['archive_bot', false, true],
    ['message_user', false, false],
    ['slack_post_message', true, true],
    ['slack_list_channels', true, false],
  ])('%s (connector tool: %s) requires approval: %s', (name, isConnectorTool, asks) => {
    expect(toolRequiresApproval(name, isConnectorTool)).toBe(asks);
  });

  // The trigger is checked first, so the stricter list applies to webhook runs alone. "shell"
  // needs no approval elsewhere but is absent from the unattended list.
  test.each([
    ['webhook', 'web_search', false, false],
    ['webhook', 'shell', false, true],
    ['webhook', 'slack_list_channels', true, false],
    ['webhook', 'slack_post_message', true, true],
    ['user', 'shell', false, false],
  ])(
    'a run of a %s using %s (connector: %s) requires approval: %s',
    (trigger, name, isConnectorTool, asks) => {
      expect(unattendedTriggerToolRequiresApproval(trigger, name, isConnectorTool)).toBe(asks);
    },
  );

  // Known kinds come first, the longest winning, and must end at a separator: "slack_pos" fails
  // because "t" follows it, and "slack_post" beats "slack". Without them, the part before a hyphen
  // may hold one underscore; "a_b_c" has two, so only "a" remains.
  test.each([
    ['GitHub-create_issue', [], 'github'],
    ['microsoft_outlook-send', [], 'microsoft_outlook'],
    ['a_b_c-send', [], 'a'],
    ['notion_search', [], 'notion'],
    ['slack_post_message', ['slack', 'Slack_Post', 'slack_pos'], 'slack_post'],
  ])('%s belongs to a connector', (name, known, kind) => {
    expect(connectorKindFromToolName(name, known)).toBe(kind);
  });
});

describe('approval rules', () => {
  // Specificity runs site 4, tool 3, connector 2, category 1, so allowing a tool (3) beats asking
  // for its connector (2). A category matches by connector ("stripe_update") or by name pattern
  // ("acme_checkout"). "constructor" must not be found as an inherited object property. Site rules
  // are compared before the workbench check, so a "deny" for another site doesn't reach a
  // workbench.
  test.each([
    // No matching rule.
    ['notion_search', [], 'allow', 'default'],
    ['notion_search', ['deny tool:notion', 'deny connector:gmail'], 'allow', 'default'],
    // "deny" wins, however general. Otherwise the most specific rule wins, and at equal specificity
    // the one that requires approval.
    ['gmail_x', ['always_allow tool:GMAIL_X', 'deny connector:gmail'], 'deny', 'deny'],
    [
      'gmail_x',
      ['always_allow tool:gmail_x', 'require_approval connector:gmail'],
      'allow',
      'always_allow',
    ],
    [
      'gmail_x',
      ['always_allow tool:gmail_x', 'require_approval tool:gmail_x'],
      'ask',
      'require_approval',
    ],
    [
      'gmail_x',
      ['always_allow tool:gmail_x', 'require_approval site:a.example'],
      'ask',
      'require_approval',
    ],
    [
      'gmail_x',
      ['always_allow site:a.example', 'require_approval tool:alias'],
      'allow',
      'always_allow',
    ],
    ['gmail_x', ['require_approval tool:Alias'], 'ask', 'require_approval'],
    // Categories match only actions that change data.
    ['gmail_archive', ['require_approval category:email'], 'ask', 'require_approval'],
    ['gmail_list_messages', ['require_approval category:email'], 'allow', 'default'],
    ['acme_send_the_mail', ['require_approval category:Email'], 'ask', 'require_approval'],
    ['acme_archive', ['require_approval category:email'], 'allow', 'default'],
    ['stripe_update', ['deny category:purchase'], 'deny', 'deny'],
    ['acme_checkout', ['deny category:purchase'], 'deny', 'deny'],
    ['acme_checkout', ['deny category:constructor'], 'allow', 'default'],
    // A remote workbench can call any tool, so every "deny" rule applies to it.
    ['Composio_Remote_Bash_Tool', ['deny category:email'], 'deny', 'deny'],
    ['composio_remote_workbench', ['deny site:b.example'], 'allow', 'default'],
    ['composio_remote_workbench', ['require_approval tool:x'], 'allow', 'default'],
  ])('%s under %j: %s', (toolName, rules, decision, source) => {
    // The alias and site are the same for each row. The connector kind and read-only flag are left
    // out, so both are judged from the tool name.
    const detail = resolveActionApprovalDetail({
      toolName,
      toolAliases: ['alias'],
      site: 'a.example',
      rules: rules.map(rule),
    });
    expect([detail.decision, detail.source]).toEqual([decision, source]);
  });

  test('returns the decisive rules', () => {
    const rules = [
      'deny connector:gmail',
      'deny tool:gmail_x',
      'require_approval site:a.example',
      'deny tool:other',
    ].map(rule);
    const detail = resolveActionApprovalDetail({ toolName: 'gmail_x', site: 'a.example', rules });
    expect(detail.matchingRules).toEqual(rules.slice(0, 3));
    // The site rule is the most specific match (4) but doesn't decide: once a "deny" matches,
    // specificity is compared only among the denying rules, where tool (3) beats connector (2).
    expect(decisiveActionApprovalRules(detail)).toEqual([rules[1]]);
  });

  // The last column counts matching rules. One tool without a rule turns "always_allow" into
  // "default", and so does an empty list. A denied tool wins even when one that asks comes before
  // it. The wrapper "c_get" would ask, but a wrapper is added only when denied, so its rule isn't
  // counted.
  test.each([
    [['a_get', 'b_get'], 'w', 'allow', 'default', 1],
    [['a_get'], 'w', 'allow', 'always_allow', 1],
    [[], 'w', 'allow', 'default', 0],
    [['a_get', 'c_get'], 'w', 'ask', 'require_approval', 2],
    [['c_get', 'd_get'], 'w', 'deny', 'deny', 2],
    [['a_get'], 'd_get', 'deny', 'deny', 2],
    [['a_get'], 'c_get', 'allow', 'always_allow', 1],
  ])('a call of %j through %s: %s', (tools, wrapper, decision, source, matching) => {
    const rules = ['always_allow tool:a_get', 'require_approval tool:c_get', 'deny tool:d_get'];
    const detail = resolveActionApprovalForTools({
      tools: tools.map((name) => ({ name })),
      wrapper: { name: wrapper },
      rules: rules.map(rule),
    });
    expect([detail.decision, detail.source]).toEqual([decision, source]);
    expect(detail.matchingRules).toHaveLength(matching);
  });

  test('sends data to a new site only with approval', () => {
    // The capital in the first value shows that rule values are lower-cased before the comparison.
    // The second rule names the right site but has the kind "tool", so "b.example" stays new
    // unless the run is trusted.
    const rules = [rule('always_allow site:A.example'), rule('always_allow tool:b.example')];
    const gate = (site: string, trusted = false) => outboundSiteGate({ trusted, rules, site });
    expect([gate('a.example'), gate('b.example'), gate('b.example', true)]).toEqual([
      'allow',
      'new',
      'allow',
    ]);
    expect(newSiteOutcome({ decision: 'ask', trigger: 'user' })).toBe('ask');
    expect(newSiteOutcome({ decision: 'ask', trigger: 'webhook' })).toBe('deny');
    expect(newSiteOutcome({ decision: 'allow', trigger: 'webhook' })).toBe('allow');
  });

  // The read-only flag is checked before the rules, so an undefined flag is refused despite "get"
  // in the name and an "always_allow" rule.
  test.each([
    [undefined, 'always_allow', /^x_get can change data/],
    [true, 'deny', /^x_get is blocked/],
    [true, 'require_approval', /^x_get needs approval/],
  ])(
    'a change trigger rejects a tool with readOnly %s and the rule %s',
    (readOnly, effect, message) => {
      const rules = [rule(`${effect} tool:x_get`)];
      expect(watchToolRefusal({ toolName: 'x_get', readOnly, rules })?.message).toMatch(message);
      expect(watchToolRefusal({ toolName: 'y_get', readOnly: true, rules })).toBeUndefined();
      expect(resolveActionApproval({ toolName: 'y_get', rules })).toBe('allow');
    },
  );
});

/**
 * With these facts no condition of the gate applies, so it allows. Mode "auto" with a checker
 * makes a needed review "judge"; rows that expect "ask" from a review must change one of the two.
 */
const harmless: ActionFacts = {
  resolved: { decision: 'allow', source: 'default' },
  purchase: false,
  mandatory: false,
  mode: 'auto',
  steerable: false,
  checkerConfigured: true,
  newDestination: false,
  consequential: false,
  reviewOnly: false,
};
const denied = { decision: 'deny', source: 'deny' } as const;
const asked = { decision: 'ask', source: 'require_approval' } as const;
const allowed = { decision: 'allow', source: 'always_allow' } as const;
const never = { mode: 'never' } as const;

// Rows follow the gate's precedence: a denial beats everything, a purchase asks even in mode
// "never", and a mandatory action in that mode is allowed unless the run is steerable. An
// "always_allow" rule waives the review of a consequential action but not of a new destination.
test.each<[ReturnType<typeof planActionGate>, Partial<ActionFacts>]>([
  ['allow', {}],
  ['deny', { resolved: denied, purchase: true, mandatory: true, ...never }],
  ['ask', { purchase: true, resolved: allowed, ...never }],
  ['ask', { mandatory: true, resolved: allowed }],
  ['allow', { mandatory: true, ...never }],
  ['deny', { mandatory: true, steerable: true, ...never }],
  ['allow', { resolved: asked, newDestination: true, consequential: true, ...never }],
  ['ask', { resolved: asked }],
  ['judge', { newDestination: true, resolved: allowed }],
  ['ask', { newDestination: true, resolved: allowed, mode: 'ask' }],
  ['allow', { resolved: allowed, consequential: true }],
  ['judge', { consequential: true }],
  ['ask', { consequential: true, checkerConfigured: false }],
  ['ask', { consequential: true, mode: 'ask' }],
  ['judge', { reviewOnly: true }],
  ['allow', { reviewOnly: true, mode: 'ask' }],
])('planActionGate returns "%s" for %j', (gate, facts) => {
  expect(planActionGate({ ...harmless, ...facts })).toBe(gate);
});

// An explicit "ask" holds even for an inconsequential action. Other values, such as "unsure" or
// undefined, leave the result to `consequential`.
test.each([
  ['pass', true, 'allow'],
  ['ask', false, 'ask'],
  ['unsure', true, 'ask'],
  [undefined, false, 'allow'],
])(
  'maps the review %s of an action (consequential: %s) to %s',
  (decision, consequential, result) => {
    expect(applyJudgeDecision({ decision, consequential })).toBe(result);
  },
);

test('detects a retry of a denied action', () => {
  const call = (...slugs: unknown[]) => ({ tools: slugs.map((slug) => ({ tool_slug: slug })) });
  const repeats = (toolName: string, denials: unknown[], args: unknown) =>
    repeatsDeniedAction({ denied: denials, toolName, args });
  const multi = 'COMPOSIO_MULTI_EXECUTE_TOOL';
  // One shared slug is enough, compared after trimming and upper-casing.
  expect(repeats(multi, [call('GMAIL_SEND')], call('X', ' gmail_send '))).toBe(true);
  // Blank and non-string slugs are dropped, so '' and 7 on both sides don't count as a match, and
  // a null denial contributes nothing.
  expect(repeats(multi, [call('GMAIL_SEND', '', 7), null], call('X', '', 7))).toBe(false);
  // For other tools the arguments aren't compared; a single denial suffices.
  expect(repeats('shell', [{}], {})).toBe(true);
  expect(repeats('shell', [], {})).toBe(false);
});

// Completeness is judged before blanks and duplicates are removed, so `{}` makes a batch
// incomplete. An empty list is incomplete too, although `every` alone would accept it.
test.each([
  [{ steps: [{ do: ' send ' }, { do: 'send' }, { do: 'read' }] }, ['send', 'read'], true],
  [{ steps: [{ do: 'send' }, {}] }, ['send'], false],
  [{ steps: [] }, [], false],
  [null, [], false],
])('reads the actions of the batch %j', (args, actions, complete) => {
  expect(batchActions({ items: 'steps', action: 'do', args })).toEqual({ actions, complete });
});
