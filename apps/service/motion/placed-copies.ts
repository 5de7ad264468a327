// The copies of explainers' films that lie beside the pages which show them. Pages of one folder share theirs, and a copied
// page may show them from anywhere.
import { isHtmlName, parentOf } from '#shared/files/drive-path.ts';
import type { PlacedFilm } from '#shared/service/explainers.ts';
import { itemsBelow } from '../../desktop/main/workspace/items-below.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { seeingAll } from '../sharing/seen-store.ts';
import type { ExplainerFilm } from './explainer-film.ts';
import { subtitles } from './subtitles.ts';

/** Pages that Vyr has made lie there, too. */
const CHATS = '.chat';

export async function placeCopies(
  store: LocalStore,
  page: string,
  { film, poster, key8 }: { film: ExplainerFilm; poster: Uint8Array; key8: string },
): Promise<PlacedFilm> {
  const { title, lang } = film.script;
  const folder = parentOf(page);
  const name = `media/${slugOf(title)}.${key8}`;
  const refs = { src: `${name}.landscape.mp4`, poster: `${name}.poster.jpg`, track: `${name}.vtt` };
  const at = (ref: string) => (folder ? `${folder}/${ref}` : ref);
  await Promise.all([
    store.write(at(refs.src), film.bytes),
    store.write(at(refs.poster), poster),
    store.write(at(refs.track), new TextEncoder().encode(subtitles(film.phrases, 'vtt'))),
  ]);
  return { refs, key8, lang, title };
}

/**
 * Takes away the copies of a film that a page no longer shows, into the trash: an earlier version of the page still names them. They
 * stay where any page of the workspace does. Answers how many went.
 */
export function pruneCopies(store: LocalStore, page: string, key8: string): Promise<number> {
  // Also for a page that whoever asks doesn't see.
  return seeingAll(async () => {
    const mark = `.${key8}.`;
    const folder = parentOf(page);
    const media = folder ? `${folder}/media` : 'media';
    const copies = (await store.list(media).catch(() => [])).filter(({ name }) => name.includes(mark));
    if (copies.length === 0 || (await isNamed(store, mark))) return 0;
    for (const { name } of copies) await store.trash(`${media}/${name}`);
    return copies.length;
  });
}

async function isNamed(store: LocalStore, mark: string): Promise<boolean> {
  const items = [...(await itemsBelow(store, '')), ...(await itemsBelow(store, CHATS).catch(() => []))];
  for (const { rel, isFolder } of items) {
    if (isFolder || !isHtmlName(rel)) continue;
    // What can't be read may name them.
    if ((await store.read(rel).catch(() => mark)).includes(mark)) return true;
  }
  return false;
}

/** What the names of an explainer's copies begin with. */
export function slugOf(title: string): string {
  const words = title
    // To part thousands of accents on one letter takes minutes.
    .slice(0, 1000)
    .normalize('NFKD')
    .toLowerCase()
    .match(/[a-z0-9]+/g);
  return words?.join('-').slice(0, 48) || 'video';
}
