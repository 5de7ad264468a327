// What is said of the drives that are plugged in, and of where a found file and its copies lie.
import type { FilePlace, FindRow } from '#shared/asks/records/find-row.ts';
import type { DriveOffer, DriveReading } from '#shared/teammate/records/drive-facts.ts';
import type { Translate } from '../../../core/words/translate.ts';

export interface OfferWords {
  line: string;
  /** Others are plugged in, too. */
  more?: string;
  always: string;
  note?: string;
}

/**
 * `more` counts the drives besides this one: 0 leaves the key out, 1 takes the singular wording,
 * and from 2 on the number is handed over as a string. `note` is likewise absent, not empty, for a
 * drive that isn't encrypted.
 */
export function offerWords(t: Translate, { name, card, encrypted }: DriveOffer, more = 0): OfferWords {
  return {
    line: t(card ? 'teammate.drives.offerCard' : 'teammate.drives.offer', { drive: name }),
    ...(more > 0 && {
      more:
        more === 1
          ? t('teammate.drives.moreConnected_one')
          : t('teammate.drives.moreConnected', { n: String(more) }),
    }),
    always: t(card ? 'teammate.drives.alwaysCards' : 'teammate.drives.always'),
    ...(encrypted && { note: t('teammate.drives.offerEncrypted') }),
  };
}

/** Null when none is locked. */
export function lockedWords(t: Translate, drives: readonly unknown[] = [], locale = 'en'): string | null {
  // Unusable entries go before the counting, so a list of one name and one null takes the wording
  // for a single drive.
  const names = namesIn(drives);
  if (names.length === 0) return null;
  if (names.length === 1) return t('teammate.drives.locked', { drive: names[0]! });
  return t('teammate.drives.lockedMany', { drives: listed(names, locale) });
}

/** Null when none came back. */
export function backWords(t: Translate, drives: readonly unknown[] = [], locale = 'en'): string | null {
  const names = namesIn(drives);
  if (names.length === 0) return null;
  if (names.length === 1) return t('teammate.drives.back', { drive: names[0]! });
  return t('teammate.drives.backMany', { drives: listed(names, locale) });
}

/**
 * A pause outranks the time left: a drive that is paused as busy with 2 minutes to go is only
 * called busy. Without an estimate, just the drive is named.
 */
export function readingWords(t: Translate, { drive, leftMin, paused }: DriveReading): string {
  if (paused === 'busy') return t('teammate.drives.pausedBusy', { drive });
  if (paused === 'asleep') return t('teammate.drives.pausedAsleep', { drive });
  if (leftMin === undefined) return t('teammate.drives.reading', { drive });
  // Zero shares the wording of one minute, so that nobody reads of 0 minutes left.
  return leftMin <= 1
    ? t('teammate.drives.readingLeft1', { drive })
    : t('teammate.drives.readingLeft', { drive, n: leftMin });
}

/** Where the chosen file lies. */
export function whichWords(t: Translate, row: FindRow | null | undefined): string | null {
  if (!row) return null;
  // Copies come first: from two on, they are listed and the row's own `drive` isn't looked at. A
  // single copy makes no list, and the row's own facts decide.
  const places = placesList(t, row.copiesOn);
  if (places) return t('teammate.drives.whichMany', { places });
  const { drive, away } = row;
  if (!drive) return t('teammate.drives.whichComputer');
  return t(away ? 'teammate.drives.whichAway' : 'teammate.drives.whichHere', { drive });
}

/** The note of a row, unless its folder says as much. */
export function placeWords(t: Translate, { drive, away, folder, copiesOn = [] }: FindRow): string | null {
  const [first, ...others] = copiesOn;
  // The folder already shows the first copy's drive, so only the others are named: folder "STICK"
  // with copies on STICK and the computer speaks of the computer alone.
  if (first?.drive && others.length > 0 && namesDrive(folder, first.drive)) {
    return t('teammate.drives.alsoOn', { places: joined(t, others) });
  }
  const places = placesList(t, copiesOn);
  if (places) return t('teammate.drives.onPlaces', { places });
  // No note for a file on the computer's own disk, on a drive that is away, or in a folder that
  // names the drive.
  return !drive || away || namesDrive(folder, drive) ? null : t('teammate.drives.onDrive', { drive });
}

/** Null unless there are several. */
export function placesList(t: Translate, copiesOn: readonly FilePlace[] = []): string | null {
  return copiesOn.length > 1 ? joined(t, copiesOn) : null;
}

/**
 * A place without a drive is the computer itself.
 */
export function placeName(t: Translate, { drive, away }: FilePlace): string {
  if (!drive) return t('teammate.drives.thisComputer');
  return away ? t('teammate.drives.awayPlace', { drive }) : drive;
}

function joined(t: Translate, places: readonly FilePlace[]): string {
  // At most two places are named and the rest are counted: four places give the first two and n =
  // 2.
  const [a = '', b = ''] = places.map((place) => placeName(t, place));
  if (places.length < 2) return a;
  return places.length === 2
    ? t('teammate.drives.places2', { a, b })
    : t('teammate.drives.places3', { a, b, n: places.length - 2 });
}

/** The folder begins with the drive's name, as a drive that is searched whole does. */
function namesDrive(folder: string | undefined, drive: string): boolean {
  // Whole path segments are compared, so "STICK2/Papers" doesn't name STICK. A row without a
  // folder names no drive.
  return folder?.split('/').includes(drive) ?? false;
}

function namesIn(drives: readonly unknown[]): string[] {
  // The lists are typed as unknown, so the guard both drops what is no usable name and narrows the
  // type for the wordings.
  return drives.filter((name): name is string => typeof name === 'string' && name !== '');
}

function listed(names: string[], locale: string): string {
  try {
    return new Intl.ListFormat(locale, { type: 'conjunction' }).format(names);
  } catch {
    // Intl throws on a malformed locale; the names are then joined with commas, without an "and".
    return names.join(', ');
  }
}
