import { playingTime } from '../text/clockTimes';

export const clampVideoTime = (time: number, duration: number): number =>
  Number.isFinite(time) ? Math.min(Math.max(time, 0), Math.max(duration, 0)) : 0;

/** Formats as "1:05.3". There are no hours; minutes can exceed 60. */
export function formatVideoTime(seconds: number, decimals = 1): string {
  const unit = 10 ** decimals;
  const units = Number.isFinite(seconds) ? Math.round(Math.max(seconds, 0) * unit) : 0;
  const text = playingTime(units / unit);
  return decimals ? `${text}.${`${units % unit}`.padStart(decimals, '0')}` : text;
}

export const VIDEO_TIMELINE_ARTIFACT_SUFFIX = '.timeline.json';
export const VIDEO_PREVIEW_ARTIFACT_SUFFIX = '.preview.mp4';

const MAX_SLUG_LENGTH = 80;

/** Converts a title to a file name: "Élan vital!" becomes "elan-vital". */
export function videoSlug(title: string): string {
  const slug = title
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '-')
    .replace(/^-|-$/g, '');
  return [...slug].slice(0, MAX_SLUG_LENGTH).join('').replace(/-$/, '') || 'video';
}

export const videoTimelineArtifactName = (title: string): string =>
  videoSlug(title) + VIDEO_TIMELINE_ARTIFACT_SUFFIX;

export const videoPreviewArtifactName = (title: string): string =>
  videoSlug(title) + VIDEO_PREVIEW_ARTIFACT_SUFFIX;

export const isVideoTimelineArtifactName = (name: string): boolean =>
  name.length > VIDEO_TIMELINE_ARTIFACT_SUFFIX.length &&
  name.toLowerCase().endsWith(VIDEO_TIMELINE_ARTIFACT_SUFFIX);

/** The name of the preview for a timeline file, or null for other files. */
export const videoPreviewArtifactNameFor = (name: string): string | null =>
  isVideoTimelineArtifactName(name)
    ? name.slice(0, -VIDEO_TIMELINE_ARTIFACT_SUFFIX.length) + VIDEO_PREVIEW_ARTIFACT_SUFFIX
    : null;
