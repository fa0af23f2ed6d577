/*
 * Exercises the life of an image request: a draft is filled in, turned into an answer, and
 * resolved back into a selection or refused with undefined. The fixtures at the top are shared,
 * and each case overrides just the fields it needs through request(). Later tests cover the
 * decision of a review, expired approvals, the counting of images, taps on formats and picks, and
 * the formatting of prices. Several checks use toBe on purpose, because an ignored change has to
 * return the same object.
 */
import { t } from '@wemblix/i18n';
import type { ImageRequest, ImageSelection } from '@wemblix/schema/creative';

import {
  chooseImageQuantity,
  formatImageUsd,
  formatSettledImageUsd,
  imageChoiceAnswer,
  imageChoiceDraft,
  imageCount,
  imagePickLimit,
  imageReviewDecision,
  imageSlots,
  imageTotalUsd,
  isExpiredImageApproval,
  maxImageVersionsFor,
  missingImageChoice,
  resolveImageAnswer,
  resolveImagePlanAnswer,
  toggleImageFormat,
  toggleImagePick,
} from '.';

const selection: ImageSelection = { formats: ['instagram-post'], versions: 1 };
/**
 * Spreads the overrides last, so a case can replace the selection or labels as a whole; nothing is
 * merged deeply.
 */
const request = (own: Partial<ImageRequest> = {}): ImageRequest => ({
  selection,
  unitUsd: { auto: { default: 0.07 }, studio: { low: 0.02, high: 0.07 }, fast: { low: 0 } },
  labels: { formats: {}, qualities: {}, engines: {} },
  ...own,
});
/**
 * The order matters: resolved answers and toggled selections follow it, whatever order the user
 * chose in.
 */
const formats = ['instagram-post', 'instagram-story', 'flyer-a4'] as const;
const plan = request({
  stage: 'plan',
  offer: { formats: [...formats], versions: true, qualities: ['low', 'high'] },
});
/**
 * Low comes before high here, which is why sorted picks put otherCell before cell.
 */
const grid = {
  engines: ['studio' as const, 'fast' as const],
  qualities: ['low' as const, 'high' as const],
};
const cell = { engine: 'studio', quality: 'high' } as const;
const otherCell = { engine: 'studio', quality: 'low' } as const;
const logos = { assets: [], uploadTo: { botId: 'bot' } };

// The last column lists just the fields that differ from the base selection; undefined means that
// the answer is refused. Unknown keys with a value, duplicates, choices that weren't offered and
// missing confirmations all refuse the whole answer instead of being dropped. The pick without a
// price is fast at low quality, whose unit price above is 0.
test.each<[string, ImageRequest, unknown, Partial<ImageSelection> | undefined]>([
  ['a denial', request(), 'deny', undefined],
  ['a list', request(), [], undefined],
  ['an unknown key', request(), { always: true }, undefined],
  ['an unknown key without a value', request(), { always: undefined }, {}],
  [
    'formats in the order of the offer',
    request({ offer: { formats: [...formats] } }),
    { formats: ['flyer-a4', 'instagram-post'] },
    { formats: ['instagram-post', 'flyer-a4'] },
  ],
  [
    'a format twice',
    request({ offer: { formats: [...formats] } }),
    { formats: ['flyer-a4', 'flyer-a4'] },
    undefined,
  ],
  ['formats that were not offered', request(), { formats: ['flyer-a4'] }, undefined],
  ['missing consent', request({ referenceMode: 'edit' }), {}, undefined],
  ['consent', request({ referenceMode: 'edit' }), { confirmRedraw: true }, {}],
  [
    'unexpected consent',
    request({ referenceMode: 'preserve' }),
    { confirmRedraw: true },
    undefined,
  ],
  ['an unconfirmed prompt', request({ prompt: 'A boat' }), {}, undefined],
  ['a missing logo', request({ offer: { brandLogos: logos } }), {}, undefined],
  [
    'a logo just uploaded',
    request({ offer: { brandLogos: logos } }),
    { brandLogo: { mode: 'asset', artifactId: 'new' } },
    { brandLogo: { mode: 'asset', artifactId: 'new' } },
  ],
  [
    'the reference image as logo',
    request({ offer: { brandLogos: logos }, reference: { name: 'Boat', artifactId: 'boat' } }),
    { brandLogo: { mode: 'asset', artifactId: 'boat' } },
    undefined,
  ],
  [
    'picks in the order of the grid',
    request({ offer: { grid } }),
    { picks: [cell, otherCell] },
    { picks: [otherCell, cell], engine: 'studio', quality: 'low' },
  ],
  [
    'a pick without a price',
    request({ offer: { grid: { ...grid, pricedOnly: true } } }),
    { picks: [{ engine: 'fast', quality: 'low' }] },
    undefined,
  ],
  [
    'a quantity of zero',
    request({ offer: { grid: { ...grid, quantities: true } } }),
    { picks: [{ ...cell, versions: 0 }] },
    undefined,
  ],
  [
    'a quality in place of picks',
    request({ offer: { qualities: ['low'] }, selection: { ...selection, picks: [cell] } }),
    { quality: 'low' },
    { quality: 'low', picks: undefined },
  ],
  [
    'names that only the server knows',
    request({
      stage: 'plan',
      offer: {
        formats: ['poster' as 'flyer-a4'],
        engines: ['ink' as 'fast'],
        qualities: ['ultra' as 'low'],
      },
    }),
    { formats: ['poster'], engine: 'ink', quality: 'ultra' },
    { formats: ['poster' as 'flyer-a4'], engine: 'ink' as 'fast', quality: 'ultra' as 'low' },
  ],
  ['half a version', plan, { formats, versions: 1.5, quality: 'low' }, undefined],
  ['too many images', plan, { formats, versions: 3, quality: 'low' }, undefined],
])('resolves an answer with %s', (_, imageRequest, answer, expected) => {
  // toEqual treats a missing key like an undefined one, so the row with picks: undefined demands
  // that the old picks are gone when a single quality is answered.
  expect(resolveImageAnswer(imageRequest, answer)).toEqual(
    expected && { ...selection, ...expected },
  );
});

