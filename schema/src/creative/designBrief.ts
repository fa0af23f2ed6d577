// Optional details of an image that the user specifies in advance, and their description for the
// bot.

export type DesignUse = 'ad' | 'social' | 'banner' | 'catalog';
export type DesignText = 'literal' | 'suggest' | 'none';
export type DesignCast = 'product' | 'people' | 'avatar';
export type DesignReference = 'preserve' | 'edit';

/** Empty strings are unanswered questions. */
export interface DesignBrief {
  use: DesignUse | '';
  text: DesignText | '';
  /** Exact wording, if the text is literal. */
  headline: string;
  cast: DesignCast | '';
  /** Scene or avatar, if the image shows people or an avatar. */
  scene: string;
  reference: DesignReference | '';
}

/**
 * Shared by its users, so spread it into a new object before filling in answers.
 */
export const emptyDesignBrief: Readonly<DesignBrief> = {
  use: '',
  text: '',
  headline: '',
  cast: '',
  scene: '',
  reference: '',
};

/** Questions and answers in one language, in display order. */
export interface DesignBriefCopy {
  /**
   * Not part of the description: an unanswered question adds no line to the prompt.
   */
  undecided: string;
  useLabel: string;
  /**
   * The record requires a label for each value, so a new DesignUse does not compile until both
   * languages have one.
   */
  use: Record<DesignUse, string>;
  textLabel: string;
  text: Record<DesignText, string>;
  /**
   * Serves twice: as a label and as the prefix of the headline in the prompt, as in "Exact
   * wording: Open".
   */
  headlineLabel: string;
  castLabel: string;
  cast: Record<DesignCast, string>;
  sceneLabel: string;
  referenceLabel: string;
  reference: Record<DesignReference, string>;
}

const SPANISH: DesignBriefCopy = {
  undecided: 'Decidir en el chat',
  useLabel: '¿Dónde se usará la imagen?',
  use: {
    ad: 'Publicidad pagada',
    social: 'Publicación en redes',
    banner: 'Banner web',
    catalog: 'Catálogo',
  },
  textLabel: '¿Qué texto llevará?',
  text: {
    literal: 'Escribir el texto exacto',
    suggest: 'Proponer un titular para mi aprobación',
    none: 'Sin texto añadido',
  },
  headlineLabel: 'Texto exacto',
  castLabel: '¿Quién aparecerá?',
  cast: {
    product: 'Solo el producto',
    people: 'Personas en la escena',
    avatar: 'Un avatar',
  },
  sceneLabel: 'Describe la escena o el avatar',
  referenceLabel: '¿Cómo usamos tu referencia?',
  reference: {
    preserve: 'Conservar la imagen original intacta',
    edit: 'Rediseñar a partir de la referencia',
  },
};

const ENGLISH: DesignBriefCopy = {
  undecided: 'Decide in chat',
  useLabel: 'Where will you use the image?',
  use: {
    ad: 'Paid advertisement',
    social: 'Social post',
    banner: 'Website banner',
    catalog: 'Catalog',
  },
  textLabel: 'What text should appear?',
  text: {
    literal: 'Enter the exact wording',
    suggest: 'Suggest a headline for my approval',
    none: 'No added text',
  },
  headlineLabel: 'Exact wording',
  castLabel: 'Who should appear?',
  cast: {
    product: 'Product only',
    people: 'People in the scene',
    avatar: 'An avatar',
  },
  sceneLabel: 'Describe the scene or avatar',
  referenceLabel: 'How should we use your reference?',
  reference: {
    preserve: 'Keep the original image intact',
    edit: 'Redesign using the reference',
  },
};

/**
 * Only the start of the locale counts, in any case: "es-MX" and "ES" give Spanish, while "pt"
 * falls back to English.
 */
export const designBriefCopy = (locale: string): DesignBriefCopy =>
  locale.toLowerCase().startsWith('es') ? SPANISH : ENGLISH;

/** Describes the brief in lines to append to a prompt. Empty if no question is answered. */
export function describeDesignBrief(brief: DesignBrief, locale: string): string {
  const copy = designBriefCopy(locale);
  const headline = brief.headline.trim();
  // A scene may remain in the brief after the cast changes to the product; it is then ignored.
  const showsSomeone = brief.cast === 'people' || brief.cast === 'avatar';
  // The order of the entries is the order of the lines. Skipped answers yield undefined, false or
  // an empty string, and the filter drops all three, so no blank line remains. A literal text
  // shows its trimmed headline instead of the label "Enter the exact wording"; if the headline is
  // blank, the line is dropped without a substitute.
  return [
    answerLabel(copy.use, brief.use),
    brief.text === 'literal'
      ? headline && `${copy.headlineLabel}: ${headline}`
      : answerLabel(copy.text, brief.text),
    answerLabel(copy.cast, brief.cast),
    showsSomeone && brief.scene.trim(),
    answerLabel(copy.reference, brief.reference),
  ]
    .filter(Boolean)
    .join('\n');
}

/**
 * Checks own keys only, so an answer such as "toString" gives undefined and not an inherited
 * function. Values outside the types may arrive at run time and are dropped in the same way.
 */
const answerLabel = (labels: Readonly<Record<string, string>>, answer: string) =>
  Object.hasOwn(labels, answer) ? labels[answer] : undefined;
