// Ada's files of the library, as the box of the first run reads them.
import { type BoxEntry, d, p } from '../samples/box-entries.ts';
import type { LibraryFile } from '../world/world.ts';
import { sampleLibrary } from './sample-library.ts';
import { tellingLine } from './telling-line.ts';

export interface LibraryBox {
  /** Their ids are the refs of the files. */
  entries: BoxEntry[];
  /** Of those that hold something private. */
  flagged: ReadonlySet<string>;
}

export function libraryBox(now: number): LibraryBox {
  const files = sampleLibrary(now).filter(({ owner, name }) => owner === 'ada' && !name.endsWith('.m4a'));
  return {
    entries: files.map(entryOf),
    flagged: new Set(files.filter(({ sensitive }) => sensitive).map(({ ref }) => ref)),
  };
}

function entryOf(file: LibraryFile): BoxEntry {
  const { ref, name, folder, text, picture } = file;
  const terms = text.replace(/\s+/g, ' ');
  if (!picture) return d(ref, name, folder, tellingLine(file), terms);
  const [caption = '', ...written] = text.split('\n');
  const number = Number(/^everyday-(\d+)/.exec(picture)?.[1] ?? 0);
  const seen = written.join(', ');
  return {
    ...p(number, seen || caption, terms),
    id: ref,
    name,
    asset: picture,
    // Two words can be read at least.
    why: (seen.match(/\p{L}{2,}/gu) ?? []).length > 1 ? 'image-text' : 'shows',
  };
}
