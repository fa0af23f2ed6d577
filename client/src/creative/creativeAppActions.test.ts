import { emptyDesignBrief } from '@wemblix/schema/creative';
import { CREATIVE_APPS, type CreativeApp } from '@wemblix/schema/creative/apps';
import {
  type CreativeAppContext,
  creativeAppActions,
  generationPrompt,
  lacksHeadline,
  takesDesignBrief,
} from './creativeAppActions';

const appOf = (id: string): CreativeApp => CREATIVE_APPS.find((app) => app.id === id)!;
const design: CreativeAppContext = {
  surface: 'image',
  language: 'en',
  canEdit: true,
  canGenerate: true,
};
const video: CreativeAppContext = { ...design, surface: 'video' };
const echo = (text: string) => text;

const VARIANT = 'Create a variant here';
const REFERENCE = 'Choose reference image';
const PREPARE = 'Prepare in chat';
const FINISHED = 'Attach finished file';

/** Which buttons an app offers, and what may be picked behind them. */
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
  expect(
    actions.map(({ label, fileKinds }) => (fileKinds ? `${label}: ${fileKinds.join(' ')}` : label)),
  ).toEqual(offered);
});

test('a brief is asked only where the bot makes a picture', () => {
  const asked = (id: string, context: CreativeAppContext) => takesDesignBrief(appOf(id), context);
  expect(asked('watercolor', video)).toBe(true);
  expect(asked('watercolor', { ...design, canGenerate: false })).toBe(false);
  expect(asked('color-palette-transfer', design)).toBe(true);
  expect(asked('color-palette-transfer', video)).toBe(false);
  expect(asked('studio-orbit', video)).toBe(false);
});

test('the brief follows the prompt, and a reference counts only where one is picked', () => {
  const [withReference, inChat] = creativeAppActions(appOf('studio-ad-key-visual'), design, echo);
  const brief = { ...emptyDesignBrief, use: 'ad', reference: 'edit' } as const;
  const { prompt } = withReference!;
  expect(generationPrompt(withReference!, brief, 'en')).toBe(
    `${prompt}\nPaid advertisement\nRedesign using the reference`,
  );
  expect(generationPrompt(inChat!, brief, 'en')).toBe(`${prompt}\nPaid advertisement`);
  expect(generationPrompt(inChat!, emptyDesignBrief, 'en')).toBe(prompt);

  const [variant, finished] = creativeAppActions(
    appOf('voice-cleanup'),
    { ...video, language: 'es' },
    echo,
  );
  expect(variant?.prompt).toBe('Voz sin ruido. Quita el ruido y el eco de una grabación de voz.');
  expect(generationPrompt(finished!, brief, 'es')).toBe(
    'Add the attached result to my video project.',
  );
});

test('an exact wording has to be written', () => {
  const literal = { ...emptyDesignBrief, text: 'literal' } as const;
  expect(lacksHeadline({ ...literal, headline: ' ' })).toBe(true);
  expect(lacksHeadline({ ...literal, headline: 'Open' })).toBe(false);
  expect(lacksHeadline(emptyDesignBrief)).toBe(false);
});
