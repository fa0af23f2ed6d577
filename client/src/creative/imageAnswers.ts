import {
  type ImageBrandLogo,
  ImageBrandLogoSchema,
  type ImageDesignChoice,
  type ImageEngine,
  type ImageFormatId,
  type ImagePick,
  ImagePickSchema,
  type ImageQuality,
  type ImageRequest,
  type ImageSelection,
  ImageSelectionSchema,
} from '@wemblix/schema/creative';
import type { AskBlock } from '@wemblix/schema/thread';
import * as v from 'valibot';
import { type Fields, isRecord } from '../state/fields';
import { imageUnitUsd } from './imageAmounts';

// Before a bot generates images, the user first plans them, then approves the finished prompt.
// Older servers request both at once. An answer is sent as JSON, a refusal as "deny". The functions
// below don't throw; they return undefined for an answer that is invalid for its request.

/** The user's choices and confirmations. Contains only fields that the request offers. */
export interface ImageAnswer {
  phase?: 'plan';
  confirmedSelection?: true;
  confirmRedraw?: true;
  design?: ImageDesignChoice;
  brandLogo?: ImageBrandLogo;
  formats?: ImageFormatId[];
  versions?: number;
  picks?: ImagePick[];
  quality?: ImageQuality;
  engine?: ImageEngine;
}

type Offer = NonNullable<ImageRequest['offer']>;

const NO_OFFER: Offer = {};

/** Ignores undefined members, as JSON does. */
const hasOnly = (fields: Fields, known: readonly string[]) =>
  Object.entries(fields).every(([key, value]) => value === undefined || known.includes(key));

const isOneOf = <Value>(offered: readonly Value[] | undefined, value: unknown): value is Value =>
  offered?.includes(value as Value) ?? false;

/** Parses an answer from JSON. Objects are returned as they are. */
export function imageAnswerObject(value: unknown): Fields | undefined {
  let answer = value;
  if (typeof value === 'string')
    try {
      answer = JSON.parse(value);
    } catch {
      return undefined;
    }
  return isRecord(answer) ? answer : undefined;
}

/** Redrawing the user's own image requires consent. Any other request must not contain it. */
const hasRedrawConsent = ({ stage, referenceMode }: ImageRequest, consent: unknown) =>
  consent === (stage !== 'plan' && referenceMode === 'edit' ? true : undefined);

export function imageChoiceAnswer(
  request: ImageRequest,
  selection: ImageSelection,
  consentsToRedraw = false,
): ImageAnswer {
  const { stage, prompt, referenceMode, offer = NO_OFFER } = request;
  const { grid } = offer;
  const { design = 'new', brandLogo, formats, versions, picks, quality, engine } = selection;
  return {
    ...(stage === 'plan' && { phase: 'plan' }),
    ...(prompt && !grid && { confirmedSelection: true }),
    ...(stage !== 'plan' &&
      referenceMode === 'edit' &&
      consentsToRedraw && { confirmRedraw: true }),
    ...(offer.design && { design }),
    ...(offer.brandLogos && brandLogo && { brandLogo }),
    ...(offer.formats && { formats }),
    ...(offer.versions && !grid?.quantities && { versions }),
    ...(grid && picks && { picks }),
    ...(!grid && offer.qualities && quality && { quality }),
    ...(!grid && offer.engines && engine && { engine }),
  };
}

const ANSWER_KEYS = [
  'formats',
  'versions',
  'quality',
  'engine',
  'picks',
  'design',
  'confirmRedraw',
  'confirmedSelection',
  'brandLogo',
];

/** Returns the changes to the selection, or undefined if the answer is invalid. */
type ReadChoice = (request: ImageRequest, answer: Fields) => Partial<ImageSelection> | undefined;

/** Returns the selection of an answer, or undefined if the request doesn't allow it. */
export function resolveImageAnswer(
  request: ImageRequest,
  answer: unknown,
): ImageSelection | undefined {
  if (!isRecord(answer) || !hasOnly(answer, ANSWER_KEYS)) return undefined;
  if (!hasRedrawConsent(request, answer.confirmRedraw)) return undefined;
  if (!hasAllChoices(request, answer)) return undefined;
  let selection = request.selection;
  for (const read of [readLogo, readFormats, readVersions, readDesign, readMakers]) {
    const change = read(request, answer);
    if (!change) return undefined;
    selection = { ...selection, ...change };
  }
  return isWithinLimits(selection) ? selection : undefined;
}

