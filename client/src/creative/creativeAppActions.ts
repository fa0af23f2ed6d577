import type { Translate } from '@wemblix/i18n';
import type { BotWorkspace } from '@wemblix/schema/bots';
import { type DesignBrief, describeDesignBrief } from '@wemblix/schema/creative';
import type { BilingualText, CreativeApp, CreativeSurface } from '@wemblix/schema/creative/apps';

export function creativeSurface(
  workspace: BotWorkspace | null | undefined,
): CreativeSurface | undefined {
  if (workspace === 'design') return 'image';
  return workspace === 'video' ? 'video' : undefined;
}

/** The built-in tool that a bot needs to generate media for its surface. */
export const creativeTool = { image: 'generate_image', video: 'generate_video' } as const;

export interface CreativeAppContext {
  surface: CreativeSurface;
  language: keyof BilingualText;
  canEdit: boolean;
  canGenerate: boolean;
}

/** The type of a MIME type. */
export type MediaKind = 'image' | 'video' | 'audio';

/** A button of a creative app that prepares a message to the bot. */
export interface CreativeAppAction {
  label:
    | 'Create a variant here'
    | 'Choose reference image'
    | 'Prepare in chat'
    | 'Attach finished file';
  prompt: string;
  /** If set, the user first picks a file of one of these kinds. */
  fileKinds?: readonly MediaKind[];
  /** Whether the bot generates media. The design brief is then added to the prompt. */
  generates: boolean;
}

/** Returns no actions if the user can't send files or prompts in the chat. */
export function creativeAppActions(
  app: CreativeApp,
  context: CreativeAppContext,
  t: Translate,
): CreativeAppAction[] {
  const { surface, language, canEdit, canGenerate } = context;
  if (!canEdit) return [];
  const generate = (label: CreativeAppAction['label'], fileKinds?: readonly MediaKind[]) => ({
    label,
    fileKinds,
    generates: true,
    prompt: appPrompt(app, language),
  });

  if (app.workflow !== 'hosted') {
    if (!canGenerate) return [];
    const needsImage = app.inputs.includes('image');
    const takesImage = needsImage || app.optionalInputs?.includes('image');
    return [
      ...(takesImage ? [generate('Choose reference image', ['image'])] : []),
      ...(needsImage ? [] : [generate('Prepare in chat')]),
    ];
  }
  const attachResult: CreativeAppAction = {
    label: 'Attach finished file',
    fileKinds: mediaKinds([app.output], surface),
    generates: false,
    prompt:
      surface === 'image'
        ? t('Add the attached result to my design.')
        : t('Add the attached result to my video project.'),
  };
  if (!canGenerate) return [attachResult];
  const takesFile = app.inputs.some((input) => FILE_INPUTS.has(input));
  return [
    takesFile
      ? generate('Create a variant here', mediaKinds(app.inputs, surface))
      : generate('Prepare in chat'),
    attachResult,
  ];
}

const FILE_INPUTS: ReadonlySet<string> = new Set(['image', 'video', 'image-or-video', 'audio']);

function appPrompt(app: CreativeApp, language: keyof BilingualText): string {
  if (app.workflow !== 'hosted') return app.prompt[language];
  return (
    app.editorAlternative?.prompt[language] ?? `${app.name[language]}. ${app.description[language]}`
  );
}

function mediaKinds(types: readonly string[], surface: CreativeSurface): readonly MediaKind[] {
  if (types.includes('image-or-video')) return surface === 'image' ? ['image'] : ['image', 'video'];
  if (types.includes('video')) return ['video'];
  return types.includes('audio') ? ['audio'] : ['image'];
}

/** Whether to show the design brief, which applies only if the bot generates an image. */
export const takesDesignBrief = (
  { output }: CreativeApp,
  { surface, canEdit, canGenerate }: CreativeAppContext,
): boolean =>
  canEdit &&
  canGenerate &&
  (output === 'image' || (output === 'image-or-video' && surface === 'image'));

export const takesReferenceImage = (app: CreativeApp): boolean =>
  app.inputs.includes('image') ||
  app.inputs.includes('image-or-video') ||
  (app.workflow !== 'hosted' && app.optionalInputs?.includes('image') === true);

/** The brief asks for an exact headline, but it is empty. */
export const lacksHeadline = ({ text, headline }: DesignBrief): boolean =>
  text === 'literal' && headline.trim() === '';

export function generationPrompt(
  { prompt, fileKinds, generates }: CreativeAppAction,
  brief: DesignBrief | undefined,
  language: keyof BilingualText,
): string {
  if (!brief || !generates) return prompt;
  const hasReference = fileKinds?.length === 1 && fileKinds[0] === 'image';
  const reference = hasReference ? brief.reference : '';
  const lines = describeDesignBrief({ ...brief, reference }, language);
  return lines ? `${prompt}\n${lines}` : prompt;
}
