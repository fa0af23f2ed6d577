/*
 * Turns catalogue entries into complete hosted app records. A group holds the category, inputs and
 * output once, and each of its apps adds only an id, a name and a description. The builder joins
 * the two and derives the surfaces, the URL and, for some apps, an alternative prompt for the
 * editor.
 */
import { CREATIVE_APP_DIRECTORY_URL } from '../../../shared/deploymentValues';
import type { CreativeApp, HostedApp } from '../creativeApp';
import { editorAlternativePrompt } from './editorAlternatives';

/** Apps with the same inputs and output. */
export interface HostedAppGroup extends Pick<HostedApp, 'category' | 'inputs' | 'output'> {
  /**
   * The id also becomes the last part of the app's URL, so renaming one changes its link.
   */
  apps: readonly Pick<CreativeApp, 'id' | 'name' | 'description'>[];
}

/**
 * Both arguments are read and not changed. The inputs array, name and description are passed on by
 * reference, so all apps built from one group share a single inputs array.
 */
export function buildHostedCreativeApp(
  { category, inputs, output }: HostedAppGroup,
  { id, name, description }: HostedAppGroup['apps'][number],
): HostedApp {
  // An output that may be an image counts too: 'image-or-video' gives the surfaces image and
  // video, just as 'image' does, while any other output gives video alone.
  const makesImages = output === 'image' || output === 'image-or-video';
  const prompt = editorAlternativePrompt(id, description);
  // Spreading a falsy prompt adds nothing, so an app without one has no editorAlternative key at
  // all, rather than a key set to undefined.
  return {
    id,
    category,
    workflow: 'hosted',
    surfaces: makesImages ? ['image', 'video'] : ['video'],
    inputs,
    output,
    name,
    description,
    url: `${CREATIVE_APP_DIRECTORY_URL}/${id}`,
    ...(prompt && { editorAlternative: { workflow: 'edit-image', prompt } }),
  };
}
