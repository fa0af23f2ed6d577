/*
 * Feeds hand-made message blocks through the same MessageRows component for all cards, to show
 * them in their different states. Base blocks are declared first, and the rows then derive
 * variants by spreading a base and overriding a few fields. Image requests are built up the same
 * way in stages and wrapped into ask blocks by asks. The component itself only measures its width
 * and passes it on with the rows.
 */
import type { ImageRequest } from '@wemblix/schema/creative';
import type { AskBlock, BlockOfKind, MessageBlock } from '@wemblix/schema/thread';
import { useState } from 'react';
import { View } from 'react-native';

import { byBot, byUser, MessageRows, type Row } from './messageRows';

/**
 * The pending base block. Variants in rows copy it with a spread, so an edit here shows in its
 * connected variant as well.
 */
const app: BlockOfKind<'app_connect'> = {
  kind: 'app_connect',
  provider: 'mail',
  name: 'Mail',
  description: 'Read and write e-mails',
  logo: null,
  status: 'pending',
};
const server: BlockOfKind<'mcp_approval'> = {
  kind: 'mcp_approval',
  name: 'Ferries',
  serverId: 'ferries',
  transport: 'stdio',
  endpoint: null,
  needsOAuth: false,
  status: 'pending',
};
/**
 * The failed variant below overrides the name with an empty string and progress with undefined,
 * which shows the card with neither. A field left out of that override would keep the value given
 * here.
 */
const helper: BlockOfKind<'subagent'> = {
  kind: 'subagent',
  agentId: 'running',
  name: 'Scout',
  task: 'Compare the prices of all shops in the harbour, and of those that deliver there',
  status: 'running',
  progress: 'Two of **three** shops are done',
};
const agent: BlockOfKind<'cloud_agent'> = {
  kind: 'cloud_agent',
  agentId: 'agent',
  title: 'Let guests order from the menu page',
  status: 'running',
  url: 'https://agents.example/menu',
  branch: 'menu-orders',
};
const recording: MessageBlock = {
  kind: 'file',
  artifactId: 'recording',
  mimeType: 'audio/wav',
  name: 'Welcome.wav',
  size: 64_000,
};
const picture: MessageBlock = {
  kind: 'image',
  artifactId: 'gone',
  mimeType: 'image/png',
  name: 'Harbour.png',
};

/**
 * The base of the three requests that follow. It has no stage and no offer, and is also shown in
 * that form in the last row.
 */
const request: ImageRequest = {
  description: 'An invitation, to print and to post.',
  referenceMode: 'edit',
  reference: { name: 'Harbour.png' },
  selection: { formats: ['instagram-post', 'flyer-a4'], versions: 2, quality: 'high' },
  unitUsd: { auto: { low: 0.02, medium: 0.07, high: 0.19 } },
  labels: { formats: {}, qualities: { high: 'High (2K)' }, engines: {} },
};
/**
 * Adds a stage and an offer to the base, while the selection of two formats, two versions and high
 * quality carries over.
 */
const plan: ImageRequest = {
  ...request,
  stage: 'plan',
  offer: {
    formats: ['instagram-post', 'flyer-a4'],
    versions: true,
    design: true,
    qualities: ['low', 'medium', 'high'],
    brandLogos: { assets: [], uploadTo: { botId: 'bot-mira' } },
  },
};
/**
 * The spread is shallow, so this offer replaces the one from plan as a whole. Only grid remains:
 * formats, versions, design and brandLogos are gone, while stage stays "plan".
 */
const batch: ImageRequest = {
  ...plan,
  planId: 'batch',
  offer: {
    grid: { engines: ['studio', 'creative'], qualities: ['low', 'high'] },
  },
};
const review: ImageRequest = { ...request, stage: 'review', prompt: 'A harbour at dusk.' };
/**
 * Wraps a request into a message with a single ask block. The extra fields are spread last, so
 * they win over the defaults, including the empty text.
 */
const asks = (imageRequest: ImageRequest, own: Partial<AskBlock> = {}): MessageBlock[] => [
  { kind: 'ask', text: '', imageRequest, ...own },
];
/**
 * The const assertion keeps the literal type "answered". Without it status would widen to string
 * and no longer fit AskBlock when spread.
 */
const answered = { status: 'answered' } as const;
/**
 * Options for the message row, not fields of the block. The rows with an answered request are
 * built without it.
 */
const open = { canAnswer: true };

/**
 * Declared outside the component, so the array stays the same object when a new width causes
 * another render.
 */
const rows: Row[] = [
  byBot([app]),
  byBot([{ ...app, status: 'connected' }]),
  byBot([app], { activityBotId: 'bot-mira' }),
  byBot([server]),
  byBot([{ ...server, needsOAuth: true, endpoint: 'https://ferries.example/mcp' }]),
  byBot([{ ...server, status: 'connected' }]),
  byBot([{ ...server, status: 'dismissed' }]),
  byBot([helper]),
  byBot([{ ...helper, agentId: 'failed', name: '', status: 'failed', progress: undefined }]),
  byBot([agent, { ...agent, status: 'expired', branch: undefined, url: '' }]),
  byBot([{ ...agent, status: 'finished', prUrl: 'https://code.example/pull/12' }]),
  byBot([
    { kind: 'child_bot', botId: 'bot-otto', name: 'Otto', status: 'created' },
    { kind: 'child_bot', botId: 'bot-pim', name: 'Pim', status: 'deleted' },
  ]),
  byBot([recording]),
  byUser('', { message: { blocks: [{ kind: 'text', text: 'Play this' }, recording, picture] } }),
  byBot(asks(plan), open),
  byBot(asks(batch), open),
  byBot(asks(review, { approvalEffectId: 'effect' }), open),
  byBot(asks(review, { ...answered, approvalEffectId: 'effect', answer: 'allow' })),
  byBot(asks(plan, { ...answered, answer: 'deny' })),
  byBot(asks(request), open),
];

/** All cards except questions, and image requests. */
export function CardSheet() {
  // Stays 0 until the first layout pass. The outer View is rendered regardless, because it is what
  // gets measured, and the rows follow once there is a real width. The comparison with 0 matters:
  // a bare number 0 as a child would be rendered as text outside a Text element, which React
  // Native rejects.
  const [width, setWidth] = useState(0);
  return (
    <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      {width > 0 && (
        <MessageRows
          rows={rows}
          width={width}
          actions={{ helperToggle: (_measure, toggle) => toggle() }}
        />
      )}
    </View>
  );
}
