import type { LocalCreativeWorkflow } from '../workflowsContract';

export interface BilingualText {
  es: string;
  en: string;
}

/** The bot workspace that offers an app: images for designs, or else videos. */
export type CreativeSurface = 'image' | 'video';

/** Input of the user: a file, a text, a target language or colors. */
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
  surfaces: readonly CreativeSurface[];
  inputs: readonly CreativeAppInput[];
  output: CreativeAppOutput;
  name: BilingualText;
  description: BilingualText;
}

/** An app that the bot runs itself. */
export interface StudioApp extends CreativeAppBase {
  workflow: LocalCreativeWorkflow;
  optionalInputs?: readonly CreativeAppInput[];
  /** Instructions for the bot. */
  prompt: BilingualText;
}

/** An app of an external directory. */
export interface HostedApp extends CreativeAppBase {
  workflow: 'hosted';
  /** Page of the app in the directory. */
  url: string;
  /** A prompt for the bot's own image editor with a similar result. */
  editorAlternative?: { workflow: 'edit-image'; prompt: BilingualText };
}

/** A predefined idea for a design or a video. */
export type CreativeApp = StudioApp | HostedApp;
