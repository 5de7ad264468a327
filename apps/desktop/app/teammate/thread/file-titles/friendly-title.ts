// What a file is to people: "Lease, Mar 2024" in place of "LEASE_2024-03_final(2).pdf".
import { documentPeriods } from '#shared/asks/documents/periods.ts';
import { familyById } from '#shared/asks/families/all-families.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { Lru } from '#shared/asks/text/lru.ts';
import type { OfferCandidate, Period } from '#shared/teammate/records/offers.ts';

export interface FriendlyTitle {
  /** The text for its kind of paper. */
  familyKey: string | null;
  /** Its name without the ending. */
  bare: string;
  period: Period | null;
}

/** Rows are drawn again with every event. */
const NAMES_KEPT = 2000;
const families = new Lru<string, string | null>(NAMES_KEPT);
const periods = new Lru<string, Period | null>(NAMES_KEPT);

/** `parse: false` reads no names: that is slow until the readers are warm. */
export function friendlyTitle(
  { name, checks }: Pick<OfferCandidate, 'name' | 'checks'>,
  { parse = true }: { parse?: boolean } = {},
): FriendlyTitle {
  const family = parse ? familyOfName(name) : null;
  const found = checks?.find(({ k }) => k === 'period')?.found;
  const isKnown = found && (found.month || found.quarter || found.year);
  return {
    familyKey: family && `teammate.thread.kind.${family}`,
    bare: bareName(name),
    period: isKnown ? { ...found } : parse ? periodOfName(name) : null,
  };
}

/** The kind of paper that a file's name speaks of. */
export function familyOfName(name: string): string | null {
  const kept = families.get(name);
  if (kept !== undefined) return kept;
  const words = bareName(name)
    .replace(/[_\-–—.+]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  if (!words) return null;
  try {
    const family = matchFamilies(words)[0]?.family;
    const known = family && familyById(family) ? family : null;
    families.set(name, known);
    return known;
  } catch {
    return null;
  }
}

/** The time for which a file is, by its name. */
export function periodOfName(name: string): Period | null {
  const kept = periods.get(name);
  if (kept !== undefined) return kept;
  const period = readPeriod(name);
  periods.set(name, period);
  return period;
}

/** "Mar 2024", "March", "Q2 2024" or "2024"; empty for no period. */
export function periodLabel(period: Period | null | undefined, locale = 'en'): string {
  const { year, month, quarter } = period ?? {};
  if (month) {
    try {
      return monthFormat(locale, Boolean(year)).format(Date.UTC(year ?? 2000, month - 1, 15));
    } catch {
      // The year still says something.
    }
  }
  if (quarter) return year ? `Q${quarter} ${year}` : `Q${quarter}`;
  return year ? String(year) : '';
}

/** Making one takes longer than a hundred uses of it. */
const monthFormats = new Map<string, Intl.DateTimeFormat>();

function monthFormat(locale: string, withYear: boolean): Intl.DateTimeFormat {
  const key = `${locale} ${withYear}`;
  const known = monthFormats.get(key);
  if (known) return known;
  const format = new Intl.DateTimeFormat(locale, {
    month: withYear ? 'short' : 'long',
    ...(withYear && { year: 'numeric' }),
    timeZone: 'UTC',
  });
  monthFormats.set(key, format);
  return format;
}

function bareName(name: string): string {
  return name.replace(/(?<=.)\.[\p{L}\p{N}]{1,6}$/u, '');
}

function readPeriod(name: string): Period | null {
  try {
    const read = documentPeriods({ name });
    const {
      month,
      quarter,
      year: own,
    } = read.periods.find((period) => period.month || period.quarter) ?? read.periods[0] ?? {};
    const year = own ?? (read.years.length === 1 ? read.years[0] : undefined);
    const said = { ...(year && { year }), ...(month && { month }), ...(quarter && { quarter }) };
    return Object.keys(said).length ? said : null;
  } catch {
    return null;
  }
}
