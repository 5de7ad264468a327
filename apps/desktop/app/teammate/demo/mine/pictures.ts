// How the person's files of the demo look, and what they hold.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { ownPicture } from '../../hosts/own-pictures.ts';
import { mockThumbnail } from '../pictures/thumbnail.ts';
import { mockCandidateBlob } from '../samples/candidate-blob.ts';
import type { World } from '../world/world.ts';

export interface PictureRows {
  rowOf(ref: string): Promise<FindRow | null>;
  /** One of a set that is too large to be drawn file by file. */
  isBig(ref: string): boolean;
}

type Pictures = Required<Pick<MineHost, 'thumbnail' | 'picture' | 'candidateFile'>>;

const LONGEST_MS = 20_000;

export function samplePictures(world: World, { rowOf, isBig }: PictureRows): Pictures {
  async function fileOf({
    ref,
    name,
    kind = '',
  }: FindRow): Promise<{ file: Blob; name: string; type: string }> {
    const [{ libraryFile }, { libraryBlob }] = await Promise.all([
      import('../library/sample-library.ts'),
      import('../library/library-file-body.ts'),
    ]);
    const known = libraryFile(ref, world.t0);
    if (known) return libraryBlob(known, world.t0);
    const made = await mockCandidateBlob({ name, kind });
    const type = made?.type ?? typeOf(name);
    return { file: made ?? new Blob([`stand-in ${name}`], { type }), name, type };
  }

  /** Its true first page, or the photo itself. */
  async function drawn(row: FindRow, size: string, atS?: number): Promise<string | null> {
    if (isBig(row.ref)) return sampleOf(row);
    const { file, name, type } = await fileOf(row);
    const url = URL.createObjectURL(file);
    try {
      return (await ownPicture({ url, name, type, size: file.size }, size, atS)) ?? sampleOf(row);
    } finally {
      URL.revokeObjectURL(url);
    }
  }

  return {
    async thumbnail(ref, { size = 'tile', atS } = {}) {
      // Files that lie in a cloud have none.
      if (world.param('mockCloud') !== null) return null;
      const row = await rowOf(ref);
      return row ? drawn(row, size, atS) : null;
    },
    async picture(ref, atS) {
      const row = await rowOf(ref);
      return row && !isBig(ref) ? drawn(row, 'large', atS) : null;
    },
    async candidateFile(ref) {
      const delay = Number(world.param('mockFileDelay'));
      if (delay > 0) await world.wait(Math.min(delay, LONGEST_MS));
      const row = await rowOf(ref);
      return row ? fileOf(row) : null;
    },
  };
}

/** Where the file can't be drawn: a film shows a picture. */
function sampleOf({ name, kind = '' }: FindRow): string | null {
  return kind === 'video'
    ? mockThumbnail({ name: `${name}.jpg`, kind: 'image' })
    : mockThumbnail({ name, kind });
}

const TYPES: Readonly<Record<string, string>> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  pdf: 'application/pdf',
  mov: 'video/quicktime',
  mp4: 'video/mp4',
  txt: 'text/plain',
};

function typeOf(name: string): string {
  return TYPES[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? '';
}
