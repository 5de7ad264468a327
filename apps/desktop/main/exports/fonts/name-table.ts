// The names by which programs find a face, written anew.
import { sfntFamilyName, sfntStyle } from './face-names.ts';
import { buildSfntFile, sfntTables } from './sfnt.ts';

export type FaceName = [platform: number, encoding: number, id: number, text: string];

/** Some single weights name their family after another weight: office programs wouldn't find them for the page's words. */
export function withFamilyName(font: Uint8Array, family: string): Uint8Array {
  // A face that already has the family name comes back as the same object, not as a copy.
  if (sfntFamilyName(font) === family) return font;
  const { bold, italic } = sfntStyle(font);
  const style = [bold && 'Bold', italic && 'Italic'].filter(Boolean).join(' ') || 'Regular';
  // The place in this list decides the name's id, from 1 to 6, so the order must stay. The last is
  // the PostScript name, which can't hold spaces: "Open Sans" in bold gives "OpenSans-Bold".
  const names = [
    family,
    style,
    `${family} ${style}`,
    `${family} ${style}`,
    '1',
    `${family}-${style}`.replaceAll(' ', ''),
  ];
  const tables = new Map<string, Uint8Array>(
    [...sfntTables(font)].map(([tag, { offset, length }]) => [tag, font.slice(offset, offset + length)]),
  );
  return buildSfntFile(tables.set('name', nameTable(names.map((text, index) => [3, 1, index + 1, text]))));
}

export function nameTable(names: readonly FaceName[]): Uint8Array {
  // Node writes UTF-16 in little-endian order alone, so the bytes are swapped to the big-endian
  // order of font files.
  const texts = names.map(([platform, , , text]) =>
    platform === 1 ? Buffer.from(text, 'latin1') : Buffer.from(text, 'utf16le').swap16(),
  );
  const start = 6 + names.length * 12;
  const head = Buffer.alloc(start);
  head.writeUInt16BE(names.length, 2);
  head.writeUInt16BE(start, 4);
  // Counts from the start of the texts, not of the table. With six names the texts begin at 6 + 6
  // * 12 = 78, yet the first record says 0.
  let place = 0;
  names.forEach(([platform, encoding, id], index) => {
    const { length } = texts[index]!;
    [platform, encoding, 0, id, length, place].forEach((value, field) => {
      head.writeUInt16BE(value, 6 + index * 12 + field * 2);
    });
    place += length;
  });
  return new Uint8Array(Buffer.concat([head, ...texts]));
}
