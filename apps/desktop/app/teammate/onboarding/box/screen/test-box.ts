// Files that exist only here, in a box that has read them all: for tests of its screen.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { withMockBox } from '../../../demo/box/with-mock-box.ts';
import type { BoxEntry } from '../../../demo/samples/box-entries.ts';
import type { BoxMine } from './feed.ts';

/**
 * The order counts: sampleBox takes the five apart by place.
 */
type Sample = [kind: BoxEntry['kind'], folder: string, name: string, why: BoxEntry['why'], seen: string];

/**
 * Twelve files of different kinds and reasons, repeated by sampleBox when more are wanted.
 */
const SAMPLES: Sample[] = [
  [
    'doc',
    'Documents/Flat',
    'Lease Marina Street 14.pdf',
    'content',
    'The tenant may keep one cat in the flat on the second floor.',
  ],
  ['picture', 'Pictures/Summer', 'IMG_2041.jpg', 'shows', 'harbour, sailing boat, sunset'],
  [
    'doc',
    'Documents/Invoices',
    'Invoice 2024-117.pdf',
    'content',
    'Two days of drawing plans for the boathouse, 1,240 euros.',
  ],
  ['video', 'Films', 'First steps.mp4', 'shows', 'garden, child walking, grandmother'],
  [
    'doc',
    'Documents/Letters',
    'To the school.docx',
    'content',
    'Nora will miss the swimming lesson because of her ear.',
  ],
  ['picture', 'Scans', 'Scan 0012.png', 'image-text', 'Guarantee for the washing machine until March 2027'],
  [
    'doc',
    'Documents/Recipes',
    'Plum cake.docx',
    'content',
    'Let the dough rest for an hour before the plums go on it.',
  ],
  [
    'doc',
    'Documents/Work',
    'Minutes 12 May.docx',
    'content',
    'The new timetable begins in September; Ben asks the drivers.',
  ],
  ['picture', 'Pictures/Nora', 'IMG_1877.jpg', 'shows', 'birthday cake, candles, table'],
  ['doc', 'Documents/Car', 'Insurance 2025.pdf', 'content', 'The excess for damage by hail is 150 euros.'],
  ['video', 'Films', 'Regatta.mp4', 'shows', 'boats, wind, orange buoy'],
  [
    'doc',
    'Documents/Garden',
    'What to plant.xlsx',
    'content',
    'Beans after the last frost, garlic in October.',
  ],
];

const TINTS = ['#7fb6ae', '#d9a441', '#8aa4c8', '#c98a7a', '#94b07a', '#b79ac4'];
/**
 * Has one method, which answers null; the cast hides that the rest of the host is absent.
 */
const NOTHING = { thumbnail: async () => null } as unknown as MineHost;

/** Every ninth file is private. */
export function sampleBox(count = 24): BoxMine {
  // The ids are "f" and the running number, and picture reads that number back out of them.
  const entries = Array.from({ length: count }, (_, n): BoxEntry => {
    // Starts over after the last sample, so the count may be as large as a test likes.
    const [kind, folder, name, why, seen] = SAMPLES[n % SAMPLES.length]!;
    const round = Math.floor(n / SAMPLES.length);
    // From the second round on, a number goes in before the ending so that names stay distinct:
    // file 18 is sample 6 again and is called "Plum cake 2.docx".
    const called = round ? name.replace(/(?=\.\w+$)/, ` ${round + 1}`) : name;
    return { id: `f${n}`, kind, folder, name: called, why, seen, terms: '' };
  });
  // Counted from 0, so a box of 24 has f8 and f17. flatMap drops the empty lists and keeps each id
  // whole, as it does not take strings apart.
  const flagged = new Set(entries.flatMap(({ id }, n) => (n % 9 === 8 ? id : [])));
  // read hands out the full list from the start.
  const box = { entries, flagged, home: '/home/ada', read: () => entries, picture };
  return withMockBox(NOTHING, box) as BoxMine;
}

/** Texts have none but their first page; a film's changes by the second. */
async function picture({ kind, name, seen, id }: BoxEntry, size: string, atS = 0): Promise<string | null> {
  // Each size but the tile is drawn large.
  const side = size === 'tile' ? 160 : 640;
  if (name.endsWith('.docx')) return null;
  // The same file has the same colour each time: f1 with the 12 letters of "IMG_2041.jpg" gives
  // 13, and 13 % 6 picks the second tint.
  const tint = TINTS[(Number(id.slice(1)) + name.length) % TINTS.length]!;
  // Moves the sun 7 units to the right for each second, so frames of one film can be told apart:
  // second 0 has it at 30, second 10 at 100.
  const sun = 30 + atS * 7;
  // Documents become a white page with their name and nine bars for lines, whose lengths vary by a
  // fixed rule: 120, 83, 96 and so on. Pictures and films become a landscape, with what is seen in
  // it as the title.
  const drawing =
    kind === 'doc'
      ? `<path fill="#fff" d="M0 0h160v120H0z"/><text x="14" y="22" font-size="8" font-weight="700" font-family="sans-serif">${name.split('.')[0]}</text>` +
        `<path stroke="#1c232140" stroke-width="2.4" d="${Array.from({ length: 9 }, (_, n) => `M14 ${34 + n * 9}h${120 - ((n * 37) % 50)}`).join('')}"/>`
      : `<path fill="${tint}" d="M0 0h160v120H0z"/><circle cx="${sun}" cy="36" r="13" fill="#fff8e0"/>` +
        `<path fill="#1c232166" d="M0 92q40-26 80-6t80-10v44H0z"/><path fill="#fffc" d="M70 82l14-34v34z"/><title>${seen}</title>`;
  // The drawing keeps its 160 by 120 units and is scaled, to 160 by 120 px for a tile and 640 by
  // 480 otherwise.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 120" width="${side}" height="${side * 0.75}">${drawing}</svg>`;
  // The encoding is needed for the colours: a bare # would end the data and begin a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