test('a plan starts without paid choices and accepts its answer as an object or JSON', () => {
  // The draft keeps the proposed formats but leaves versions and quality open, so it counts no
  // images and costs nothing until the user chooses.
  const draft = imageChoiceDraft(plan);
  expect([imageCount(draft), imageTotalUsd(plan, draft), draft.quality]).toEqual([0, 0, undefined]);
  expect(resolveImagePlanAnswer(plan, imageChoiceAnswer(plan, draft))).toBeUndefined();

  // Picks proposed by the request don't enter the draft either, as this plan offers no grid.
  const proposed = { ...plan, selection: { ...selection, picks: [otherCell] } };
  expect(imageChoiceDraft(proposed)).toEqual(draft);

  const chosen: ImageSelection = { ...draft, versions: 2, quality: 'high' };
  const answer = imageChoiceAnswer(plan, chosen);
  expect(resolveImagePlanAnswer(plan, answer)).toEqual(chosen);
  expect(resolveImagePlanAnswer(plan, JSON.stringify(answer))).toEqual(chosen);
  // The answer to a plan has another shape than a bare set of choices, so it has to go through
  // resolveImagePlanAnswer.
  expect(resolveImageAnswer(plan, answer)).toBeUndefined();
  // Choices of an earlier plan are kept.
  expect(imageChoiceDraft({ ...plan, previousSelection: chosen })).toEqual(chosen);
});

test('names a missing choice until the plan is complete', () => {
  const offer = { ...plan.offer, brandLogos: logos, engines: ['studio' as const] };
  const open = { ...plan, offer };
  // Reassigned in the loop below; both closures read the current draft on each call.
  let draft = imageChoiceDraft(open);
  const missing = () => missingImageChoice(open, draft, false, t);
  const isComplete = () => Boolean(resolveImagePlanAnswer(open, imageChoiceAnswer(open, draft)));
  // Listed in the order in which missingImageChoice checks them. Formats are absent because the
  // draft already has them.
  const steps: [string, Partial<ImageSelection>][] = [
    ['Choose a logo or continue without one', { brandLogo: { mode: 'omit' } }],
    ['Still to choose: Versions of each', { versions: 1 }],
    ['Still to choose: Quality', { quality: 'low' }],
    ['Still to choose: Appearance', { engine: 'studio' }],
  ];
  for (const [text, choice] of steps) {
    // Checked before the choice is applied: the named choice and the refused answer must agree at
    // each step, otherwise the user could send an incomplete plan or be stuck with a complete one.
    expect([missing(), isComplete()]).toEqual([text, false]);
    draft = { ...draft, ...choice };
  }
  expect([missing(), isComplete()]).toEqual([undefined, true]);
});

// Generating with a redraw needs the consent, while a request for changes must come without it.
test.each([
  [{ phase: 'revise' }, 'revise'],
  [{ phase: 'revise', confirmRedraw: true }, undefined],
  [{ phase: 'generate' }, undefined],
  [{ phase: 'generate', confirmRedraw: true }, 'generate'],
  ['deny', undefined],
])('the answer %j to a review with a redraw means %s', (answer, decision) => {
  const review = request({ stage: 'review', prompt: 'A boat', referenceMode: 'edit' });
  expect(imageReviewDecision(review, answer)).toBe(decision);
});

