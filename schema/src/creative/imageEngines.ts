/*
 * Lists the image engines and qualities once and derives schemas and types from these lists.
 */
import * as v from 'valibot';

const NAMED_IMAGE_ENGINES = ['studio', 'fast', 'precision', 'creative'] as const;

/** "auto" lets the server select the engine. */
export const IMAGE_ENGINES = ['auto', ...NAMED_IMAGE_ENGINES] as const;
export const ImageEngineSchema = v.picklist(IMAGE_ENGINES);
export type ImageEngine = v.InferInput<typeof ImageEngineSchema>;
/**
 * Refuses 'auto', for places that need a specific engine, such as a price list or a pick.
 */
export const NamedImageEngineSchema = v.picklist(NAMED_IMAGE_ENGINES);
export type NamedImageEngine = v.InferInput<typeof NamedImageEngineSchema>;

export const IMAGE_QUALITIES = ['low', 'medium', 'high'] as const;
export const ImageQualitySchema = v.picklist(IMAGE_QUALITIES);
export type ImageQuality = v.InferInput<typeof ImageQualitySchema>;
