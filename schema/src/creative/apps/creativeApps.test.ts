/*
 * Checks the whole app catalogue as data, then the filter and the preview lookup that read it. The
 * apps are split once into studio and hosted ones, and the tests share these two lists. Many
 * expectations are exact counts that depend on each other: 170 hosted and 10 studio apps make 180,
 * and the counts per category add up to those of the unfiltered surfaces. Adding, moving or
 * removing one app therefore changes several numbers here at once.
 */
import { CREATIVE_APP_DIRECTORY_URL } from '../../shared/deploymentValues';
import {
  CREATIVE_APP_CATEGORIES,
  CREATIVE_APPS,
  type CreativeAppFilter,
  filterCreativeApps,
} from './appCatalogue';
import { creativeAppPreview } from './appPreviews';
import type { CreativeApp, HostedApp, StudioApp } from './creativeApp';

/**
 * The workflow tells the two kinds apart; the type guards let the tests read `prompt` or
 * `editorAlternative` without casts.
 */
const studio = CREATIVE_APPS.filter((app): app is StudioApp => app.workflow !== 'hosted');
const hosted = CREATIVE_APPS.filter((app): app is HostedApp => app.workflow === 'hosted');
const idsOf = (apps: readonly CreativeApp[]) => apps.map(({ id }) => id);

/**
 * Category, inputs and output; number of apps, and how many have an alternative in the image
 * editor.
 */
const HOSTED_GROUPS = `
style: image-or-video, palette > image-or-video = 1, 0
effects: video, image > video = 4, 0
audio: video, language > video = 1, 0
audio: video > video = 1, 0
audio: audio > audio = 2, 0
audio: text > audio = 7, 0
product: image > image = 18, 11
mockups: image > image = 11, 6
tools: image, language > image = 2, 0
tools: image > image = 16, 6
tools: text > image = 1, 0
ads: text > image = 2, 0
ads: image > image = 4, 1
ads: image, text > image = 1, 0
ads: image > video = 15, 0
effects: video > video = 6, 0
effects: video, text > video = 1, 0
effects: text > video = 2, 0
effects: image > video = 18, 0
portrait: image > image = 20, 8
portrait: text > image = 1, 0
portrait: image > image-or-video = 4, 0
style: image, palette > image = 2, 0
style: image, text > image = 1, 0
style: image > image = 29, 25
`;

test('hosted apps are grouped by inputs and output', () => {
  const groups: { of: string; apps: number; editable: number }[] = [];
  for (const { category, inputs, output, editorAlternative } of hosted) {
    const of = `${category}: ${inputs.join(', ')} > ${output}`;
    // Only the latest group is compared, so the test also fixes the order of the catalogue: apps
    // of one kind that are not adjacent give two lines instead of one larger count.
    if (groups.at(-1)?.of !== of) groups.push({ of, apps: 0, editable: 0 });
    // Never undefined: with no group yet, the comparison above differs and pushes the first one.
    const group = groups.at(-1)!;
    group.apps += 1;
    if (editorAlternative) group.editable += 1;
  }
  expect(groups.map(({ of, apps, editable }) => `${of} = ${apps}, ${editable}`)).toEqual(
    HOSTED_GROUPS.trim().split('\n'),
  );
});

test('all texts have a valid format and length', () => {
  // Faults are collected rather than asserted one by one, so a single run reports all texts to
  // correct, with their lengths.
  const faults: string[] = [];
  const check = (id: string, text: string, form: RegExp) => {
    if (!form.test(text)) faults.push(`${id}: ${text} (${text.length})`);
  };
  for (const { id, name, description } of hosted) {
    // The ban on "studio-" keeps hosted ids apart from studio ids, which must start with it.
    check(id, id, /^(?=.{6,45}$)(?!studio-)[a-z0-9]+(-[a-z0-9]+)*$/);
    // Two to 37 characters without a space at either end; the English name may have up to 47.
    check(id, name.es, /^\S.{0,35}\S$/);
    check(id, name.en, /^\S.{0,45}\S$/);
    // The limit of 74 includes the full stop. No other full stop may occur, so an abbreviation or
    // a decimal fails.
    check(id, description.es, /^(?=.{1,74}$)[^.]+\.$/);
    check(id, description.en, /^(?=.{1,69}$)[^.]+\.$/);
  }
  for (const { id, description, prompt } of studio) {
    check(id, id, /^studio-[a-z]+(-[a-z]+)*$/);
    for (const language of ['es', 'en'] as const) {
      check(id, description[language], /^(?=.{41,75}$)[^.]+\.$/);
      // Two to four sentences on one line, 179 to 268 characters in all. Each full stop counts as
      // an end, so "1.5" would add a sentence.
      check(id, prompt[language], /^(?=.{179,268}$)([^.]+\.){2,4}$/);
    }
  }
  expect(faults).toEqual([]);
  // A repeated id would make the set smaller than the catalogue.
  expect(new Set(idsOf(CREATIVE_APPS)).size).toBe(180);
});

