/*
 * Lists the fixed canvas sizes and derives from their ids both the check at run time and the type
 * of a preset id. `as const` keeps the ids literal, so a new entry extends the schema and the type
 * together.
 */
import * as v from 'valibot';

/** Canvas sizes in pixels. */
export const DESIGN_PRESETS = [
  { id: 'instagram-post', label: 'Post cuadrado', width: 1080, height: 1080 },
  { id: 'instagram-portrait', label: 'Post vertical', width: 1080, height: 1350 },
  { id: 'instagram-story', label: 'Story / Reel cover', width: 1080, height: 1920 },
  { id: 'facebook-ad', label: 'Anuncio Meta', width: 1200, height: 628 },
  { id: 'youtube-thumbnail', label: 'Miniatura YouTube', width: 1280, height: 720 },
  { id: 'presentation', label: 'Diapositiva 16:9', width: 1920, height: 1080 },
  { id: 'flyer-a4', label: 'Volante / Flyer', width: 1240, height: 1754 },
] as const;

/** "custom" is any other size. */
export const DesignPresetIdSchema = v.picklist([...DESIGN_PRESETS.map(({ id }) => id), 'custom']);
export type DesignPresetId = v.InferInput<typeof DesignPresetIdSchema>;
