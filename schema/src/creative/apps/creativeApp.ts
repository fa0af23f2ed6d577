import type { LocalCreativeWorkflow } from '../workflowsContract';

export interface BilingualText {
  es: string;
  en: string;
}

/** What a bot's workspace makes: pictures in the one for design, else videos. */
export type CreativeSurface = 'image' | 'video';

/** What the user supplies: a file, words, the language to translate into, colors to apply. */
export type CreativeAppInput =
  'image' | 'text' | 'video' | 'audio' | 'language' | 'palette' | 'image-or-video';

export type CreativeAppOutput = 'image' | 'video' | 'audio' | 'image-or-video';

export type CreativeAppCategoryId =
  'product' | 'mockups' | 'portrait' | 'effects' | 'ads' | 'style' | 'tools' | 'audio';

export interface CreativeAppCategory {
  id: CreativeAppCategoryId;
  name: BilingualText;
}

interface CreativeAppBase {
  id: string;
  category: CreativeAppCategoryId;
  /** The surfaces that offer it. */
  surfaces: readonly CreativeSurface[];
  inputs: readonly CreativeAppInput[];
  output: CreativeAppOutput;
  name: BilingualText;
  description: BilingualText;
}

/** An app of our own, which the bot carries out itself. */
export interface StudioApp extends CreativeAppBase {
  workflow: LocalCreativeWorkflow;
  /** What it can use besides. */
  optionalInputs?: readonly CreativeAppInput[];
  /** What the bot is asked to do. */
  prompt: BilingualText;
}

/** An app of an outside directory. */
export interface HostedApp extends CreativeAppBase {
  workflow: 'hosted';
  /** Its page in the directory. */
  url: string;
  /** How the bot's own image editing gets to a comparable result. */
  editorAlternative?: { workflow: 'edit-image'; prompt: BilingualText };
}

/** A ready-made idea from which a design or a video can start. */
export type CreativeApp = StudioApp | HostedApp;
