/*
 * Checks which buttons an app offers, when the design brief applies and which prompt results. The
 * cases use real entries of the app catalog, so changing an app's workflow, inputs or output there
 * can break a row here. The prompt tests pass actions from `creativeAppActions` on to
 * `generationPrompt` and pick them by position, so the order of the buttons matters.
 */
import { emptyDesignBrief } from '@wemblix/schema/creative';
import { CREATIVE_APPS, type CreativeApp } from '@wemblix/schema/creative/apps';
import {
  type CreativeAppContext,
  creativeAppActions,
  generationPrompt,
  lacksHeadline,
  takesDesignBrief,
} from './creativeAppActions';

/**
 * An unknown id yields undefined despite the `!`. With `canEdit: false` that goes unnoticed, since
 * the app is then never read.
 */
const appOf = (id: string): CreativeApp => CREATIVE_APPS.find((app) => app.id === id)!;
const design: CreativeAppContext = {
  surface: 'image',
  language: 'en',
  canEdit: true,
  canGenerate: true,
};
const video: CreativeAppContext = { ...design, surface: 'video' };
/**
 * Stands in for the translator, so translated prompts stay in English whatever the language.
 */
const echo = (text: string) => text;

const VARIANT = 'Create a variant here';
const REFERENCE = 'Choose reference image';
const PREPARE = 'Prepare in chat';
const FINISHED = 'Attach finished file';

/** The expected buttons of an app, and the file kinds that each accepts. */
const offers: [string, CreativeAppContext, string[]][] = [
  ['watercolor', design, [`${VARIANT}: image`, `${FINISHED}: image`]],
  ['watercolor', { ...design, canGenerate: false }, [`${FINISHED}: image`]],
  ['watercolor', { ...design, canEdit: false }, []],
  ['color-palette-transfer', design, [`${VARIANT}: image`, `${FINISHED}: image`]],
  ['color-palette-transfer', video, [`${VARIANT}: image video`, `${FINISHED}: image video`]],
  ['character-swap', video, [`${VARIANT}: video`, `${FINISHED}: video`]],
  ['voice-cleanup', video, [`${VARIANT}: audio`, `${FINISHED}: audio`]],
  ['brand-jingle', video, [PREPARE, `${FINISHED}: audio`]],
  ['studio-product-photo', design, [`${REFERENCE}: image`]],
  ['studio-ad-key-visual', design, [`${REFERENCE}: image`, PREPARE]],
  ['studio-broll-scene', video, [PREPARE]],
  ['studio-broll-scene', { ...video, canGenerate: false }, []],
];

test.each(offers)('%s in %j offers %j', (id, context, offered) => {
  const actions = creativeAppActions(appOf(id), context, echo);
  // An action without file kinds is reduced to its bare label, so a row also tells whether a file
  // is picked first.
  expect(
    actions.map(({ label, fileKinds }) => (fileKinds ? `${label}: ${fileKinds.join(' ')}` : label)),
  ).toEqual(offered);
});

test('offers a brief only if the bot generates an image', () => {
  const takesBrief = (id: string, context: CreativeAppContext) =>
    takesDesignBrief(appOf(id), context);
  expect(takesBrief('watercolor', video)).toBe(true);
  expect(takesBrief('watercolor', { ...design, canGenerate: false })).toBe(false);
  expect(takesBrief('color-palette-transfer', design)).toBe(true);
  // The same app passes above on the image surface, so its output is 'image-or-video', which
  // counts as an image only there.
  expect(takesBrief('color-palette-transfer', video)).toBe(false);
  expect(takesBrief('studio-orbit', video)).toBe(false);
});

test('appends the brief to the prompt, with a reference only if an image is picked', () => {
  const [withReference, inChat] = creativeAppActions(appOf('studio-ad-key-visual'), design, echo);
  const brief = { ...emptyDesignBrief, use: 'ad', reference: 'edit' } as const;
  const { prompt } = withReference!;
  expect(generationPrompt(withReference!, brief, 'en')).toBe(
    `${prompt}\nPaid advertisement\nRedesign using the reference`,
  );
  // This action picks no file, so the reference is blanked and its line disappears, although the
  // brief still says 'edit'.
  expect(generationPrompt(inChat!, brief, 'en')).toBe(`${prompt}\nPaid advertisement`);
  expect(generationPrompt(inChat!, emptyDesignBrief, 'en')).toBe(prompt);

  const [variant, finished] = creativeAppActions(
    appOf('voice-cleanup'),
    { ...video, language: 'es' },
    echo,
  );
  expect(variant?.prompt).toBe('Voz sin ruido. Quita el ruido y el eco de una grabación de voz.');
  // `generates` is false here, so the brief is ignored.
  expect(generationPrompt(finished!, brief, 'es')).toBe(
    'Add the attached result to my video project.',
  );
});

test('an exact headline must not be empty', () => {
  const literal = { ...emptyDesignBrief, text: 'literal' } as const;
  expect(lacksHeadline({ ...literal, headline: ' ' })).toBe(true);
  expect(lacksHeadline({ ...literal, headline: 'Open' })).toBe(false);
  expect(lacksHeadline(emptyDesignBrief)).toBe(false);
});