test('hosted apps have a page and an alternative for the image editor', () => {
  const find = (id: string) => hosted.find((app) => app.id === id);
  expect(find('watercolor')).toMatchObject({
    surfaces: ['image', 'video'],
    url: `${CREATIVE_APP_DIRECTORY_URL}/watercolor`,
    editorAlternative: {
      workflow: 'edit-image',
      prompt: {
        en: expect.stringMatching(/^Edit .+\. Turn the photo into a watercolor .+\. .+\.$/),
      },
    },
  });
  expect(find('batch-editor')?.editorAlternative?.prompt.en).toContain('series');
  expect(find('video-dubbing')?.surfaces).toEqual(['video']);
  // The key itself must be absent, not merely undefined.
  expect(find('video-dubbing')).not.toHaveProperty('editorAlternative');
});

const ALL = { surface: 'video', locale: 'en' } as const;
const DESIGN = { surface: 'image', locale: 'en' } as const;
/**
 * The 177 apps for videos are the 170 hosted ones and 7 studio apps; for images it is 113 and 3.
 * An empty `localWorkflows` leaves just the hosted apps, and "edit-image" adds none for videos.
 * The last row finds all 25 ads by a Spanish word although the locale is English.
 */
const countsOf: [CreativeAppFilter, number][] = [
  [DESIGN, 116],
  [ALL, 177],
  [{ ...DESIGN, localWorkflows: [] }, 113],
  [{ ...ALL, localWorkflows: [] }, 170],
  [{ ...ALL, localWorkflows: ['edit-image'] }, 170],
  [{ ...ALL, query: ' \t\n' }, 177],
  [{ ...ALL, category: '' }, 177],
  [{ ...ALL, category: 'posters' }, 0],
  [{ ...ALL, query: 'anuncios', category: 'ads' }, 25],
];

test.each(countsOf)('the filter %j matches %i apps', (filter, count) => {
  expect(filterCreativeApps(filter)).toHaveLength(count);
});

test('categories depend on the surface', () => {
  const counts = (surface: CreativeAppFilter['surface']) =>
    CREATIVE_APP_CATEGORIES.map(
      ({ id }) => filterCreativeApps({ surface, category: id, locale: 'es' }).length,
    );
  // These add up to 116 and 177, the totals of the two surfaces without a category.
  expect(counts('image')).toEqual([19, 12, 25, 0, 8, 33, 19, 0]);
  expect(counts('video')).toEqual([18, 11, 25, 35, 25, 33, 19, 11]);
});

test('search ignores word order and accents, and includes names in both languages', () => {
  const search = (query: string, locale: 'es' | 'en' = 'en') =>
    idsOf(filterCreativeApps({ surface: 'video', query, locale }));
  for (const query of ['orbita', 'ÓRBITA', 'prod orb'])
    expect(search(query)).toContain('studio-orbit');
  // The result must also keep the order of the catalogue.
  expect(search('studio-')).toEqual(idsOf(studio.filter(({ output }) => output === 'video')));
  // The word only occurs in an English description.
  expect(search('crew')).toEqual(['behind-the-scenes']);
  expect(search('crew', 'es')).toEqual([]);
});

test('all apps have a poster, most have a video, and studio apps reuse those of hosted ones', () => {
  const media = CREATIVE_APPS.map((app) => ({ app, preview: creativeAppPreview(app.id) }));
  expect(media.filter(({ preview }) => !preview)).toEqual([]);
  // Studio apps are left out because they reuse previews: "studio-screen-mockup" has no video and
  // would be counted too.
  const posterOnly = media.filter(
    ({ app, preview }) => app.workflow === 'hosted' && !preview?.video,
  );
  // Each app counts twice, by category and by output, so both parts add up to the same 30. A
  // category that is missing below has a video for each hosted app.
  const counts: Record<string, number> = {};
  for (const { app } of posterOnly)
    for (const kind of [app.category, `makes ${app.output}`])
      counts[kind] = (counts[kind] ?? 0) + 1;
  expect(counts).toEqual({
    product: 4,
    mockups: 5,
    portrait: 9,
    effects: 2,
    style: 8,
    tools: 2,
    'makes image': 24,
    'makes video': 2,
    'makes image-or-video': 4,
  });

  const base = '/creative-apps/previews/r1';
  expect(creativeAppPreview('studio-orbit')).toEqual({
    poster: `${base}/360-product-spin.webp`,
    video: `${base}/360-product-spin.mp4`,
  });
  expect(creativeAppPreview('studio-screen-mockup')).toEqual({
    poster: `${base}/showcase-your-app.webp`,
  });
  // A lookup must match a whole id in its exact case, and "constructor" must not find the property
  // that plain objects inherit.
  for (const id of ['', 'Watercolor', 'product', 'constructor'])
    expect(creativeAppPreview(id)).toBeUndefined();
});
