/*
 * Checks how designs are styled, named, sized and switched between image versions. aDesign runs
 * partial data through the schema parser, so the functions under test receive complete documents.
 * The version tests pass each returned document on to the next call, because a switch is what
 * saves the canvas and the edited headline of the image being left.
 */
import {
  type DesignDocument,
  type DesignLayer,
  type DesignVersion,
  parseDesignDocument,
} from '@wemblix/schema/creative/designs';
import {
  applyDesignStylePreset,
  applyDesignTextTransform,
  DESIGN_TEXT_STYLE_PRESETS,
  designColorWithOpacity,
} from './designStyles';
import {
  COVER_HEADLINE_LAYER_ID,
  coverHeadlineLayer,
  designArtifactName,
  designCanvasForImage,
  selectDesignVersion,
  withDesignVersion,
} from './designVersions';

const place = { id: 'l', x: 0, y: 0, width: 100, height: 50 };
const textLayer = { ...place, type: 'text', text: 'Sale' };

function aDesign(changes: object = {}): DesignDocument {
  const result = parseDesignDocument({ title: 'Summer', ...changes });
  if (!result.ok) throw new Error(result.error);
  return result.document;
}
const [text, shape] = aDesign({ layers: [textLayer, { ...place, type: 'shape' }] }).layers as [
  DesignLayer,
  DesignLayer,
];
const aVersion = (artifactId: string, changes: Partial<DesignVersion> = {}): DesignVersion => ({
  artifactId,
  createdAt: '2024-01-01',
  ...changes,
});

// Opacity 2 is clamped to 1, and #abc doubles its digits: aa, bb, cc give 170, 187, 204. Five hex
// digits are not a color to convert, so they come back as they are.
test.each([
  ['#0F172A', 0.5, 'rgba(15, 23, 42, 0.5)'],
  ['#abc', 2, 'rgba(170, 187, 204, 1)'],
  ['#abcde', 0.5, '#abcde'],
  [' red ', 0.5, 'red'],
])('converts %s with opacity %d to %s', (color, opacity, expected) => {
  expect(designColorWithOpacity(color, opacity)).toBe(expected);
});

test('capitalizes words in any script', () => {
  expect(applyDesignTextTransform('ángel de la guarda, 2nd día_x', 'capitalize')).toBe(
    'Ángel De La Guarda, 2nd Día_x',
  );
  expect(applyDesignTextTransform('cafe\u0301s ok', 'capitalize')).toBe('Cafe\u0301s Ok');
});

test('a style sets fields and clears others', () => {
  const hollow = applyDesignStylePreset(text, 'hollow');
  expect(hollow).toMatchObject({ color: 'transparent', strokeColor: '#FFFFFF', strokeWidth: 4 });
  const clean = applyDesignStylePreset(hollow, 'clean');
  expect(clean).toMatchObject({ color: '#FFFFFF', strokeWidth: 0, text: 'Sale' });
  expect(clean).not.toHaveProperty('strokeColor');
  expect(applyDesignStylePreset({ ...text, color: 'red' } as DesignLayer, 'clean')).toHaveProperty(
    'color',
    'red',
  );
  // A style that does not apply must return the same object. Plain objects inherit a constructor
  // property, so a bare lookup by name would find something there.
  expect(applyDesignStylePreset(text, 'soft')).toBe(text);
  expect(applyDesignStylePreset(shape, 'badge')).toBe(shape);
  expect(applyDesignStylePreset(shape, 'constructor')).toBe(shape);
  const soft = applyDesignStylePreset(shape, 'soft');
  expect(soft).toHaveProperty('shadow.blur', 20);
  expect(applyDesignStylePreset(soft, 'none')).not.toHaveProperty('shadow');
});

test('text in every style matches the schema', () => {
  const layers = Object.keys(DESIGN_TEXT_STYLE_PRESETS).map((name) =>
    applyDesignStylePreset(text, name),
  );
  expect(aDesign({ layers }).layers).toEqual(layers);
});

// NFKD turns the ligature into f and i, and ① into 1. Seventeen words make 67 characters; hyphens
// are trimmed before the cut at 64, so one remains at the end.
test.each([
  ['¡Año nuevo, diseño único!', 'ano-nuevo-diseno-unico'],
  ['ﬁesta ①', 'fiesta-1'],
  ['夏休み', 'diseno'],
  [Array(17).fill('abc').join(' '), `${Array(16).fill('abc').join('-')}-`],
])('stores a design titled %j as %s', (title, name) => {
  expect(designArtifactName(title)).toBe(`${name}.design.json`);
});

// At 1080 x 1920 the limits are 132.48 by height, 140.4 by width and 217 by text length, so the
// size is 132. At 64 x 64 it would be 4 and is raised to 6.
test.each([
  [14, 1080, 1920, { x: 65, y: 48, width: 950, height: 278, fontSize: 132, strokeWidth: 6 }],
  [14, 1080, 1080, { y: 27, height: 157, fontSize: 75, strokeWidth: 3 }],
  [2, 64, 64, { x: 4, y: 2, width: 56, height: 9, fontSize: 6, strokeWidth: 1 }],
])('fits a headline of %d characters to a canvas of %d x %d', (length, width, height, expected) => {
  expect(coverHeadlineLayer('a'.repeat(length), width, height)).toMatchObject(expected);
});

