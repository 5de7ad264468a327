/** Which sites a gallery shows, and in what order. */
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import type { ListedSite } from '#shared/service/site-gallery.ts';

/** `since`: from when on sites count as published later. Without it, every other one does. */
export function shownSites(
  { mode, folders, autoInclude }: GalleryConfig,
  since: string | null,
  listed: readonly ListedSite[],
): ListedSite[] {
  if (mode === 'all') return [...listed];
  const chosen = folders.flatMap((slug) => listed.find((site) => site.slug === slug) ?? []);
  const isLater = (site: ListedSite) =>
    !folders.includes(site.slug) && (!since || Date.parse(site.publishedAt) > Date.parse(since));
  return autoInclude ? [...chosen, ...listed.filter(isLater)] : chosen;
}
