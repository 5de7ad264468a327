// Phone numbers as people write them, and as they are sent. The rules of all countries are large: this file is loaded with
// the first field for a number.
import {
  AsYouType,
  type CountryCode,
  getCountryCallingCode,
  isSupportedCountry,
  parsePhoneNumberFromString,
} from 'libphonenumber-js/min';
import { countryNames } from '../../core/words/countries.ts';

export interface CountryOption {
  /** Two capital letters. */
  code: string;
  name: string;
  /** Its flag, its name and its calling code. */
  label: string;
}

/** By name, in the order of that language. A country that can't be called is left out. */
export function countryOptions(codes: readonly string[], locale: string): CountryOption[] {
  const nameOf = countryNames(locale);
  return codes
    .flatMap((code) => {
      const dial = dialCodeOf(code);
      const name = nameOf(code);
      return dial ? [{ code, name, label: `${flagOf(code)} ${name} ${dial}` }] : [];
    })
    .sort((one, other) => one.name.localeCompare(other.name, locale));
}

/** "+49" for "DE". */
export function dialCodeOf(country: string): string | null {
  return isSupportedCountry(country) ? `+${getCountryCallingCode(country)}` : null;
}

/** Of a whole number in its international form. */
export function countryOf(number: string): string | null {
  return parsePhoneNumberFromString(number)?.country ?? null;
}

/** "+44 7700 900102" */
export function inInternationalForm(number: string): string {
  return parsePhoneNumberFromString(number)?.formatInternational() ?? number;
}

export function flagOf(country: string): string {
  return country.replace(/[A-Z]/g, (letter) => String.fromCodePoint(0x1f1e6 + letter.charCodeAt(0) - 65));
}

/** What was typed so far, written the way that the country does. */
export function formatAsTyped(typed: string, country: string): string {
  return new AsYouType(country as CountryCode).input(typed);
}

/** "+49…" is a number of Germany, whichever country was chosen before, if it is one of these. */
export function countryAfterTyping(typed: string, country: string, allowed: readonly string[]): string {
  if (!/^\s*(\+|00)\d/.test(typed)) return country;
  const number = new AsYouType();
  number.input(typed.replace(/^\s*00/, '+'));
  const named = number.getCountry();
  if (named && allowed.includes(named)) return named;
  const dial = `+${number.getCallingCode()}`;
  // Several countries share some codes.
  return [country, ...allowed].find((code) => dialCodeOf(code) === dial) ?? country;
}

/** Null unless it is a whole number with that country's code: "+33 …" is none of Germany's, and Jersey shares the United Kingdom's. */
export function e164If(typed: string, country: string): string | null {
  const number = parsePhoneNumberFromString(typed, country as CountryCode);
  return number?.isValid() && `+${number.countryCallingCode}` === dialCodeOf(country) ? number.number : null;
}
