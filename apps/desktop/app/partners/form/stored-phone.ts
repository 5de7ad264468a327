// A phone number as applications keep it, "+49 30 123": the country's code, a blank, and the number. The form has a field for each.
import { countryOf, dialCodeOf } from '../../accounts/phone/phone-numbers.ts';
import { COUNTRIES } from '../kit/countries.ts';

export interface Phone {
  /** Whose code stands before the number. */
  country: string;
  number: string;
}

/** For `PhoneField`. */
export const CALLED_COUNTRIES: readonly string[] = COUNTRIES.map(({ code }) => code).filter(dialCodeOf);

/** Nothing when no number was typed. */
export function phoneText({ country, number }: Phone): string {
  const dial = dialCodeOf(country) ?? '';
  const typed = number.trim().replace(/^00/, '+');
  // Some type the code themselves.
  const own = dial && typed.startsWith(dial) ? typed.slice(dial.length).trim() : typed;
  if (!own) return '';
  return own.startsWith('+') ? own : `${dial} ${own}`.trim();
}

/** Several countries share some codes: `country` is kept when its own is there, and else the number tells. */
export function readPhone(stored: string | null | undefined, country: string): Phone {
  const [, dial, number] = /^(\+\d+)\s+(.*)$/.exec(stored?.trim() ?? '') ?? [];
  const likely = [country, dial && countryOf(stored!), ...CALLED_COUNTRIES];
  const owner = dial && likely.find((code) => code && dialCodeOf(code) === dial);
  return owner ? { country: owner, number: number! } : { country, number: stored?.trim() ?? '' };
}
