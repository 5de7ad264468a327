// Which page somebody means who speaks from the version that they hold: since then its owner may have given it another name, and its
// own to a new page.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import type { ShareContext } from './context.ts';
import type { PackedItem } from './pack-item.ts';
import type { ShareRecord, Version } from './records.ts';
import { isOtherPage, renamedPages } from './renamed-pages.ts';

/** By their names in that version, where those pages lie now whose names others have. `held` has its digests and its files. */
export async function meantPages(
  { store }: Pick<ShareContext, 'store'>,
  { side, base, movedPages = {} }: ShareRecord,
  held: { version: Version; files: ReadonlyMap<string, Uint8Array> },
  { places, entries }: PackedItem,
): Promise<ReadonlyMap<string, string>> {
  const found = new Map<string, string>();
  if (side !== 'sent') return found;
  const outdated: string[] = [];
  for (const [path, digest] of Object.entries(held.version).filter(([name]) => isHtmlName(name))) {
    const here = places.get(path);
    const moved = movedPages[path];
    const isThere = moved !== undefined && !isInTrash(moved) && (await store.exists(moved));
    const place = isThere ? moved : here;
    if (here && place && place !== here) found.set(path, place);
    // What is known of moves counts from the version that was sent last.
    const before = held.files.get(path);
    if (!place || !before || digest === base[path]) continue;
    if (isOtherPage(before, await store.readBytes(place))) outdated.push(path);
  }
  for (const [path, now] of renamedPages(outdated, held.files, entries.files)) {
    const place = places.get(now);
    if (place) found.set(path, place);
  }
  return found;
}

/**
 * The item with those pages under the names by which the other person knows them. Each new page that has such a name gets one that is
 * free then and that they don't know.
 */
export function asTheyMeanIt(
  packed: PackedItem,
  meant: ReadonlyMap<string, string>,
  known: readonly Version[],
): PackedItem {
  const paths = new Map([...packed.places].map(([path, place]) => [place, path]));
  const names = new Map(
    [...meant].flatMap(([path, place]) => (paths.has(place) ? [[paths.get(place)!, path]] : [])),
  );
  const wanted = new Set(names.values());
  const free = [...names.keys()].filter((path) => !wanted.has(path));
  for (const path of wanted) if (packed.places.has(path) && !names.has(path)) names.set(path, free.pop()!);
  const isKnown = (path: string) => known.some((version) => Object.hasOwn(version, path));
  if ([...names.values()].some((path) => !wanted.has(path) && isKnown(path))) return packed;
  const nameOf = (path: string) => names.get(path) ?? path;
  const renamed = <T>(files: ReadonlyMap<string, T>) =>
    new Map([...files].map(([path, file]) => [nameOf(path), file]));
  const { files, comments, forms, answers } = packed.entries;
  return {
    ...packed,
    root: nameOf(packed.root),
    files: packed.files.map((file) => ({ ...file, path: nameOf(file.path) })),
    places: renamed(packed.places),
    entries: {
      files: renamed(files),
      comments: renamed(comments),
      forms: renamed(forms),
      answers: renamed(answers),
    },
  };
}