/**
 * Applies the rules of `ImageSelectionSchema` except for its lists of names: a newer server may offer
 * other formats, engines and qualities.
 */
function isWithinLimits(selection: ImageSelection): boolean {
  const { entries, pipe } = ImageSelectionSchema;
  const { versions, picks } = selection;
  return (
    v.is(entries.versions, versions) &&
    picks?.length !== 0 &&
    (picks ?? []).every((pick) => v.is(ImagePickSchema.entries.versions, pick.versions)) &&
    pipe[1].requirement(selection)
  );
}

/** Choices that cost money must be explicit. They are never taken from the proposed selection. */
function hasAllChoices({ stage, prompt, offer = NO_OFFER }: ImageRequest, answer: Fields) {
  const { grid, versions, qualities, engines } = offer;
  if (answer.confirmedSelection !== (prompt && !grid ? true : undefined)) return false;
  if (grid?.quantities) return Array.isArray(answer.picks) && answer.versions === undefined;
  if (grid || (!prompt && stage !== 'plan')) return true;
  return (
    (!versions || answer.versions !== undefined) &&
    (!qualities || answer.quality !== undefined) &&
    (!engines || answer.engine !== undefined)
  );
}

/** A logo that was not offered is accepted, since the user can upload one. */
const readLogo: ReadChoice = ({ offer, reference }, { brandLogo }) => {
  if (!offer?.brandLogos) return brandLogo === undefined ? {} : undefined;
  if (!v.is(ImageBrandLogoSchema, brandLogo)) return undefined;
  const isReference = brandLogo.mode === 'asset' && brandLogo.artifactId === reference?.artifactId;
  return isReference ? undefined : { brandLogo };
};

const readFormats: ReadChoice = ({ offer }, { formats }) => {
  if (formats === undefined) return {};
  if (!Array.isArray(formats) || !formats.length) return undefined;
  const chosen = offer?.formats?.filter((format) => formats.includes(format)) ?? [];
  return chosen.length === formats.length ? { formats: chosen } : undefined;
};

const readVersions: ReadChoice = ({ offer }, { versions }) => {
  if (versions === undefined) return {};
  return offer?.versions && typeof versions === 'number' ? { versions } : undefined;
};

const readDesign: ReadChoice = ({ offer }, { design }) => {
  if (design === undefined) return {};
  return offer?.design && (design === 'new' || design === 'open') ? { design } : undefined;
};

/** Reads engine and quality: either picks from the grid, or one of each. */
const readMakers: ReadChoice = (request, { picks, quality, engine }) => {
  const { grid, qualities, engines } = request.offer ?? NO_OFFER;
  if (picks === undefined) {
    if (quality === undefined && engine === undefined) return {};
    if (quality !== undefined && !isOneOf(qualities, quality)) return undefined;
    if (engine !== undefined && !isOneOf(engines, engine)) return undefined;
    return { picks: undefined, ...(quality && { quality }), ...(engine && { engine }) };
  }
  if (!grid || quality !== undefined || engine !== undefined) return undefined;
  if (!Array.isArray(picks) || !picks.length) return undefined;
  if (!picks.every((pick) => isPickOffered(request, grid, pick))) return undefined;
  const sorted = sortImagePicks(grid, picks);
  return { picks: sorted, engine: sorted[0]?.engine, quality: sorted[0]?.quality };
};

/** A grid of engines and qualities from which the user picks combinations. */
export type ImageGrid = NonNullable<Offer['grid']>;

function isPickOffered(request: ImageRequest, grid: ImageGrid, pick: unknown): pick is ImagePick {
  if (!isRecord(pick) || !hasOnly(pick, ['engine', 'quality', 'versions'])) return false;
  const { engine, quality, versions } = pick;
  if (!isOneOf(grid.engines, engine) || !isOneOf(grid.qualities, quality)) return false;
  if (grid.pricedOnly && imageUnitUsd(request, { engine, quality }) <= 0) return false;
  return grid.quantities ? typeof versions === 'number' : versions === undefined;
}

