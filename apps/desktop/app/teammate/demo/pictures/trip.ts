// A week on the Lofoten islands: four photos and a film, as a search over one's own files finds them.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { assets } from '../samples/assets.ts';

const PLACE = 'Lofoten';
const SNIPPET = 'A week on the Lofoten islands';
const BEGAN = Date.parse('2025-03-08T14:00:00Z');
const DAY_MS = 24 * 3600_000;
const DAYS = 7;

/** In the order in which they were taken. */
const TAKEN = [
  { shows: 'fjord', picture: 'm-trip-05.webp' },
  { shows: 'beach', picture: 'm-trip-09.webp' },
  { shows: 'snow', picture: 'm-trip-12.webp' },
  { shows: 'water', picture: 'ph-film-still.webp', isFilm: true },
  { shows: 'evening', picture: 'm-trip-13.webp' },
] as const satisfies readonly { shows: string; picture: string; isFilm?: true }[];

export function tripRows(): FindRow[] {
  return TAKEN.map((taken, at) => {
    const isFilm = 'isFilm' in taken;
    return {
      ref: `m-pr-${at}`,
      name: `IMG_${5100 + at}.${isFilm ? 'MOV' : 'HEIC'}`,
      folder: `Pictures/${PLACE}`,
      kind: isFilm ? 'video' : 'image',
      sizeBytes: isFilm ? 24_000_000 : 4_550_000 + ((at * 7919) % 900_000),
      modifiedAt: new Date(BEGAN + Math.round((at / (TAKEN.length - 1)) * DAYS * DAY_MS)).toISOString(),
      snippet: SNIPPET,
      score: 1 - at / 200,
      sensitive: [],
      why: [{ k: 'shows', labels: [taken.shows, PLACE], sure: true }],
      ...(isFilm && { look: { moment: { atS: 24 } } }),
    };
  });
}

/** The address of the photo, or of a picture of the film. Undefined for a ref that isn't of the trip. */
export function tripThumb(ref: string): string | undefined {
  const at = /^m-pr-(\d)$/.exec(ref)?.[1];
  return at && TAKEN[Number(at)] && assets[TAKEN[Number(at)]!.picture];
}

/** Pages that say what was asked for without showing it: a picture is meant, and they aren't pictures. */
export function mockVisualDecoys(startedAt: number): FindRow[] {
  const page = (ref: string, name: string, snippet: string): FindRow => ({
    ref,
    name,
    folder: 'Downloads/Data export',
    kind: 'text',
    sizeBytes: 40_000,
    modifiedAt: new Date(startedAt - 20 * DAY_MS).toISOString(),
    snippet,
    score: 0.5,
    sensitive: [],
  });
  return [
    page(
      'x-vw',
      'watch-history.html',
      'Watched: picnic with friends by the lake; gym, lifting a barbell; dinner; run',
    ),
    page(
      'x-lp',
      'saved-items.html',
      'Saved: picnic blanket, beach towel, gym bag, running shoes, screen for code and CAD',
    ),
  ];
}
