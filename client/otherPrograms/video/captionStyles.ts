import type { VideoCaptionStyle, VideoTimeline } from '@wemblix/schema/video';

import { without } from './editTools';

/** Applies style properties to the whole caption track and removes them from single captions. */
export function styleCaptionTrack(
  { captionStyle = {}, captions }: Pick<VideoTimeline, 'captionStyle' | 'captions'>,
  patch: VideoCaptionStyle,
): Required<Pick<VideoTimeline, 'captionStyle' | 'captions'>> {
  const replaced = new Set(Object.keys(patch) as (keyof VideoCaptionStyle)[]);
  // A new position replaces a manually set height.
  if (patch.position && patch.y === undefined && patch.template === undefined) replaced.add('y');
  return {
    captionStyle: { ...without(captionStyle, ...replaced), ...patch },
    captions: captions.map((caption) => {
      if (!caption.style) return caption;
      const style = without(caption.style, ...replaced);
      return Object.keys(style).length ? { ...caption, style } : without(caption, 'style');
    }),
  };
}
