import { type Appearance, darkTokens, type Tokens } from '@wemblix/client/appearance';
import type { FaviconAnswer, UserMentionTarget } from '@wemblix/client/markdown';
import { type ComponentType, createContext, type ReactNode } from 'react';
import type { GestureResponderEvent } from 'react-native';

// What chat text takes from other rooms. All of it is optional: without a value, text is still read.

/** Do pictures from the web load without a tap? */
export const RemoteImagesContext = createContext(false);

interface LinkFaviconSource {
  /** The server that is asked. */
  endpoint: string;
  load(origin: string): Promise<FaviconAnswer>;
  /** Stands for a site whose icon is not known. */
  globe: (color: string) => ReactNode;
}
export const LinkFaviconsContext = createContext<LinkFaviconSource | null>(null);
/** True while a text streams: its links ask for no icons yet. */
export const LinkFaviconsPausedContext = createContext(false);

export type OpenPage = (pageId: string) => void;
export const OpenPageContext = createContext<OpenPage | undefined>(undefined);

/** Whom the text of a user may mention. */
interface UserMentions {
  targets: readonly UserMentionTarget[];
  onOpenBot(id: string, name: string): void;
}
export const UserMentionsContext = createContext<UserMentions | null>(null);

/** Draws the mention of a bot; nothing where the bot is unknown. */
export type RenderMention = (id: string, name: string) => ReactNode;
export const MessageMentionsContext = createContext<RenderMention | undefined>(undefined);

export interface MermaidDiagramProps {
  source: string;
  palette: Tokens;
  colorScheme: Appearance;
  /** Shown while the diagram is drawn, and in place of one that can't be. */
  fallback: ReactNode;
}
/** Without it, diagrams are shown as code. */
export const MermaidDiagramContext = createContext<ComponentType<MermaidDiagramProps> | null>(null);

export const CodeCopyButtonContext = createContext<ComponentType<{ code: string }> | null>(null);

/**
 * What a long press on the message does. Links and blocks that scroll sideways take the touch away
 * from the message, and so have to do this themselves.
 */
export type LongPress = (event: GestureResponderEvent) => void;
export const MarkdownLongPressContext = createContext<LongPress | undefined>(undefined);

/** What the pieces of one markdown text have in common. */
export interface MarkdownRenderer {
  palette: Tokens;
  colorScheme: Appearance;
  renderMention?: RenderMention;
  onOpenPage?: OpenPage;
  openLink(address: string): void;
}
export const MarkdownRendererContext = createContext<MarkdownRenderer>({
  palette: darkTokens,
  colorScheme: 'dark',
  openLink() {},
});

/** Does the text still grow? Apart from the rest, which so stays as it is when the text is complete. */
export const StreamingContext = createContext(false);
/** True within the blocks whose code gets no colours. */
export const PlainCodeContext = createContext(false);
