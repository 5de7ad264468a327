// International bank account numbers (ISO 13616).

/** How long a number is in each country that gives them out: those of the registry, then those that use them without. */
export const IBAN_LENGTHS: ReadonlyMap<string, number> = new Map(
  (
    'AD24 AE23 AL28 AT20 AZ28 BA20 BE16 BG22 BH22 BI27 BR29 BY28 CH21 CR22 CY28 CZ24 DE22 DJ27 DK18 DO28 EE20 EG29 ' +
    'ES24 FI18 FK18 FO18 FR27 GB22 GE22 GI23 GL18 GR27 GT28 HN28 HR21 HU28 IE22 IL23 IQ23 IS26 IT27 JO30 KW30 KZ20 ' +
    'LB28 LC32 LI21 LT20 LU20 LV21 LY25 MC27 MD24 ME22 MK19 MN20 MR27 MT31 MU30 NI28 NL18 NO15 OM23 PK24 PL28 PS29 ' +
    'PT25 QA29 RO24 RS22 RU33 SA24 SC31 SD18 SE24 SI19 SK24 SM27 SO23 ST25 SV28 TL23 TN24 TR26 UA29 VA22 VG24 XK20 ' +
    'AO25 BF28 BJ28 CF27 CG27 CI28 CM27 CV25 DZ26 GA27 GQ27 GW25 IR26 KM27 MA28 MG27 ML28 MZ25 NE28 SN28 TD27 TG28'
  )
    .split(' ')
    .map((entry) => [entry.slice(0, 2), Number(entry.slice(2))]),
);

/** Groups may be written apart. */
export function ibanValid(text: string): boolean {
  const number = text.replace(/[\s-]+/g, '').toUpperCase();
  if (number.length !== IBAN_LENGTHS.get(number.slice(0, 2)) || !/^[A-Z]{2}\d{2}[A-Z0-9]+$/.test(number)) {
    return false;
  }
  let remainder = 0;
  for (const character of number.slice(4) + number.slice(0, 4)) {
    const value = Number.parseInt(character, 36);
    remainder = (remainder * (value < 10 ? 10 : 100) + value) % 97;
  }
  return remainder === 1;
}

/** The country with which a number may begin, and its first digits. */
export const IBAN_START = /(?<![A-Za-z0-9])[A-Za-z]{2}\d{2}/g;

/**
 * Where the number ends that begins at `start`, groups written apart by a space or a hyphen; nothing where none is
 * there. Whether something is glued to its end is for the caller to judge.
 */
export function ibanEnd(text: string, start: number): number | undefined {
  const length = IBAN_LENGTHS.get(text.slice(start, start + 2).toUpperCase());
  if (!length) return undefined;
  let number = '';
  let at = start;
  for (; at < text.length && number.length < length; at++) {
    if (isPlain(text[at])) number += text[at];
    else if (!/[ \u00a0-]/.test(text[at]!) || !isPlain(text[at - 1]) || !isPlain(text[at + 1]))
      return undefined;
  }
  return number.length === length && ibanValid(number) ? at : undefined;
}

/** Every number that is written by itself. */
export function* ibansIn(text: string): Generator<[start: number, end: number]> {
  for (const { index } of text.matchAll(IBAN_START)) {
    const end = ibanEnd(text, index);
    if (end !== undefined && !isPlain(text[end])) yield [index, end];
  }
}

const PLAIN = new Set('ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789');

function isPlain(character: string | undefined): boolean {
  return character !== undefined && PLAIN.has(character);
}
