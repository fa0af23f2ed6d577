/*
 * Defines the requests and responses for changing the voice of a video, and the languages offered
 * for dubbing. A client first reads the available modes and voices, then asks for a quote, and
 * finally applies the same choice with spending approval, which returns the updated workspace. The
 * language table is the single source for the accepted codes, their type and the labels, so a
 * language is added there only.
 */
import * as v from 'valibot';
import { Id, text, trimmedText } from '../../shared/fields';
import { spendingApproval, usdAmount } from '../../shared/spending';
import { VIDEO_VOICE_STUDIO_MODES } from '../limits';
import { VideoWorkspaceSchema } from '../workspace';
import { above0 } from './orders';

/**
 * The modes come from the shared limits, so a mode added there is accepted in options, quotes and
 * orders alike.
 */
export const StudioVoiceModeSchema = v.picklist(VIDEO_VOICE_STUDIO_MODES);
export type StudioVoiceMode = v.InferInput<typeof StudioVoiceModeSchema>;

/** Target languages for dubbing, with English and Spanish names. */
export const STUDIO_VOICE_DUB_LANGUAGES = [
  { code: 'en', label: 'English', labelEs: 'Inglés' },
  { code: 'es', label: 'Spanish', labelEs: 'Español' },
  { code: 'pt', label: 'Portuguese', labelEs: 'Portugués' },
  { code: 'fr', label: 'French', labelEs: 'Francés' },
  { code: 'de', label: 'German', labelEs: 'Alemán' },
  { code: 'it', label: 'Italian', labelEs: 'Italiano' },
  { code: 'ja', label: 'Japanese', labelEs: 'Japonés' },
  { code: 'ko', label: 'Korean', labelEs: 'Coreano' },
  { code: 'zh', label: 'Chinese', labelEs: 'Chino' },
  { code: 'ar', label: 'Arabic', labelEs: 'Árabe' },
  { code: 'hi', label: 'Hindi', labelEs: 'Hindi' },
  { code: 'ru', label: 'Russian', labelEs: 'Ruso' },
] as const;
export const STUDIO_VOICE_DUB_LANGUAGE_CODES = STUDIO_VOICE_DUB_LANGUAGES.map(({ code }) => code);
/**
 * Matches codes exactly: "PT" is refused here, although the label function would find it. Because
 * the table is `as const`, the inferred type is a union of the codes instead of string.
 */
export const StudioVoiceDubLanguageCodeSchema = v.picklist(STUDIO_VOICE_DUB_LANGUAGE_CODES);
export type StudioVoiceDubLanguageCode = v.InferInput<typeof StudioVoiceDubLanguageCodeSchema>;

/** Returns the Spanish name for the locale "es", and the English one for all others. */
export function studioVoiceDubLanguageLabel(
  code: string | undefined,
  locale = 'es',
): string | undefined {
  // Case is ignored, but a region is not removed: "PT" finds Portuguese, while "pt-BR" finds
  // nothing. A missing or unknown code gives undefined rather than an error.
  const language = STUDIO_VOICE_DUB_LANGUAGES.find((each) => each.code === code?.toLowerCase());
  return locale === 'es' ? language?.labelEs : language?.label;
}

/**
 * The limit of 160 for `id` equals that of `voiceId` in the quote request. Keep them equal, or a
 * listed voice could be impossible to select.
 */
export const StudioVoiceOptionSchema = v.object({
  id: text(1, 160),
  name: text(1, 120),
  description: v.optional(text(0, 240)),
});
export type StudioVoiceOption = v.InferInput<typeof StudioVoiceOptionSchema>;

export const StudioVoiceOptionsInput = v.object({ botId: Id, artifactId: Id });
export type StudioVoiceOptionsInput = v.InferInput<typeof StudioVoiceOptionsInput>;

/**
 * `sourceLanguage` is any string, since a video may be in a language that is not offered for
 * dubbing.
 */
export const StudioVoiceOptionsResult = v.object({
  available: v.boolean(),
  modes: v.array(StudioVoiceModeSchema),
  voices: v.array(StudioVoiceOptionSchema),
  hasPreviewAudio: v.boolean(),
  defaultScript: v.string(),
  /** Language spoken in the video. */
  sourceLanguage: v.optional(v.string()),
});
export type StudioVoiceOptionsResult = v.InferInput<typeof StudioVoiceOptionsResult>;

/**
 * Only the ids and `mode` are required. The schema does not link the other fields to a mode, so
 * the consumer must check that the mode has what it needs; `text` may also be empty.
 */
export const StudioVoiceQuoteInput = v.object({
  ...StudioVoiceOptionsInput.entries,
  mode: StudioVoiceModeSchema,
  voiceId: v.optional(trimmedText(1, 160)),
  /** Text to speak. */
  text: v.optional(trimmedText(0, 5000)),
  targetLanguage: v.optional(StudioVoiceDubLanguageCodeSchema),
});
export type StudioVoiceQuoteInput = v.InferInput<typeof StudioVoiceQuoteInput>;

export const StudioVoiceQuoteResult = v.object({
  priceUsd: usdAmount,
  reused: v.boolean(),
  durationSeconds: above0,
  mode: StudioVoiceModeSchema,
  voiceLabel: v.optional(v.string()),
  targetLanguage: v.optional(StudioVoiceDubLanguageCodeSchema),
  targetLanguageLabel: v.optional(v.string()),
});
export type StudioVoiceQuoteResult = v.InferInput<typeof StudioVoiceQuoteResult>;

export const StudioVoiceApplyInput = v.object({
  ...StudioVoiceQuoteInput.entries,
  ...spendingApproval,
});
export type StudioVoiceApplyInput = v.InferInput<typeof StudioVoiceApplyInput>;

/**
 * `chargedUsd` is required even if `reused` is true, so a result always states its cost
 * explicitly.
 */
export const StudioVoiceApplyResult = v.object({
  workspace: VideoWorkspaceSchema,
  reused: v.boolean(),
  chargedUsd: usdAmount,
});
export type StudioVoiceApplyResult = v.InferInput<typeof StudioVoiceApplyResult>;
