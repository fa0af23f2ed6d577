// Small web pages created by bots. Anyone with the link can open a shared page.
import * as v from 'valibot';
import { Id, IsoDate, text, wholeNumber } from '../shared/fields';
import { utf8Length } from '../shared/textMeasures';

export const PAGE_TITLE_MAX_LENGTH = 200;
export const PAGE_LIST_MAX_LIMIT = 60;
export const PAGE_SOURCE_MAX_BYTES = 262_144;
export const SHARED_PAGE_PATH_PREFIX = '/api/v1/pages/shared/';
const SHARE_TOKEN_LENGTH = 43;

export const PageVisibilitySchema = v.picklist(['private', 'link']);
export type PageVisibility = v.InferInput<typeof PageVisibilitySchema>;

/** Must not contain line breaks. */
export const PageTitleSchema = v.pipe(
  v.string(),
  v.transform((title) => title.replace(/[\p{Cc}\s]+/gu, ' ').trim()),
  text(1, PAGE_TITLE_MAX_LENGTH),
);

export const pageSourceBytes = utf8Length;

export const PageSourceSchema = v.config(
  v.pipe(
    text(0, PAGE_SOURCE_MAX_BYTES),
    v.check(
      (source) => pageSourceBytes(source) <= PAGE_SOURCE_MAX_BYTES,
      `Page source must fit within ${PAGE_SOURCE_MAX_BYTES} UTF-8 bytes`,
    ),
  ),
  { abortPipeEarly: true },
);

const version = wholeNumber(1);
const title = text(0, PAGE_TITLE_MAX_LENGTH);

export const PageSummarySchema = v.strictObject({
  id: Id,
  title,
  botId: v.nullable(Id),
  groupId: v.nullable(Id),
  visibility: PageVisibilitySchema,
  currentVersion: version,
  pinned: v.boolean(),
  createdAt: IsoDate,
  updatedAt: IsoDate,
});
export type PageSummary = v.InferInput<typeof PageSummarySchema>;

/** A page with the source code of one version. */
export const PageDetailSchema = v.strictObject({
  ...PageSummarySchema.entries,
  version,
  code: v.string(),
  owner: v.strictObject({ name: v.string(), image: v.nullable(v.string()) }),
  shareUrl: v.nullable(v.string()),
});
export type PageDetail = v.InferInput<typeof PageDetailSchema>;

/** The public data of a shared page. */
export const SharedPageSchema = v.strictObject({
  title,
  code: v.string(),
  version,
  updatedAt: IsoDate,
});
export type SharedPage = v.InferInput<typeof SharedPageSchema>;

/** Address of a shared page: a slug of its title, followed by the access token. */
export function pageShareUrl(base: string, pageTitle: string, token: string): string {
  const slug = pageTitle
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 60)
    .replace(/-$/, '');
  return new URL(`/p/${slug && `${slug}-`}${token}`, base).href;
}

export function pageShareTokenFromSlug(slug: string): string | null {
  const token = slug.slice(-SHARE_TOKEN_LENGTH);
  return token.length === SHARE_TOKEN_LENGTH && /^[\w-]+$/.test(token) ? token : null;
}
