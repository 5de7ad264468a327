// The ways in which people tell their files apart, and where a row stands in each.

import type { FindRow } from '../records/find-row.ts';
import { DAY } from '../time/windows.ts';
import { kindOf, screenOf } from './row-kinds.ts';

export type Facet = 'kind' | 'screen' | 'scene' | 'people' | 'when' | 'place' | 'whose';

const SCENES: readonly [scene: string, words: RegExp][] = [
  ['beach', tags('beach|sea|ocean|sand|coast|shore|wave|surf|island|biển|bãi biển')],
  ['food', tags('food|meal|dish|drink|cake|dessert|restaurant|breakfast|lunch|dinner|fruit|món ăn|đồ ăn')],
  ['animal', tags('animal|dog|cat|bird|horse|pet|fish|chó|mèo')],
  [
    'nature',
    tags('nature|mountain|forest|lake|river|tree|park|field|flower|garden|snow|sunset|hiking|núi|rừng|hoa'),
  ],
  ['city', tags('city|street|building|architecture|skyline|bridge|traffic|car|shop|station|phố|đường phố')],
  ['home', tags('home|house|indoor|room|kitchen|bedroom|sofa|furniture|desk|office|nhà|phòng')],
];

/** A row's value for a facet, or null where nobody knows it. */
export function facetValue(row: FindRow, facet: Facet, now: number): string | null {
  switch (facet) {
    case 'kind':
      return kindOf(row);
    case 'screen':
      return screenOf(row);
    case 'scene':
      return sceneOf(row);
    case 'people':
      return peopleOf(row);
    case 'when':
      return whenOf(row, now);
    case 'place':
      return placeOf(row);
    default:
      return null;
  }
}

/** Where a photo or video was taken, by what is seen on it. */
export function sceneOf(row: FindRow): string | null {
  const kind = kindOf(row);
  if (kind !== 'photo' && kind !== 'video') return null;
  const seen = (row.look?.tags ?? []).join(', ');
  return SCENES.find(([, words]) => words.test(seen))?.[0] ?? null;
}

/** How many people are seen. */
export function peopleOf({ look }: FindRow): string | null {
  if (!look?.people) return null;
  return ['none', 'one', 'two'][look.people.length] ?? 'group';
}

/** How long ago it was taken or changed. */
export function whenOf(row: FindRow, now: number): string | null {
  const at = Date.parse(row.look?.takenAt ?? row.shotAt ?? row.av?.takenAt ?? row.modifiedAt ?? '');
  if (Number.isNaN(at)) return null;
  const days = (now - at) / DAY;
  if (days < 7) return 'week';
  if (days < 31) return 'month';
  return days < 366 ? 'year' : 'older';
}

/** The name of the place, as the file has it. */
export function placeOf({ av }: FindRow): string | null {
  return av?.place?.trim() || null;
}

function tags(words: string): RegExp {
  return new RegExp(`(?<!\\p{L})(?:${words})(?:s|es)?(?!\\p{L})`, 'iu');
}
