// Countries by their names in a language.

import { toBcp47 } from './locales.ts';

export interface Country {
  /** Two capital letters. */
  code: string;
  name: string;
}

/** Those that a person can name as theirs. */
export const COUNTRY_CODES: readonly string[] =
  `AD AE AF AG AL AM AO AR AT AU AZ BA BB BD BE BF BG BH BI BJ BN BO BR BS BT BW BY BZ CA CD CF CG CH CI CL CM
CN CO CR CU CV CY CZ DE DJ DK DM DO DZ EC EE EG ER ES ET FI FJ FM FR GA GB GD GE GH GM GN GQ GR GT GW GY HK HN HR HT HU ID
IE IL IN IQ IR IS IT JM JO JP KE KG KH KI KM KN KP KR KW KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MG MH MK ML MM MN
MO MR MT MU MV MW MX MY MZ NA NE NG NI NL NO NP NR NZ OM PA PE PG PH PK PL PR PS PT PW PY QA RO RS RU RW SA SB SC SD SE SG
SI SK SL SM SN SO SR SS ST SV SY SZ TD TG TH TJ TL TM TN TO TR TT TV TW TZ UA UG US UY UZ VA VC VE VN VU WS XK YE ZA ZM ZW`.split(
    /\s+/,
  );

/** In the order of that language. */
export function countriesIn(locale: string, codes = COUNTRY_CODES): Country[] {
  const nameOf = countryNames(locale);
  const { compare } = new Intl.Collator(toBcp47(locale));
  return codes
    .map((code) => ({ code, name: nameOf(code) }))
    .sort((one, other) => compare(one.name, other.name));
}

/** Gives the name of a country; the code itself where nobody knows one. */
export function countryNames(locale: string): (code: string) => string {
  const names = new Intl.DisplayNames([toBcp47(locale), 'en'], { type: 'region' });
  return (code) => {
    try {
      return names.of(code) || code;
    } catch {
      return code;
    }
  };
}
