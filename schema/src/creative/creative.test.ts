/*
 * Tests the limits of an image request: how formats, versions and picks multiply to at most eight
 * images, and which combinations are refused even below that. The schemas are run on small objects
 * that differ from a valid one in a single respect. The selection, the grid of an offer and the
 * video cover are checked separately, since their rules for picks differ.
 */
import * as v from 'valibot';
import { issueTexts } from '../shared/fields';
import { GenerateReelCoverInput, ImageRequestSchema, ImageSelectionSchema } from './imageRequest';

/**
 * Without `versions` the key is left out entirely, so the schema sees a missing field.
 */
const pick = (engine: string, quality: string, versions?: number) => ({
  engine,
  quality,
  ...(versions && { versions }),
});
const TOO_MANY = 'input: A request makes at most eight images, each format and each pick once';
const threeFormats = ['instagram-post', 'presentation', 'flyer-a4'];
const twoPicks = [pick('studio', 'high', 2), pick('fast', 'low', 2)];

// Formats multiply with versions: 3 × 2 = 6 passes, 3 × 3 = 9 does not. Picks add up first: two
// formats × (2 + 2) = 8 passes, three give 12. The other refusals are not about the total: a
// repeated format or pick, picks with their own versions beside a shared count of 2, and versions
// on just one of two picks.
test.each([
  [{ versions: 4 }, ''],
  [{ formats: threeFormats, versions: 2 }, ''],
  [{ formats: threeFormats, versions: 3 }, TOO_MANY],
  [{ formats: ['presentation', 'presentation'] }, TOO_MANY],
  [{ formats: threeFormats.slice(1), picks: twoPicks }, ''],
  [{ formats: threeFormats, picks: twoPicks }, TOO_MANY],
  [{ picks: twoPicks, versions: 2 }, TOO_MANY],
  [{ picks: [pick('studio', 'high', 2), pick('fast', 'low')] }, TOO_MANY],
  [{ picks: [pick('fast', 'low', 1), pick('fast', 'low', 2)] }, TOO_MANY],
  [{ engine: 'auto', brandLogo: { mode: 'omit' } }, ''],
])('the selection %j', (selection, expected) => {
  // A successful parse has no issues, hence the default; the joined text is then empty.
  const { issues = [] } = v.safeParse(ImageSelectionSchema, {
    formats: [],
    versions: 1,
    ...selection,
  });
  expect(issueTexts(issues).join('; ')).toBe(expected);
});

// These break the rule of a single field. "auto" is refused inside a pick, though a selection may
// name it as its own engine.
test.each([
  [{ picks: [] }],
  [{ picks: [pick('auto', 'low')] }],
  [{ versions: 5 }],
  [{ brandLogo: { mode: 'omit', artifactId: 'a' } }],
  [{ brandLogo: { mode: 'asset' } }],
])('an invalid selection: %j', (selection) => {
  expect(v.is(ImageSelectionSchema, { formats: [], versions: 1, ...selection })).toBe(false);
});

test('a grid must not be empty', () => {
  const offers = (grid: object) =>
    v.is(ImageRequestSchema, {
      selection: { formats: [], versions: 1 },
      unitUsd: {},
      labels: { formats: {}, qualities: {}, engines: {} },
      offer: { grid: { qualities: ['low'], ...grid } },
    });
  // One engine with one quality leaves nothing to choose; quantities or a second engine do.
  expect(offers({ engines: ['fast'] })).toBe(false);
  expect(offers({ engines: ['fast'], quantities: true })).toBe(true);
  expect(offers({ engines: ['fast', 'studio'] })).toBe(true);
});

test('a video cover makes at most eight images', () => {
  const accepts = (...picks: object[]) =>
    v.is(GenerateReelCoverInput, {
      botId: 'b',
      artifactId: 'a',
      videoBotId: 'b',
      videoArtifactId: 'v',
      headline: 'Hello',
      referenceArtifactId: 'r',
      prompt: 'A cover',
      format: 'instagram-story',
      picks,
      approvedModels: {},
      approvedUsd: 0,
      clientNonce: '3f2504e0-4f89-41d3-9a0c-0305e82c3301',
    });
  expect(accepts(pick('studio', 'high', 4), pick('fast', 'low', 4))).toBe(true);
  expect(accepts(pick('studio', 'high', 4), pick('fast', 'low', 4), pick('fast', 'high', 1))).toBe(
    false,
  );
  // Only two images, but the same pick twice.
  expect(accepts(pick('studio', 'high', 1), pick('studio', 'high', 1))).toBe(false);
  // Unlike in a selection, each pick of a cover must state its versions.
  expect(accepts(pick('studio', 'high'))).toBe(false);
});
