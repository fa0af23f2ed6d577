import { type Appearance, darkTokens, type Tokens } from '@wemblix/client/appearance';
import type { FaviconAnswer, UserMentionTarget } from '@wemblix/client/markdown';
import { type ComponentType, createContext, type ReactNode } from 'react';
import type { GestureResponderEvent } from 'react-native';

// Optional features provided by other modules. Texts are readable without them.

/** Whether remote images load without a tap. */
export const RemoteImagesContext = createContext(false);

interface LinkFaviconSource {
  /** Server that provides the icons. */
  endpoint: string;
  load(origin: string): Promise<FaviconAnswer>;
  /** Rendered if a site's icon isn't available. */
  globe: (color: string) => ReactNode;
}
export const LinkFaviconsContext = createContext<LinkFaviconSource | null>(null);
/** True while a text is streaming, when no icons are requested yet. */
export const LinkFaviconsPausedContext = createContext(false);

export type OpenPage = (pageId: string) => void;
export const OpenPageContext = createContext<OpenPage | undefined>(undefined);

/** Bots that a user's text may mention. */
interface UserMentions {
  targets: readonly UserMentionTarget[];
  onOpenBot(id: string, name: string): void;
}
export const UserMentionsContext = createContext<UserMentions | null>(null);

/** Renders a mention of a bot; returns nothing for an unknown one. */
export type RenderMention = (id: string, name: string) => ReactNode;
export const MessageMentionsContext = createContext<RenderMention | undefined>(undefined);

export interface MermaidDiagramProps {
  source: string;
  palette: Tokens;
  colorScheme: Appearance;
  /** Shown while the diagram renders and if it fails. */
  fallback: ReactNode;
}
/** Without it, diagrams are shown as code. */
export const MermaidDiagramContext = createContext<ComponentType<MermaidDiagramProps> | null>(null);

export const CodeCopyButtonContext = createContext<ComponentType<{ code: string }> | null>(null);

/**
 * Handles a long press on the message. Links and horizontally scrolling blocks capture the touch,
 * so they have to call it themselves.
 */
export type LongPress = (event: GestureResponderEvent) => void;
export const MarkdownLongPressContext = createContext<LongPress | undefined>(undefined);

/** Shared by all nodes of a Markdown text. */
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

/**
 * Whether the text is still streaming. Separate from the renderer context, which must not change
 * when the text is complete.
 */
export const StreamingContext = createContext(false);
export const PlainCodeContext = createContext(false);
