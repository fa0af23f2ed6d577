import { useSitemap } from 'expo-router';

// Some of the screens that the inbox leads to are still being built. Until they are there, it shows no
// way to them. Once they all are, this file goes.

type Sitemap = NonNullable<ReturnType<typeof useSitemap>>;

const hasRoute = ({ href, children }: Sitemap, name: string): boolean =>
  String(href).endsWith(`/${name}`) || children.some((child) => hasRoute(child, name));

/** Tells whether the app has a screen at a path. */
export function useHasScreen(): (path: string) => boolean {
  const sitemap = useSitemap();
  return (path) => sitemap !== null && hasRoute(sitemap, path);
}
