/*
 * Checks the text that a brief adds to a prompt, line by line, for several locales and partly
 * answered briefs.
 */
import { type DesignBrief, describeDesignBrief, emptyDesignBrief } from './designBrief';

/**
 * Locale, answers and expected lines. Answers that lack their counterpart give no line: a literal
 * text with a blank headline, or a scene without people or an avatar. The last row casts unknown
 * values past the types.
 */
const cases: [string, Partial<DesignBrief>, string[]][] = [
  ['en', {}, []],
  ['es', {}, []],
  [
    'es-MX',
    {
      use: 'ad',
      text: 'literal',
      headline: ' Abrimos hoy ',
      cast: 'people',
      scene: ' Una terraza ',
      reference: 'edit',
    },
    [
      'Publicidad pagada',
      'Texto exacto: Abrimos hoy',
      'Personas en la escena',
      'Una terraza',
      'Rediseñar a partir de la referencia',
    ],
  ],
  ['ES', { cast: 'avatar', scene: ' ' }, ['Un avatar']],
  ['en', { text: 'literal', headline: '  ' }, []],
  ['en', { text: 'suggest', headline: 'Open' }, ['Suggest a headline for my approval']],
  ['pt', { cast: 'product', scene: 'A terrace' }, ['Product only']],
  ['', { scene: 'A terrace' }, []],
  ['en', { use: 'poster' as 'ad', cast: 'toString' as 'people' }, []],
];

test.each(cases)('in "%s", %j is described', (locale, answers, lines) => {
  expect(describeDesignBrief({ ...emptyDesignBrief, ...answers }, locale)).toBe(lines.join('\n'));
});
