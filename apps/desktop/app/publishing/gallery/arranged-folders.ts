// The folders that a gallery can show, in the order in which the person has arranged them.
import type { GalleryConfig } from '#shared/frame/gallery-config.ts';
import type { GalleryFolder } from '#shared/service/site-gallery.ts';
import { buildPublicUrl } from '../../exports/public-address.ts';

/** The chosen ones first, as they are in the gallery; one that is there no more can still be taken out. */
export function arrangedFolders(
  { folders: chosen }: GalleryConfig,
  all: readonly GalleryFolder[],
): GalleryFolder[] {
  const first = chosen.map((slug) => all.find((folder) => folder.slug === slug) ?? { slug });
  return [...first, ...all.filter(({ slug }) => !chosen.includes(slug))];
}

/** One place up or down. */
export function moved<Item>(items: readonly Item[], from: number, step: 1 | -1): Item[] {
  const next = [...items];
  const [item] = next.splice(from, 1);
  next.splice(Math.max(0, from + step), 0, item!);
  return next;
}

export interface GalleryChoice extends Pick<GalleryConfig, 'mode' | 'autoInclude'> {
  order: readonly GalleryFolder[];
  /** By their slugs. */
  picked: ReadonlySet<string>;
}

/** The block keeps its place; a gallery of all sites finds them itself. */
export function savedConfig({ cssSelector }: GalleryConfig, choice: GalleryChoice): GalleryConfig {
  const { mode, autoInclude, order, picked } = choice;
  const slugs = order.map(({ slug }) => slug).filter((slug) => picked.has(slug));
  return { cssSelector, mode, folders: mode === 'custom' ? slugs : [], autoInclude, layout: 'grid' };
}

/** What a folder's card shows a small picture of. */
export function previewUrlFor(folder: GalleryFolder, workspaceSlug: string): string {
  const { slug, publishedUrl, cardTargetFile } = folder;
  if (!publishedUrl) return buildPublicUrl({ workspaceSlug, folderSlug: slug });
  return cardTargetFile && cardTargetFile !== 'index.html' ? publishedUrl + cardTargetFile : publishedUrl;
}
