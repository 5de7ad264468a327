// The drives among the results, and the choice of one of them.
import { useMemo, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';

/** A drive's name; null for the computer's own disk. */
export type Place = string | null;

export interface DriveChips {
  rows: readonly FindRow[];
  places: Place[];
  /** Undefined for all. */
  picked: Place | undefined;
  pick(place: Place | undefined): void;
}

/** The computer first, then in the order in which the results name them. */
export function drivePlaces(rows: readonly FindRow[]): Place[] {
  const places = new Set(rows.flatMap(placesOf));
  return places.delete(null) ? [null, ...places] : [...places];
}

/** Those of which a copy lies there. */
export function onPlace(rows: readonly FindRow[], place: Place): FindRow[] {
  return rows.filter((row) => placesOf(row).includes(place));
}

export function useDriveChips(rows: readonly FindRow[], q: string): DriveChips {
  const [pick, setPick] = useState<{ q: string; place: Place } | null>(null);
  const places = useMemo(() => drivePlaces(rows), [rows]);
  const picked = pick?.q === q && places.includes(pick.place) ? pick.place : undefined;
  const shown = useMemo(() => (picked === undefined ? rows : onPlace(rows, picked)), [rows, picked]);
  return {
    rows: shown,
    places,
    picked,
    pick: (place) => setPick(place === undefined || place === picked ? null : { q, place }),
  };
}

function placesOf({ drive = null, copiesOn = [] }: FindRow): Place[] {
  return [drive, ...copiesOn.map((copy) => copy.drive ?? null)];
}
