// Web fonts unpacked into plain font files.
import { promisify } from 'node:util';
import { inflate } from 'node:zlib';
import { buildSfntFile, MOST_TABLES, sniffFontFormat, tagAt, viewOf } from './sfnt.ts';

/** Any file with a single face as a plain font file. Undefined for collections, and for what can't be read. */
export async function toSfnt(font: Uint8Array): Promise<Uint8Array | undefined> {
  switch (sniffFontFormat(font)) {
    case 'ttf':
    case 'otf':
      return font;
    case 'woff':
      return await woffToSfnt(font).catch(() => undefined);
    case 'woff2': {
      const sfnt = await unpackWoff2(font).catch(() => undefined);
      return sfnt && sniffFontFormat(sfnt) ? sfnt : undefined;
    }
    default:
      return undefined;
  }
}

/** Fails where a table can't be unpacked. */
export async function woffToSfnt(woff: Uint8Array): Promise<Uint8Array | undefined> {
  if (woff.length < 44) return undefined;
  const view = viewOf(woff);
  const count = view.getUint16(12);
  if (count > MOST_TABLES || 44 + count * 20 > woff.length) return undefined;
  const tables = new Map<string, Uint8Array>();
  let room = MOST_UNPACKED;
  for (let at = 44; at < 44 + count * 20; at += 20) {
    const offset = view.getUint32(at + 4);
    const packed = view.getUint32(at + 8);
    const length = view.getUint32(at + 12);
    room -= length;
    if (offset + packed > woff.length || room < 0) return undefined;
    const bytes = woff.subarray(offset, offset + packed);
    const table = packed === length ? bytes.slice() : await unpacked(bytes, { maxOutputLength: length });
    tables.set(tagAt(woff, at), table);
  }
  return buildSfntFile(tables, view.getUint32(4));
}

/** A small file can claim to hold any amount. No real font comes near this one. */
const MOST_UNPACKED = 128 * 1024 * 1024;

const unpacked = promisify(inflate) as (
  bytes: Uint8Array,
  options: { maxOutputLength: number },
) => Promise<Uint8Array>;

/** The library answers a view of memory that its next call writes over. */
let lastUnpacking: Promise<unknown> = Promise.resolve();

function unpackWoff2(font: Uint8Array): Promise<Uint8Array> {
  const turn = lastUnpacking.then(async () => {
    const { decompress } = await import('wawoff2');
    return (await decompress(font)).slice();
  });
  lastUnpacking = turn.catch(() => undefined);
  return turn;
}
