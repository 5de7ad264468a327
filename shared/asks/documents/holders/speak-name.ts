// A file's name as one says it: "2024-03_Lease_Agreement_FINAL_v2.pdf" is "Lease Agreement".

import { fold } from '#shared/text/fold.ts';
import { EN, VI } from '../../words/lexicons.ts';

const LONGEST = 40;

const words = (text: string): ReadonlySet<string> => new Set(text.split(' '));

/** What people and programs add to a name. */
export const NOISE =
  /^(?:final|copy|ban|sao|scan|scanned|draft|new|latest|edited|signed|v\d{1,3}|ver|version|rev|\(\d{1,3}\)|untitled|unnamed|download|export|tmp|temp|file)$/;
/** Words for times; one at the edge of a name dates it. */
export const MONTH: ReadonlySet<string> = new Set(
  [...EN.months, ...VI.months]
    .flat()
    .map(fold)
    .filter((name) => !name.includes(' '))
    .concat('thang', 'sept', 'at', 'luc', 'um'),
);
/** With these, cameras and messengers name their files. */
export const CAMERA = words(
  'img image dsc dscn dscf dcim pxl mvi mov vid video photo pano burst screenshot screen shot recording whatsapp signal telegram fb received at gopr gx dji snapchat inshot anh chup man hinh',
);

const DATE_WORD = /^\d[\d/-]*$/;
const CODE = /^\p{L}{1,3}-\d+$/u;
const EAST_ASIAN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;

/** The short name to say; nothing for a file whose name says nothing. */
export function speakName(fileName: string): string | undefined {
  const said = fileName
    .slice(0, 400)
    .normalize('NFC')
    .replace(/\.[\p{L}\p{N}]{1,6}$/u, '')
    .replace(/[_.]/g, ' ')
    .replace(/\s[-–—]\s/g, ' ')
    .replace(/(?<=\d)-(?=\d)/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  if (!said) return undefined;
  const isNoise = (word: string): boolean => NOISE.test(fold(word));
  let named = said.split(' ').filter((word) => /^\d+$/.test(word) || !isNoise(word));
  const isEdge = (word: string): boolean => DATE_WORD.test(word) || MONTH.has(fold(word)) || isNoise(word);
  while (named.length > 0 && isEdge(named[0]!)) named = named.slice(1);
  while (named.length > 0 && isEdge(named.at(-1)!)) named = named.slice(0, -1);
  while (named.length > 0 && /^(?:my|your)$/i.test(named[0]!)) named = named.slice(1);
  const name = named.join(' ');
  return isSpeakable(named) && name.length <= LONGEST ? name : undefined;
}

function isSpeakable(named: readonly string[]): boolean {
  const isCamera = (word: string): boolean => CAMERA.has(fold(word));
  const says = (word: string): boolean => /\p{L}{3}/u.test(word);
  if (named.length === 0 || named.every(isCamera)) return false;
  if (isCamera(named[0]!) && named.length <= 2 && !named.slice(1).some(says)) return false;
  if (named.some((word) => word.length >= 12 && /\d/.test(word) && /\p{L}/u.test(word))) return false;
  return named.some((word) => says(word) || CODE.test(word) || EAST_ASIAN.test(word));
}
