// Takes the parts that can be shown out of a document's or deck's archive. A small archive may claim to hold, or
// hold, more than any memory: nothing is unpacked beyond the size that it claims, and only so much may be claimed.
import { unzipSync } from 'fflate';
import { isLockedOfficeFile } from '#shared/files/locked-office.ts';
import { Unshowable } from '../../file-problem.ts';

/** By their paths in the archive. */
export type PackageParts = Record<string, Uint8Array<ArrayBuffer>>;

/** Markup takes many times its size once it is read. */
const MOST_MARKUP_BYTES = 40_000_000;
const MOST_BYTES = 400_000_000;
const MOST_PARTS = 20_000;

const MARKUP = /\.(?:xml|rels)$/i;
/** Films, programs and other documents inside it stay packed. */
const SHOWN = /\.(?:xml|rels|png|jpe?g|jfif|gif|webp|bmp|odttf)$/i;

/** Fails with `Unshowable`, or as the archive's reader does. */
export function unpack(bytes: Uint8Array): PackageParts {
  if (bytes.length === 0) throw new Unshowable('empty');
  if (isLockedOfficeFile(bytes)) throw new Unshowable('locked');
  const claimed = { parts: 0, bytes: 0, markup: 0 };
  return unzipSync(bytes, {
    filter({ name, size, originalSize, compression }) {
      const isShown = SHOWN.test(name);
      const taken = isShown ? (compression ? originalSize : size) : 0;
      claimed.parts++;
      claimed.bytes += taken;
      if (MARKUP.test(name)) claimed.markup += taken;
      if (claimed.parts > MOST_PARTS || claimed.bytes > MOST_BYTES || claimed.markup > MOST_MARKUP_BYTES)
        throw new Unshowable('too-large');
      return isShown;
    },
  }) as PackageParts;
}
