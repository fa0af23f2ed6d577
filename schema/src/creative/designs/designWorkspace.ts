/*
 * Describes a design together with its save counter and the image engines and prices that go with
 * it, and a shorter entry for lists. The document, preset, background, engines and amounts are
 * checked by schemas from other modules, so a change there also changes what passes here. The
 * types are inferred from the input, so a field with a default is optional in them.
 */
import * as v from 'valibot';
import { Id, integer, numberFrom, text, wholeNumber } from '../../shared/fields';
import { usdAmount } from '../../shared/spending';
import { DesignPresetIdSchema } from '../designPresets';
import { ImageQualitySchema, NamedImageEngineSchema } from '../imageEngines';
import { DesignBackgroundSchema, DesignDocumentSchema } from './designDocument';

/**
 * Each quality can lack a price, and even `{}` passes. Code that reads a price must handle
 * undefined.
 */
const Prices = v.object({
  low: v.optional(usdAmount),
  medium: v.optional(usdAmount),
  high: v.optional(usdAmount),
});

/** An image engine, with its prices by quality. */
export const DesignImageEngineOptionSchema = v.object({
  id: NamedImageEngineSchema,
  label: text(1, 80),
  model: v.optional(text(1, 200)),
  supportsReference: v.optional(v.boolean()),
  prices: Prices,
  referencePrices: v.optional(Prices),
});
export type DesignImageEngineOption = v.InferInput<typeof DesignImageEngineOptionSchema>;

/** Whether the server can generate a cover, and the price. */
export const CoverGenerationSchema = v.variant('status', [
  v.object({ status: v.literal('unavailable') }),
  v.object({
    status: v.literal('available'),
    engine: v.literal('creative'),
    model: text(1, 200),
    quality: ImageQualitySchema,
    priceUsd: v.pipe(numberFrom(0), v.gtValue(0)),
  }),
]);
/**
 * Narrow by `status` before reading the price: 'unavailable' carries no other field. An available
 * cover has a price above zero, because `gtValue(0)` refuses the 0 that the range alone would
 * admit.
 */
export type CoverGeneration = v.InferInput<typeof CoverGenerationSchema>;

/** A stored design. `version` is incremented by every save. */
export const DesignWorkspaceSchema = v.object({
  document: DesignDocumentSchema,
  version: wholeNumber(1),
  updatedAt: v.string(),
  artifactId: Id,
  projectId: v.optional(Id),
  projectName: v.string(),
  providerCostUsd: v.optional(v.record(v.string(), usdAmount)),
  imageModels: v.optional(v.array(DesignImageEngineOptionSchema)),
  coverGeneration: v.optional(CoverGenerationSchema),
});
/**
 * `updatedAt` can be any string, since its format is not checked here.
 */
export type DesignWorkspace = v.InferInput<typeof DesignWorkspaceSchema>;

/** A design in a list. */
export const DesignProjectSummarySchema = v.object({
  artifactId: Id,
  name: v.string(),
  title: v.string(),
  preset: DesignPresetIdSchema,
  width: integer,
  height: integer,
  layerCount: wholeNumber(0),
  version: wholeNumber(1),
  updatedAt: v.string(),
  active: v.boolean(),
  background: DesignBackgroundSchema,
});
/**
 * Carries its own title, size and background, so a list needs no full document. A design without
 * layers has a `layerCount` of 0, while `version` starts at 1.
 */
export type DesignProjectSummary = v.InferInput<typeof DesignProjectSummarySchema>;
