import { previewKinds } from './catalogue/previewKinds';

/** Paths relative to the origin of the server. */
export interface PreviewMedia {
  /** A WebP image. */
  poster: string;
  /** An MP4 video. */
  video?: string;
}

/** Studio apps use the preview of a hosted app. */
const STUDIO_PREVIEW_SOURCES: ReadonlyMap<string, string> = new Map([
  ['studio-product-photo', 'e-commerce-product-studio'],
  ['studio-screen-mockup', 'showcase-your-app'],
  ['studio-ad-key-visual', 'creative-product-posters'],
  ['studio-broll-scene', 'behind-the-scenes'],
  ['studio-product-motion', 'product-showcase-video'],
  ['studio-orbit', '360-product-spin'],
  ['studio-seamless-loop', 'floating-product-showcase'],
  ['studio-ad-hook', 'fashion-hook-reel'],
  ['studio-match-transition', 'orbit-transition'],
  ['studio-explainer', 'explainer-video'],
]);

export function creativeAppPreview(appId: string): PreviewMedia | undefined {
  const previewId = STUDIO_PREVIEW_SOURCES.get(appId) ?? appId;
  const kind = previewKinds.get(previewId);
  if (!kind) return undefined;
  const path = `/creative-apps/previews/r1/${previewId}`;
  return { poster: `${path}.webp`, ...(kind === 'video' && { video: `${path}.mp4` }) };
}
