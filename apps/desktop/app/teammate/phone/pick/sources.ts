// What a photo link is made of: each item gives its preview and its original when they are needed, not before.
import { b64ToBytes } from '#shared/crypto/base64.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { photoJpeg, plainTile, previewJpeg, videoPoster } from './previews.ts';

export interface PickSource {
  /** One that begins "f:" is of a file that was picked in the page, and can't be read again later. */
  id: string;
  kind: 'photo' | 'video';
  /** A JPEG. */
  preview(): Promise<Uint8Array<ArrayBuffer>>;
  original(): Promise<PickOriginal>;
  /** Where it is known before the file is read. */
  size?: number;
  name?: string;
}

export interface PickOriginal {
  name: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer> | Blob;
}

export interface PickedFile {
  name: string;
  type: string;
  size?: number;
  bytes(): Promise<Uint8Array<ArrayBuffer> | Blob>;
}

export const isPickedInPage = (id: string) => id.startsWith('f:');

/** The phone's program refuses to hand out larger ones. */
const EXPORT_MB = 200;

export function phoneSources(
  photos: Pick<PhonePhotos, 'thumb' | 'export'>,
  hits: readonly Pick<PickSource, 'id' | 'kind'>[],
): PickSource[] {
  return hits.map(({ id, kind }) => ({
    id,
    kind,
    async preview() {
      const thumb = b64ToBytes(await photos.thumb(id, { size: 'large' }));
      if (!thumb?.length) throw new Error('no preview');
      return previewJpeg(thumb);
    },
    async original() {
      const { name, mime, dataBase64 } = await photos.export(id, EXPORT_MB);
      return { name, type: mime, bytes: await readSlowly(dataBase64) };
    },
  }));
}

export function fileSources(files: readonly PickedFile[]): PickSource[] {
  return files.map(({ name, type, size, bytes }, at) => {
    const isFilm = type.startsWith('video/');
    const whole = async () => new Blob([await bytes()], { type });
    return {
      id: `f:${at}`,
      kind: isFilm ? 'video' : 'photo',
      name,
      ...(size !== undefined && { size }),
      async preview() {
        const picture = isFilm
          ? await videoPoster(await whole())
          : await photoJpeg(await whole()).catch(() => null);
        return picture?.length ? picture : plainTile(name);
      },
      original: async () => ({ name, type, bytes: await bytes() }),
    };
  });
}

/** Those of a file field. */
export function pickedFiles(files: readonly File[]): PickedFile[] {
  return files.map((file) => ({ name: file.name, type: file.type, size: file.size, bytes: async () => file }));
}

const SLICE = 2 ** 20;

/** A long film in one piece would hold up the page. */
async function readSlowly(base64: string): Promise<Blob> {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  for (let at = 0; at < base64.length; at += SLICE) {
    const part = b64ToBytes(base64.slice(at, at + SLICE));
    if (!part) throw new Error('no file');
    parts.push(part);
    await new Promise((resolve) => setTimeout(resolve));
  }
  return new Blob(parts);
}
