// Streets and flats in an ask: "123 Main St", "unit 4B on Oak", "căn hộ 12 ở Lê Lợi".

import { fold } from '#shared/text/fold.ts';
import { wordSet } from '../ask-words.ts';

export interface StreetAddress {
  /** The house number, in capitals. */
  num: string | null;
  /** In the form in which names of streets are compared. */
  name: string;
  /** The kind of street, spelled out. */
  type: string | null;
  /** The flat, in capitals. */
  unit: string | null;
}

const STREET_TYPES: Readonly<Record<string, string>> = {
  street: 'st str',
  avenue: 'ave av',
  road: 'rd',
  boulevard: 'blvd',
  drive: 'dr',
  lane: 'ln',
  court: 'ct',
  place: 'pl',
  terrace: 'ter terr',
  parkway: 'pkwy',
  highway: 'hwy',
  circle: 'cir',
  square: 'sq',
  trail: 'trl',
  way: '',
  close: '',
  crescent: 'cres',
  alley: 'aly',
  plaza: 'plz',
  row: '',
  loop: '',
};

/** Words for kinds of street to the one that they stand for. */
export const TYPES: ReadonlyMap<string, string> = new Map(
  Object.entries(STREET_TYPES).flatMap(([type, short]) =>
    [type, ...short.split(' ').filter(Boolean)].map((word): [string, string] => [word, type]),
  ),
);

export const TYPE_W: readonly string[] = [...TYPES.keys()].toSorted((a, b) => b.length - a.length);

const NOT_STREET = wordSet(
  'the a an my our your his her their this that for to on of in at with and or from by per big small long short new old way ways tip tips thing things step steps time times second seconds minute minutes min mins hour hours hr hrs day days night nights week weeks month months year years mile miles km kms meter meters metre metres feet foot star stars bit bits people person persons',
);

const MAX_INPUT = 2000;
const STREET_WORD = "[\\p{L}\\p{N}][\\p{L}\\p{N}'’-]*";
const ADDRESS = new RegExp(
  `(?<![\\p{L}\\p{N}#])(\\d{1,6}\\p{L}?)\\s+((?:(?:north|south|east|west|[nsew])\\.?\\s+)?(?:${STREET_WORD}\\s+){0,2}?${STREET_WORD})\\s+(${TYPE_W.join('|')})\\.?(?![\\p{L}\\p{N}])`,
  'iu',
);
const UNIT =
  /(?<!\p{L})(?:unit|apt|apartment|suite|ste|#|căn hộ|can ho|phòng|phong)\s*(?:#\s*)?(\d{1,5}\p{L}?)\s+(?:on|at|in|of|ở|o|tại|tai|đường|duong)\s+(\p{L}[\p{L}'’-]+)/giu;
const CAPITAL = /^\p{Lu}/u;
const YEAR = /^(?:19|20)\d\d$/;

/** The first address of a text, or the flat that it names. */
export function readAddress(typed: string): StreetAddress | null {
  try {
    const text = typed.normalize('NFC').slice(0, MAX_INPUT);
    return houseIn(text) ?? flatIn(text);
  } catch {
    return null;
  }
}

function houseIn(text: string): StreetAddress | null {
  const match = ADDRESS.exec(text);
  if (!match) return null;
  const [, num, street, type] = match as unknown as [string, string, string, string];
  const name = streetName(street);
  if (name === '' || YEAR.test(num) || !isStreet(name)) return null;
  return { num: num.toUpperCase(), name, type: TYPES.get(type.toLowerCase()) ?? null, unit: null };
}

function flatIn(text: string): StreetAddress | null {
  for (const [, unit, street] of text.matchAll(UNIT)) {
    // Two small letters are a joining word; "Lê" is a street.
    if (street!.length < 3 && !CAPITAL.test(street!)) continue;
    const name = streetName(street!);
    return isStreet(name) ? { num: null, name, type: null, unit: unit!.toUpperCase() } : null;
  }
  return null;
}

function isStreet(name: string): boolean {
  return !name.split(/[^\p{L}\p{N}\p{M}]+/u).some((word) => NOT_STREET.has(word));
}

function streetName(street: string): string {
  return fold(street)
    .replaceAll('.', '')
    .replace(/(?<![\p{L}\p{N}])(n|s|e|w)(?:orth|outh|ast|est)(?![\p{L}\p{N}])/gu, '$1')
    .replace(/\s+/g, ' ')
    .trim();
}
