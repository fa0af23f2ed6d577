import { useSitemap } from 'expo-router';

// Some screens are still being built. Until they are there, no way to them is shown.

type Sitemap = NonNullable<ReturnType<typeof useSitemap>>;

const hasRoute = ({ href, children }: Sitemap, name: string): boolean =>
  String(href).endsWith(`/${name}`) || children.some((child) => hasRoute(child, name));

/** Tells whether the app has a screen at a path. */
export function useHasScreen(): (path: string) => boolean {
  const sitemap = useSitemap();
  return (path) => sitemap !== null && hasRoute(sitemap, path);
}
