// Pictures and films of the person that are found by what they show, in the scenario in which searches know that.
import type { FindRow } from '#shared/asks/records/find-row.ts';

const DAY_MS = 24 * 3600_000;

/** By the refs for which the demo can draw them. Those with a length are films. */
const SHOWN: readonly [ref: string, name: string, days: number, tags: string, durS?: number][] = [
  ['v-picnic', 'IMG_3101.HEIC', 40, 'picnic friends meadow blanket blue'],
  ['v-picnic2', 'IMG_3144.HEIC', 71, 'picnic friends meadow blanket red'],
  ['v-lake1', 'IMG_2987.HEIC', 96, 'lake mountains friends standing'],
  ['v-lake2', 'IMG_2990.HEIC', 97, 'lake mountains friends'],
  ['v-beach', 'IMG_2711.HEIC', 150, 'beach sea sand friends sun'],
  ['v-beach2', 'IMG_2734.HEIC', 152, 'beach sea sand sun'],
  ['v-dinner', 'IMG_3302.HEIC', 18, 'restaurant dinner table lamps friends'],
  ['v-gym1', 'IMG_3350.MOV', 9, 'gym barbell lifting weights', 21],
  ['v-gym2', 'IMG_3351.MOV', 10, 'gym barbell lifting weights', 34],
  ['v-gymp', 'IMG_3352.HEIC', 9, 'gym barbell rack'],
  ['v-gymp2', 'IMG_3353.HEIC', 10, 'gym barbell rack'],
  ['v-run', 'IMG_3290.HEIC', 24, 'running street evening runners'],
  ['s-cad1', 'Screenshot layout 1.png', 5, 'screen layout drawing lines colours'],
  ['s-cad2', 'Screenshot layout 2.png', 6, 'screen layout drawing lines colours'],
  ['s-cad3', 'Screenshot layout 3.png', 30, 'screen layout drawing lines colours'],
  ['s-code1', 'Screenshot code 1.png', 3, 'screen code editor dark'],
  ['s-code2', 'Screenshot code 2.png', 12, 'screen code editor dark'],
  ['s-web1', 'Screenshot page 1.png', 4, 'screen web page headline'],
  ['s-web2', 'Screenshot page 2.png', 8, 'screen web page headline'],
];

/**
 * Dates count back from `now`. sampleRows passes the start of the world, so the ages stay the same
 * however long the demo runs. The rows have no snippet, so the reasons shown for a hit come from
 * the name and the tags alone.
 */
export function visualRows(now: number): FindRow[] {
  // The length decides all that sets films apart. v-gym1, with 21 seconds, becomes a video of
  // 39,900,000 bytes whose moment lies a third of the way in, at 7 seconds; for v-gym2, 34 / 3 is
  // rounded to 11. A row without a length is an image of fixed size and has neither durS nor a
  // moment. The start of the name chooses the folder, so a new row should begin with IMG or
  // Screenshot: any other name lands in Pictures/Screenshots without being marked as a screenshot.
  return SHOWN.map(([ref, name, days, tags, durS]) => ({
    ref,
    name,
    folder: name.startsWith('IMG') ? 'Pictures/Camera' : 'Pictures/Screenshots',
    kind: durS ? 'video' : 'image',
    sizeBytes: durS ? durS * 1_900_000 : 2_100_000,
    modifiedAt: new Date(now - days * DAY_MS).toISOString(),
    score: 0.8,
    look: { tags: tags.split(' '), ...(durS && { moment: { atS: Math.round(durS / 3) } }) },
    ...(durS && { durS }),
    ...(name.startsWith('Screenshot') && { screenshot: true }),
  }));
}
