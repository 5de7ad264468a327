// The lines at the foot of passports, visas and identity cards that machines read (ICAO Doc 9303), also where a picture
// of them was read badly.

import { mrzDigit } from '../../documents/machine-zone.ts';

const MOST_LINES = 4000;
const NAME_LINE = /^[PIACV][A-Z<][A-Z<]{3}[A-Z<]{1,39}<<?[A-Z<]*$/;
const TWO_LINE_SECOND = /^[A-Z0-9<]{9}[\dOI<][A-Z<]{3}/;
const CARD_FIRST = /^[IAC][A-Z<][A-Z<]{3}([A-Z0-9<]{9})(\d)/;

export function hasMrz(text: string): boolean {
  const lines = text.split('\n', MOST_LINES);
  return lines.some(isZoneLine) || blurredZone(text);
}

function isZoneLine(line: string): boolean {
  if (line.length < 24 || line.length > 90 || /[a-z]{3}/.test(line)) return false;
  const zone = mrzLine(line).replace(/[.,:'`|_-]/g, '');
  if (zone.length < 26 || !/^[A-Z0-9<]+$/.test(zone)) return false;
  if (zone.includes('<<') && NAME_LINE.test(zone)) return true;
  if (
    TWO_LINE_SECOND.test(zone) &&
    /[MFX<]/.test(zone[20]!) &&
    (dateAndCheck(zone, 13) || dateAndCheck(zone, 21))
  ) {
    return true;
  }
  if (dateAndCheck(zone, 0) && /[MFX<]/.test(zone[7]!) && dateAndCheck(zone, 8)) return true;
  const card = CARD_FIRST.exec(zone);
  if (card && zone.includes('<<<') && mrzDigit(card[1]!) === Number(card[2])) return true;
  const isWhole = zone.length >= 28 && zone.includes('<<<<') && !/\s/.test(line.trim());
  return isWhole && zone.replaceAll('<', '').length >= 12;
}

/** Marks that are read for the filler "<". */
const FILLERS = /[«‹〈《≪く＜]/g;

/** The line in capitals, digits and fillers, without the spaces that were read into it. */
function mrzLine(line: string): string {
  return line.replace(FILLERS, '<').normalize('NFKC').replace(/\s+/g, '').toUpperCase();
}

/** A zone of which only parts can be read, or that was partly hidden. */
export function blurredZone(text: string): boolean {
  if (!/[<«‹〈《≪く＜]/.test(text)) return false;
  for (const [run] of text.matchAll(/\S{28,60}/g)) {
    if (!/[<«‹〈《≪く＜]/.test(run)) continue;
    const zone = run.normalize('NFKC').replace(FILLERS, '<');
    const fillers = (zone.match(/<{2,}/g) ?? []).join('').length;
    const small = (zone.match(/[a-z]/g) ?? []).length;
    const isZone =
      fillers >= 3 &&
      (zone.match(/[A-Z0-9•]/g) ?? []).length >= 10 &&
      small <= zone.length / 10 &&
      !/["'=;(){}]/.test(zone);
    if (isZone) return true;
  }
  return false;
}

/** A date, YYMMDD, and its check digit. */
function dateAndCheck(zone: string, at: number): boolean {
  const date = zone.slice(at, at + 6);
  if (!/^\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])$/.test(date)) return false;
  return mrzDigit(date) === Number(zone[at + 6]);
}