export const sortImagePicks = (
  { engines, qualities }: ImageGrid,
  picks: readonly ImagePick[],
): ImagePick[] => {
  const place = ({ engine, quality }: ImagePick) =>
    engines.indexOf(engine) * qualities.length + qualities.indexOf(quality);
  return [...picks].sort((a, b) => place(a) - place(b));
};

/** Returns the selection of a plan's answer, or undefined if it is invalid. */
export function resolveImagePlanAnswer(
  request: ImageRequest,
  answer: unknown,
): ImageSelection | undefined {
  if (request.stage !== 'plan' || !request.offer || request.prompt) return undefined;
  const { phase, ...choices } = imageAnswerObject(answer) ?? {};
  return phase === 'plan' ? resolveImageAnswer(request, choices) : undefined;
}

/** The decision on a finished prompt: generate the images, or go back to the options. */
export function imageReviewDecision(
  request: ImageRequest,
  answer: unknown,
): 'revise' | 'generate' | undefined {
  if (request.stage !== 'review' || !request.prompt || request.offer) return undefined;
  const decision = imageAnswerObject(answer);
  if (!decision || !hasOnly(decision, ['phase', 'confirmRedraw'])) return undefined;
  const { phase, confirmRedraw } = decision;
  if (phase === 'revise') return confirmRedraw === undefined ? phase : undefined;
  return phase === 'generate' && hasRedrawConsent(request, confirmRedraw) ? phase : undefined;
}

/** The initial selection. Choices that the user must make are empty, so it may not be valid yet. */
export function imageChoiceDraft(request: ImageRequest): ImageSelection {
  const { stage, prompt, selection, previousSelection, offer = NO_OFFER } = request;
  if (stage === 'review') return selection;
  if (stage === 'plan' && previousSelection) {
    const answer = imageChoiceAnswer(request, previousSelection);
    const earlier = resolveImagePlanAnswer(request, answer);
    if (earlier) return withOfferedLogo(earlier, offer);
  }
  if (offer.grid?.quantities)
    return { ...selection, picks: [], versions: 1, quality: undefined, engine: undefined };
  if (!prompt && stage !== 'plan') return selection;
  const { grid, qualities, engines } = offer;
  return {
    ...selection,
    // Without a grid, the answer contains no picks, so they must not count for the price.
    ...(!grid && (qualities || engines) && { picks: undefined }),
    ...(offer.versions && { versions: 0 }),
    ...(qualities && { quality: undefined }),
    ...(engines && { engine: undefined }),
  };
}

function withOfferedLogo(selection: ImageSelection, { brandLogos }: Offer): ImageSelection {
  const { brandLogo } = selection;
  if (brandLogo?.mode !== 'asset') return selection;
  const isOffered = brandLogos?.assets.some(
    ({ artifactId }) => artifactId === brandLogo.artifactId,
  );
  return isOffered ? selection : { ...selection, brandLogo: undefined };
}

type ImageAsk = Pick<AskBlock, 'status' | 'imageRequest' | 'approvalEffectId' | 'actions' | 'text'>;

/** Whether an unanswered question about images is in a format that the server no longer accepts. */
export function isExpiredImageApproval(ask: ImageAsk): boolean {
  const { status, imageRequest, approvalEffectId, actions, text } = ask;
  if (status === 'answered') return false;
  if (!imageRequest)
    return (
      approvalEffectId !== undefined &&
      (/^Review before generate_image(?:$| → )/.test(text) ||
        (actions?.some(
          ({ id, label }) => id === 'always' && label === 'Always allow paid images',
        ) ??
          false))
    );
  const { stage, offer, prompt } = imageRequest;
  const isLivePlan = stage === 'plan' && offer && !prompt && !approvalEffectId;
  const isLiveReview = stage === 'review' && prompt && !offer && approvalEffectId;
  return !isLivePlan && !isLiveReview;
}

/** Omits empty fields. */
export const imageSelectionArgs = ({
  formats,
  versions,
  quality,
  engine,
  picks,
  design,
  brandLogo,
}: ImageSelection): Partial<ImageSelection> => ({
  ...(formats.length && { formats }),
  versions,
  ...(quality && { quality }),
  ...(engine && { engine }),
  ...(picks && { picks }),
  ...(design && { design }),
  ...(brandLogo && { brandLogo }),
});
