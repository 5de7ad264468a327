// The copies of explainers' films that lie beside the pages which show them. Pages of one folder share theirs.
import { rm } from 'node:fs/promises';
import { isHtmlName, parentOf } from '#shared/files/drive-path.ts';
import type { PlacedFilm } from '#shared/service/explainers.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import type { ExplainerFilm } from './explainer-film.ts';
import { subtitles } from './subtitles.ts';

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

/** Answers how many went. Copies that any page of the folder still names stay. */
export async function pruneCopies(store: LocalStore, page: string, key8: string): Promise<number> {
  const folder = parentOf(page);
  const mark = `.${key8}.`;
  const pages = (await store.list(folder)).filter(({ name, type }) => type === 'file' && isHtmlName(name));
  for (const { name } of pages)
    if ((await store.read(folder ? `${folder}/${name}` : name)).includes(mark)) return 0;
  const media = folder ? `${folder}/media` : 'media';
  const copies = (await store.list(media).catch(() => [])).filter(({ name }) => name.includes(mark));
  for (const { name } of copies) await rm((await store.fileAt(`${media}/${name}`)).path);
  return copies.length;
}

function slugOf(title: string): string {
  const words = title
    .normalize('NFKD')
    .toLowerCase()
    .match(/[a-z0-9]+/g);
  return words?.join('-').slice(0, 48) || 'video';
}
