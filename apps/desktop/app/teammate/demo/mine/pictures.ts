// How the person's files of the demo look, and what they hold.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { ownPicture } from '../../hosts/own-pictures.ts';
import type { FileBody } from '../library/library-file-body.ts';
import { smallPhoto } from '../pictures/small-photos.ts';
import { mockThumbnail } from '../pictures/thumbnail.ts';
import { tripThumb } from '../pictures/trip.ts';
import { mockVisualThumb } from '../pictures/visual-thumb.ts';
import { assets } from '../samples/assets.ts';
import { mockCandidateBlob } from '../samples/candidate-blob.ts';
import type { World } from '../world/world.ts';

/**
 * mockMine supplies both lookups, so pictures and sends find a ref among the same rows.
 */
export interface PictureRows {
  rowOf(ref: string): Promise<FindRow | null>;
  /** One of a set that is too large to be drawn file by file. */
  isBig(ref: string): boolean;
}

type Pictures = Required<Pick<MineHost, 'thumbnail' | 'picture' | 'candidateFile'>>;

const LONGEST_MS = 20_000;

export function samplePictures(world: World, { rowOf, isBig }: PictureRows): Pictures {
  // Tries the sources in a fixed order: the sample library, then a picture that has an address,
  // then a body made from name and kind, and last a short text. It therefore gives a file for
  // every row.
  async function fileOf(row: FindRow): Promise<FileBody> {
    const { ref, name, kind = '' } = row;
    // Loaded on demand, so the sample library is fetched only once a file is really wanted. Later
    // calls get the same modules.
    const [{ libraryFile }, { libraryBlob }] = await Promise.all([
      import('../library/sample-library.ts'),
      import('../library/library-file-body.ts'),
    ]);
    const known = libraryFile(ref, world.t0);
    if (known) return libraryBlob(known, world.t0);
    const address = addressOf(row);
    if (address) return photoOf(row, address);
    const made = await mockCandidateBlob({ name, kind });
    const type = made?.type ?? typeOf(name);
    return { file: made ?? new Blob([`stand-in ${name}`], { type }), name, type };
  }

  /** Its true first page, or the photo itself. */
  async function drawn(row: FindRow, size: string, atS?: number): Promise<string | null> {
    // The cheapest source comes first. An address needs no file at all, and reading and drawing
    // the whole file is the last resort.
    const address = addressOf(row, atS);
    if (address) return address;
    // This must come before the file is read: for the large set a picture made from name and kind
    // is enough.
    if (isBig(row.ref)) return sampleOf(row);
    const { libraryFile } = await import('../library/sample-library.ts');
    const photo = libraryFile(row.ref, world.t0)?.picture;
    // Only tiles use the small photo. A larger size, or a photo without a small form, goes on to
    // the whole file.
    const small = size === 'tile' && photo ? await smallPhoto(photo) : undefined;
    if (small) return small;
    const { file, name, type } = await fileOf(row);
    const url = URL.createObjectURL(file);
    try {
      // The await is needed inside the try. Without it, the finally block would revoke the URL
      // while the picture is still being made from it.
      return (await ownPicture({ url, name, type, size: file.size }, size, atS)) ?? sampleOf(row);
    } finally {
      URL.revokeObjectURL(url);
    }
  }

  return {
    async thumbnail(ref, { size = 'tile', atS } = {}) {
      // Files that lie in a cloud have none.
      if (world.param('mockCloud') !== null) return null;
      // An unknown ref gives null and not an error, in all three methods.
      const row = await rowOf(ref);
      return row ? drawn(row, size, atS) : null;
    },
    async picture(ref, atS) {
      const row = await rowOf(ref);
      // Files of the large set have no large picture, though thumbnail still gives them a sample
      // one.
      return row && !isBig(ref) ? drawn(row, 'large', atS) : null;
    },
    async candidateFile(ref) {
      // A missing parameter becomes 0 and a text that is no number becomes NaN. Neither is above
      // 0, so both mean no delay.
      const delay = Number(world.param('mockFileDelay'));
      if (delay > 0) await world.wait(Math.min(delay, LONGEST_MS));
      const row = await rowOf(ref);
      return row ? fileOf(row) : null;
    },
  };
}

/** Of the photos of the trip, and of what is found by what it shows. */
function addressOf({ ref }: FindRow, atS?: number): string | null {
  // The moment `atS` matters only for the second source; a picture of the trip is the same at
  // every moment.
  return tripThumb(ref) ?? mockVisualThumb(ref, atS);
}

/** In a form that every browser shows, as phones send their photos. */
async function photoOf({ ref, name, kind }: FindRow, address: string): Promise<FileBody> {
  // The ending is cut off because the content changes form: IMG_3101.HEIC goes out as
  // IMG_3101.jpg.
  const stem = name.replace(/\.\w+$/, '');
  // Only films of the trip have a real film to send. Any other video that has an address goes out
  // as a still picture.
  const film = tripThumb(ref) && assets['ph-film.mp4'];
  if (kind === 'video' && film) {
    return { file: await (await fetch(film)).blob(), name: `${stem}.mp4`, type: 'video/mp4' };
  }
  const picture = new Image();
  picture.src = address;
  // The natural size is read and the picture drawn only after decoding, since before that the
  // canvas could come out empty.
  await picture.decode();
  const canvas = new OffscreenCanvas(picture.naturalWidth, picture.naturalHeight);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  const type = 'image/jpeg';
  return { file: await canvas.convertToBlob({ type, quality: 0.9 }), name: `${stem}.jpg`, type };
}

/** Where the file can't be drawn: a film shows a picture. */
function sampleOf({ name, kind = '' }: FindRow): string | null {
  // The added ending makes a film's name fit the image kind: IMG_3350.MOV is drawn as
  // IMG_3350.MOV.jpg.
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
  // Without a dot, lastIndexOf gives -1 and the whole name is looked up. An ending that isn't
  // listed gives an empty type.
  return TYPES[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? '';
}