// 8:10 finds the preset by cross-multiplication. 10:8 has none, so it is scaled by round(1080 / 8)
// = 135 to 1350 x 1080. 1:64 fits only at scale 64, and 5000:4000 has to shrink by 0.8192, where
// 3276.8 rounds to 3277.
test.each([
  ['1:1', 'instagram-post', 1080, 1080],
  ['4:5', 'instagram-portrait', 1080, 1350],
  ['8:10', 'instagram-portrait', 1080, 1350],
  ['16:9', 'presentation', 1920, 1080],
  ['300:157', 'facebook-ad', 1200, 628],
  ['10:8', 'custom', 1350, 1080],
  ['21:9', 'custom', 2520, 1080],
  ['1:3', 'custom', 360, 1080],
  ['2000:1000', 'custom', 2000, 1000],
  ['1:64', 'custom', 64, 4096],
  ['5000:4000', 'custom', 4096, 3277],
])('shows an image of %s on canvas "%s", %d x %d', (aspectRatio, preset, width, height) => {
  expect(designCanvasForImage({ aspectRatio })).toEqual({ preset, width, height });
});

// 1:65 would be 63 wide at the greatest height, just under the minimum. The pattern takes whole
// numbers only, which excludes 1.91:1.
test.each(['1:65', '0:1', '1.91:1', ''])('rejects the aspect ratio "%s"', (aspectRatio) => {
  expect(designCanvasForImage({ aspectRatio })).toBeUndefined();
});

const story = { preset: 'instagram-story', width: 1080, height: 1920 } as const;
const post = { preset: 'instagram-post', width: 1080, height: 1080 } as const;

test('switches to the canvas of an image and keeps that of the previous one', () => {
  const versions = [aVersion('a'), aVersion('b', { canvas: story }), aVersion('c')];
  const design = aDesign({ versions, activeVersion: 'a' });
  const tall = selectDesignVersion(design, 'b')!;
  expect(tall).toMatchObject({
    ...story,
    activeVersion: 'b',
    background: { type: 'image', artifactId: 'b', color: '#0F172A' },
    versions: [{ canvas: post }, { canvas: story }, { canvas: post }],
  });
  expect(selectDesignVersion(tall, 'a')).toMatchObject(post);
  expect(selectDesignVersion(design, 'd')).toBeUndefined();
  // A format alone does not resize the design. The version needs its own canvas or
  // fitCanvasToFormat, otherwise the current canvas stays.
  const added = withDesignVersion(design, aVersion('d', { format: 'flyer-a4' }));
  expect(added).toMatchObject(post);
  const fitted = aVersion('d', { format: 'flyer-a4', fitCanvasToFormat: true });
  expect(withDesignVersion(design, fitted)).toMatchObject({ preset: 'flyer-a4', width: 1240 });
});

const headlineOf = ({ layers }: DesignDocument) =>
  layers.filter(({ id }) => id === COVER_HEADLINE_LAYER_ID);

test('an edited headline stays with its image', () => {
  const first = withDesignVersion(aDesign(), aVersion('a', { coverHeadline: 'Big summer sale' }));
  const [layer] = headlineOf(first);
  expect(layer).toMatchObject({ text: 'Big summer sale', fontSize: 75 });

  const edited = {
    ...first,
    layers: [{ ...layer, text: 'Sold out', color: 'red' } as DesignLayer],
  };
  // Adding b leaves a, so the text of the edited layer is written back to a before the layer is
  // replaced.
  const second = withDesignVersion(edited, aVersion('b', { coverHeadline: 'New' }));
  expect(second.versions?.[0]).toHaveProperty('coverHeadline', 'Sold out');
  // The styling stays. The font size was automatic, so it is recalculated.
  expect(headlineOf(second)).toMatchObject([
    { text: 'New', name: 'New', color: 'red', fontSize: 75 },
  ]);

  const third = withDesignVersion(second, aVersion('c'));
  expect(headlineOf(third)).toEqual([]);
  // No headline layer was left to copy from, so this one is built anew from the text saved in a.
  expect(headlineOf(selectDesignVersion(third, 'a')!)).toMatchObject([{ text: 'Sold out' }]);
  // Adding the active image again is not a switch, so the layers stay untouched.
  expect(withDesignVersion(third, aVersion('c')).layers).toEqual(third.layers);
});

test('removes the oldest image and its headline if there are too many', () => {
  const versions = Array.from({ length: 60 }, (_, index) => aVersion(`v${index}`));
  const design = aDesign({ versions: versions.slice(1) });
  const headed = withDesignVersion(design, aVersion('old', { coverHeadline: 'Old' }));
  // Moves the active image to the front, where it counts as the oldest. Adding another makes 61,
  // and the first inactive one is dropped, which is this one once the switch is done.
  const oldest = { ...headed, versions: [headed.versions!.at(-1)!, ...versions.slice(1)] };
  const added = withDesignVersion(oldest, aVersion('new'));
  expect(added.versions).toHaveLength(60);
  expect(added.versions!.map(({ artifactId }) => artifactId)).not.toContain('old');
  expect(headlineOf(added)).toEqual([]);
});

test('does not switch if the headline would exceed the layer limit', () => {
  const layers = Array.from({ length: 100 }, () => textLayer);
  const design = aDesign({ layers, versions: [aVersion('a')], activeVersion: 'a' });
  // The headline would be layer 101, so the switch fails. The image is still added, but a stays
  // active.
  const added = withDesignVersion(design, aVersion('b', { coverHeadline: 'New' }));
  expect(added).toMatchObject({ activeVersion: 'a', layers: design.layers });
  expect(added.versions).toHaveLength(2);
  expect(selectDesignVersion(added, 'b')).toBeUndefined();
});