const review = request({ stage: 'review', prompt: 'A boat' });
// A plan is live without an effect and a review is live with one; the opposite pairs are expired,
// as is a request without a stage. An answered request doesn't count as expired. Approvals without
// a request are recognized by their text, where generate_images must not pass for generate_image.
test.each([
  ['a live plan', { imageRequest: plan }, false],
  ['a plan that waits for an effect', { imageRequest: plan, approvalEffectId: 'effect' }, true],
  ['a live review', { imageRequest: review, approvalEffectId: 'effect' }, false],
  ['a review without an effect', { imageRequest: review }, true],
  ['both steps in one', { imageRequest: request() }, true],
  ['an answered one', { imageRequest: request(), status: 'answered' as const }, false],
  [
    'an old approval',
    { approvalEffectId: 'effect', text: 'Review before generate_image → x' },
    true,
  ],
  [
    'any other question',
    { approvalEffectId: 'effect', text: 'Review before generate_images' },
    false,
  ],
])('%s is expired: %s', (_, ask, expired) => {
  // The empty text is a default that the last two rows override.
  expect(isExpiredImageApproval({ text: '', ...ask })).toBe(expired);
});

test('counts the images of formats and picks', () => {
  // A pick without a number counts once, so two formats with 2 + 1 versions make six images.
  const picks = [{ ...cell, versions: 2 }, otherCell];
  const both: ImageSelection = { formats: ['instagram-post', 'flyer-a4'], versions: 1, picks };
  expect(imageSlots(both).map(({ format, quality }) => `${format} ${quality}`)).toEqual([
    'instagram-post high',
    'instagram-post high',
    'instagram-post low',
    'flyer-a4 high',
    'flyer-a4 high',
    'flyer-a4 low',
  ]);
  // The other pick already takes two versions in both formats. Two more per format still fit, but
  // three would make 2 × (2 + 3) = 10 images, so the next call returns its input.
  expect(imagePickLimit(both, otherCell)).toBe(2);
  expect(chooseImageQuantity(both, otherCell, 3)).toBe(both);
  // A quantity of zero removes the pick, and the quality of the selection follows the one that
  // remains.
  expect(chooseImageQuantity(both, cell, 0)).toMatchObject({ picks: [otherCell], quality: 'low' });
  // Three formats with two versions make six images; a third version would make nine, which is
  // over the limit.
  expect(maxImageVersionsFor({ formats: [...formats], versions: 1 })).toBe(2);
});

test('ignores taps that would select no image or too many', () => {
  const three: ImageSelection = { formats: ['instagram-post', 'flyer-a4'], versions: 4 };
  const wider = toggleImageFormat(plan, three, 'instagram-story');
  // Three formats with four versions would be twelve images, so the versions drop to two and the
  // tap still counts.
  expect(wider).toEqual({ formats, versions: 2 });
  // Removing the last format would leave nothing to create.
  expect(toggleImageFormat(plan, selection, 'instagram-post')).toBe(selection);

  // The number of versions is fixed by the bot.
  const fixed = request({ offer: { formats: [...formats] }, selection: { ...three, versions: 3 } });
  // A third format would make 3 × 3 = 9 images, and a fixed number can't be lowered, so the tap is
  // ignored. Removing a format is still possible.
  expect(toggleImageFormat(fixed, fixed.selection, 'instagram-story')).toBe(fixed.selection);
  expect(toggleImageFormat(fixed, fixed.selection, 'flyer-a4').versions).toBe(3);

  const ofGrid = request({ offer: { grid } });
  const picked = toggleImagePick(ofGrid, selection, cell);
  expect(picked).toMatchObject({ picks: [cell], engine: 'studio', quality: 'high' });
  // A tap on the sole pick would leave the grid empty.
  expect(toggleImagePick(ofGrid, picked, cell)).toBe(picked);
  expect(toggleImagePick(ofGrid, picked, otherCell).picks).toEqual([otherCell, cell]);
});

// Estimates round up to the next cent, so 0.0401 is quoted as 0.05, while a charge keeps its four
// decimals. A tiny excess, as in 0.01000049 or the floating-point result of 0.07 * 3, must not add
// a cent.
test.each([
  [0, 'US$0.00', 'US$0.00'],
  [0.04, 'US$0.04', 'US$0.04'],
  [0.0401, 'US$0.05', 'US$0.0401'],
  [0.01000049, 'US$0.01', 'US$0.01'],
  [0.07 * 3, 'US$0.21', 'US$0.21'],
  [12345.678, 'US$12345.68', 'US$12345.678'],
])('formats %d dollars as estimate %s and as charge %s', (usd, quoted, paid) => {
  expect(formatImageUsd(usd)).toBe(quoted);
  expect(formatSettledImageUsd(usd)).toBe(paid);
});
