// What all sheets have in common in the address: how far they look back, who is counted, and the one country, if any. It stays
// when another sheet is opened.
import { GEN_PEOPLE, GEN_RANGES, type People, USUAL_DAYS } from '#shared/service/admin/analytics/window.ts';
import { enumCodec, idCodec, type UrlCodec, useUrlState } from '../../requests/url-state.ts';

/** These keys stay, all others are a sheet's own. */
export const SHARED_KEYS: readonly string[] = ['days', 'people', 'country'];

const daysCodec: UrlCodec<number> = {
  read: (text) => GEN_RANGES.find((days) => String(days) === text) ?? USUAL_DAYS,
  write: (days) => (days === USUAL_DAYS ? null : String(days)),
};
const peopleCodec = enumCodec(GEN_PEOPLE, 'real');
const PUSH = { push: true };

export interface SheetAddress {
  days: number;
  setDays(days: number): void;
  people: People;
  setPeople(people: People): void;
  /** A region's code, or "?" for people without one; null for all. */
  country: string | null;
  /** The one that is chosen already is left. */
  pickCountry(country: string): void;
  /** For the request. */
  query: string;
}

export function useSheetAddress(): SheetAddress {
  const [days, setDays] = useUrlState('days', daysCodec);
  const [people, setPeople] = useUrlState('people', peopleCodec);
  const [country, setCountry] = useUrlState('country', idCodec, PUSH);
  const query = new URLSearchParams({ days: String(days), people, ...(country && { country }) });
  return {
    days,
    setDays,
    people,
    setPeople,
    country,
    pickCountry: (next) => setCountry(next === country || !next ? null : next),
    query: query.toString(),
  };
}
