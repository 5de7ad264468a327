// Countries as the statistics name them, by their codes.

/** Of what has no country on record, or was counted before countries were. */
export const UNKNOWN_COUNTRIES: ReadonlySet<string> = new Set(['?', 'unknown', '', '(before capture)']);

const OWN_NAMES = new Map([
  ['?', 'Unknown'],
  ['(before capture)', 'Before capture'],
]);

export const isRegionCode = (code: string): boolean => /^[A-Z]{2}$/.test(code);

let regionNames: Intl.DisplayNames | null | undefined;

/** In English. A code that names no region is given back as it is. */
export function countryName(code: string): string {
  if (!isRegionCode(code)) return OWN_NAMES.get(code) ?? code;
  try {
    regionNames ??= new Intl.DisplayNames('en', { type: 'region', fallback: 'none' });
    return regionNames.of(code) ?? code;
  } catch {
    return code;
  }
}

const FIRST_FLAG_LETTER = 0x1f1e6;

/** Two flag letters; nothing for what isn't a region. */
export function countryFlag(code: string): string {
  if (!isRegionCode(code)) return '';
  return [...code]
    .map((letter) => String.fromCodePoint(FIRST_FLAG_LETTER + letter.charCodeAt(0) - 65))
    .join('');
}

/** "🇩🇪 Germany" */
export const flaggedName = (code: string): string => `${countryFlag(code)} ${countryName(code)}`.trimStart();
