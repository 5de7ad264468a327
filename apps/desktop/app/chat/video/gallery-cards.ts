// The pages and pictures that a film can be made of, as people know them: by their names and places, with a picture.
import { isMainPageName, originalSegments } from '#shared/files/drive-path.ts';
import { PAGE_KINDS, type PageKind } from '#shared/page/format/page-kind.ts';
import { fold } from '#shared/text/fold.ts';
import type { Translate } from '../../core/words/translate.ts';
import { pageNameForPath, titleFromFileName } from '../../drive/model/page-names.ts';

export interface GalleryCard {
  path: string;
  name: string;
  /** The folders that it lies in. */
  place: string;
  kind?: CardKind;
  /** The address of its picture. */
  thumb?: string;
  updatedAt: number;
}

export type CardKind = PageKind | 'image';

export interface GalleryPage {
  path: string;
  name: string;
  pageKind?: string | null;
  thumbnailUrl?: string | null;
  updatedAt?: number;
}

/** What a source is to whoever makes the film. */
export const SOURCE_KIND: Readonly<Record<CardKind, string>> = {
  doc: 'document',
  slides: 'deck',
  page: 'page',
  sheet: 'page',
  image: 'image',
};

const PICTURE = /\.(?:png|jpe?g|webp|gif)$/i;
/** They hold what belongs to a page, and say nothing of it. */
const HOLDERS = /^(?:media|images?|pictures|assets|uploads)$/i;
/** Cameras and programs begin names with these. */
const MACHINE_WORDS =
  /^(?:img|image|picture|photo|dsc[nf]?|pxl|screenshot|screen|shot|pasted|scan|untitled|generated|drawing|file|media|at|copy)$/i;

export function galleryCards(pages: readonly GalleryPage[], t: Translate): GalleryCard[] {
  return pages.map((page) => {
    const segments = originalSegments(page.path);
    const leaf = segments.at(-1) ?? page.name;
    const folders = segments.slice(1, -1);
    const isPicture = PICTURE.test(leaf);
    const [name, place] = isPicture
      ? pictureName(leaf, folders)
      : [pageNameForPath(page.path, t), isMainPageName(leaf) ? folders.slice(0, -1) : folders];
    const kind = isPicture ? 'image' : PAGE_KINDS.find((one) => one === page.pageKind);
    const own = isPicture
      ? `/api/v1/preview/${page.path.split('/').map(encodeURIComponent).join('/')}`
      : undefined;
    return {
      path: page.path,
      name,
      place: place.join(' › '),
      kind,
      thumb: page.thumbnailUrl || own,
      updatedAt: page.updatedAt ?? 0,
    };
  });
}

/** Those that fit best come first, then those that were changed last. */
export function filterCards(
  cards: readonly GalleryCard[],
  { query, kind }: { query: string; kind: CardKind | 'all' },
): GalleryCard[] {
  const words = fold(query).split(/\s+/).filter(Boolean);
  const begin = words.join(' ');
  const scoreOf = (card: GalleryCard): number => {
    if (words.length === 0) return 0;
    const [name, place] = [fold(card.name), fold(card.place)];
    if (!words.every((word) => name.includes(word) || place.includes(word))) return -1;
    if (name.startsWith(begin)) return 3;
    return words.every((word) => name.includes(word)) ? 2 : 1;
  };
  return cards
    .filter((card) => kind === 'all' || card.kind === kind)
    .map((card) => ({ card, score: scoreOf(card) }))
    .filter(({ score }) => score >= 0)
    .sort((a, b) => b.score - a.score || b.card.updatedAt - a.card.updatedAt)
    .map(({ card }) => card);
}

/** One that only a machine has named is called after the page that it belongs to. */
function pictureName(leaf: string, folders: string[]): [name: string, place: string[]] {
  const stem = leaf.replace(PICTURE, '');
  const owners = folders.filter((folder) => !HOLDERS.test(folder));
  return isTyped(stem) || owners.length === 0
    ? [titleFromFileName(stem) || leaf, folders]
    : [owners.at(-1)!, owners.slice(0, -1)];
}

/** Has it a word in it that says something? */
function isTyped(stem: string): boolean {
  return stem.split(/[^\p{L}\p{N}]+/u).some((word) => /^\p{L}{2,}$/u.test(word) && !MACHINE_WORDS.test(word));
}
