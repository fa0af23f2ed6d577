// Custom entries in the navigation of the web client, which open a page in an iframe.
import * as v from 'valibot';
import { issueTexts, listOf, text, trimmedText } from '../shared/fields';
import { areDistinct } from '../shared/lists';
import { parsedUrl } from '../shared/webAddress';

const RESERVED_PATHS = ['/app', '/api', '/rpc', '/novnc', '/health'];
const SAMPLE_ORIGIN = 'http://wemblix.invalid';

/** Is this a path on the same origin, outside of the server's own routes? */
function isSameOriginPath(path: string): boolean {
  if (!/^\/(?!\/)[^\\\s\u0085]*$/.test(path)) return false;
  const url = parsedUrl(SAMPLE_ORIGIN + path);
  return (
    url?.origin === SAMPLE_ORIGIN &&
    !RESERVED_PATHS.some(
      (reserved) => url.pathname === reserved || url.pathname.startsWith(`${reserved}/`),
    )
  );
}

export const NavLinkSchema = v.object({
  id: v.pipe(v.string(), v.regex(/^[a-z\d-]{1,32}$/)),
  label: trimmedText(1, 40),
  path: v.pipe(text(0, 400), v.check(isSameOriginPath)),
  /** Whether the page has access to the user's session. */
  trusted: v.optional(v.boolean(), false),
});
export type NavLink = v.InferInput<typeof NavLinkSchema>;

const NavLinks = v.pipe(
  listOf(v.strictObject(NavLinkSchema.entries), 0, 10),
  v.check((links) => areDistinct(links.map(({ id }) => id))),
);

/** Parses the setting WEMBLET_NAV_LINKS. */
export function parseNavLinks(setting?: string): v.InferOutput<typeof NavLinks> {
  if (!setting?.trim()) return [];
  let value: unknown;
  try {
    value = JSON.parse(setting);
  } catch {
    throw new Error('WEMBLET_NAV_LINKS must be a JSON array');
  }
  const result = v.safeParse(NavLinks, value);
  if (!result.success)
    throw new Error(`Invalid WEMBLET_NAV_LINKS: ${issueTexts(result.issues, 'value').join('; ')}`);
  return result.output;
}

/** `sandbox` attribute of the iframe. */
export const navLinkSandbox = ({ trusted }: Pick<NavLink, 'trusted'>) =>
  `allow-scripts allow-forms allow-popups allow-downloads${trusted ? ' allow-same-origin' : ''}`;
