// The container in which presentations carry a typeface.
import { sfntFamilyName, sfntName } from './face-names.ts';
import { sfntTable, viewOf } from './sfnt.ts';

/** Undefined when the face lacks what the header tells about it. */
export function toEot(font: Uint8Array): Uint8Array | undefined {
  const os2 = sfntTable(font, 'OS/2', 78);
  const head = sfntTable(font, 'head', 12);
  if (!os2 || !head) return undefined;
  const face = viewOf(os2);
  // The container fixes this order: family, style, version, full name, and an empty root string at
  // the end.
  const names = [
    sfntName(font, 1) || (sfntFamilyName(font) ?? ''),
    ...[2, 5, 4].map((id) => sfntName(font, id)),
    '',
  ];
  const named = Buffer.concat(
    names.map((name, index) => {
      const text = Buffer.from(name, 'utf16le');
      // Two zero bytes of padding go before each size but the first, whose padding is already
      // counted in the fixed header.
      const before = Buffer.alloc(index ? 4 : 2);
      before.writeUInt16LE(text.length, before.length - 2);
      return Buffer.concat([before, text]);
    }),
  );

  const eot = new Uint8Array(HEADER + named.length + font.length);
  const view = viewOf(eot);
  // The container is little-endian and the font's tables are big-endian, so the writes pass `true`
  // and the reads must not.
  view.setUint32(0, eot.length, true);
  view.setUint32(4, font.length, true);
  view.setUint32(8, 0x00020001, true);
  eot.set(os2.subarray(32, 42), 16); // What kind of letters they are, in ten figures.
  eot[26] = 1;
  eot[27] = face.getUint16(62) & 1;
  view.setUint32(28, face.getUint16(4), true);
  view.setUint16(32, face.getUint16(8), true);
  view.setUint16(34, 0x504c, true);
  for (let range = 0; range < 16; range += 4) view.setUint32(36 + range, face.getUint32(42 + range), true);
  // Version 0 of this table has no code page fields, and they end at byte 86. Without them the
  // container keeps zeros there.
  const hasCodePages = face.getUint16(0) >= 1 && os2.length >= 86;
  for (const page of hasCodePages ? [0, 4] : []) view.setUint32(52 + page, face.getUint32(78 + page), true);
  view.setUint32(60, viewOf(head).getUint32(8), true);
  eot.set(named, HEADER);
  eot.set(font, HEADER + named.length);
  return eot;
}

const HEADER = 82;
