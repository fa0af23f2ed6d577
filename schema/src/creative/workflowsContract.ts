// Creative workflows, which generate an image, a video or audio from a few inputs.
import { oc } from '@orpc/contract';
import * as v from 'valibot';
import { text } from '../shared/fields';
import { clientNonce, usdAmount } from '../shared/spending';
import { WebAddress } from '../shared/webAddress';

/** Maximum size of an input file, in bytes. */
export const WORKFLOW_INPUT_LIMIT = 25_000_000;
export const WORKFLOW_INPUT_FORMATS = [
  'image/png',
  'image/jpeg',
  'image/webp',
  'image/heic',
  'image/heif',
  'video/mp4',
  'video/quicktime',
  'video/webm',
  'audio/wav',
  'audio/mpeg',
] as const;

const identifier = text(1, 200);
const price = v.pipe(usdAmount, v.gtValue(0));

/** Capabilities that studio apps require of a bot. */
export const localCreativeWorkflow = v.picklist(['generate-image', 'edit-image', 'generate-video']);
export type LocalCreativeWorkflow = v.InferInput<typeof localCreativeWorkflow>;

export const workflowMedia = v.picklist(['image', 'video', 'audio']);
export type WorkflowMedia = v.InferInput<typeof workflowMedia>;

/** A run of a published workflow. Once it is ready, `artifactId` refers to the result. */
export const workflowJob = v.object({
  id: identifier,
  state: v.picklist(['running', 'failed', 'ready']),
  artifactId: v.optional(identifier),
});
export type WorkflowJob = v.InferInput<typeof workflowJob>;

export const publishedWorkflow = v.object({
  appId: identifier,
  version: identifier,
  inputs: v.array(
    v.object({
      key: identifier,
      label: v.string(),
      type: v.picklist(['text', 'image', 'audio', 'video']),
      choices: v.optional(v.array(v.string())),
    }),
  ),
  output: workflowMedia,
  /** Price per run. */
  priceUsd: price,
  lastJob: v.optional(workflowJob),
});
export type PublishedWorkflow = v.InferInput<typeof publishedWorkflow>;

export const creativeWorkflowsContract = {
  list: oc.input(v.object({ botId: identifier })).output(
    v.object({
      previewOrigin: v.optional(WebAddress),
      workflows: v.array(publishedWorkflow),
      localWorkflows: v.array(localCreativeWorkflow),
    }),
  ),
  start: oc
    .input(
      v.object({
        botId: identifier,
        appId: identifier,
        version: identifier,
        approvedUsd: price,
        clientNonce,
        values: v.pipe(v.record(identifier, text(1, 4000)), v.maxEntries(24)),
      }),
    )
    .output(workflowJob),
  status: oc.input(v.object({ botId: identifier, id: identifier })).output(workflowJob),
};
