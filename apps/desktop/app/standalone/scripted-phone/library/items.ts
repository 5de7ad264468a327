// What lies in the phone's library. Dates are told from today, so that "last summer" and "in May" always find something.
import type { Scene } from './scenes.ts';

export interface LibraryItem {
  id: string;
  name: string;
  kind: 'photo' | 'video';
  screenshot: boolean;
  /**
   * Milliseconds since 1970, or null for a picture without a date, which sorts last and fails the
   * filters by month and window.
   */
  takenAt: number | null;
  scene: Scene;
  /**
   * From 0 to 1, and handed to the scene when it is painted.
   */
  dusk: number;
  /**
   * The full size in pixels. `pictureOf` scales down from it, and `filmOf` encodes at it.
   */
  width: number;
  height: number;
  /** What is seen on it, in words of any language. */
  seen: readonly string[];
  /** What can be read on it. */
  text: readonly string[];
  /** What is said in a film. */
  said: readonly string[];
  /** Of a film: its length in seconds, and the moment that fits what is said. */
  duration?: number;
  /**
   * Passed on in a hit only when the spoken words matched.
   */
  atS?: number;
  place: string | null;
  albums: readonly string[];
  favorite: boolean;
  where: 'device' | 'cloud';
}

/**
 * What a row below may set over the defaults in `item`. Scene, date and place have columns of
 * their own.
 */
type Told = Partial<Pick<LibraryItem, 'text' | 'said' | 'duration' | 'atS' | 'albums' | 'favorite' | 'where'>>;

/** What a picture model would see, in the two languages in which the sample person asks. */
const SEEN: Record<Scene, string> = {
  beach: 'beach sea sand waves parasol summer biển bãi cát sóng',
  mountains: 'mountains hiking forest snow peaks núi rừng',
  harbour: 'harbour harbor boat sailing water houses thuyền bến cảng',
  snow: 'snow snowman winter ski tuyết mùa đông',
  garden: 'flowers garden roses spring hoa vườn',
  cake: 'birthday cake candles party bánh sinh nhật nến',
  dog: 'dog puppy pet chó',
  cat: 'cat kitten pet mèo',
  portrait: 'selfie person smiling face portrait người',
  plate: 'food dinner plate lunch restaurant món ăn bữa tối',
  city: 'city night lights buildings skyline thành phố đêm',
  paper: 'document paper letter giấy tài liệu',
  screen: 'screenshot phone screen ảnh chụp màn hình',
};

/** About forty, two of them films, from the newest to the oldest. */
export function sampleLibrary(now = new Date()): LibraryItem[] {
  /** The last time that it was this day, or as many years earlier; at a time of day that gives each its own light. */
  const on = (month: number, day: number, hour: number, yearsBack = 0): number => {
    // The minute follows from the day: the 14th gives 98 % 60, so 38 past the hour.
    const time = new Date(now.getFullYear() - yearsBack, month - 1, day, hour, (day * 7) % 60);
    // One year back is enough, since any day of an earlier year is already past. On 1 January
    // 2027, 14 August is first set in 2027 and then moved to 2026.
    if (time > now) time.setFullYear(time.getFullYear() - 1);
    return time.getTime();
  };
  // A day of zero or below rolls back into the month before. Callers give at least 1 day, which
  // keeps the time in the past whatever the hour.
  const daysAgo = (days: number, hour: number): number =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, hour, 12).getTime();

  // The rows need not be in exact order, as everything is sorted at the end. The last one has
  // neither date nor place, so that the search meets undated pictures too.
  const photos: [scene: Scene, takenAt: number | null, place: string | null, more?: Told][] = [
    ['plate', daysAgo(1, 19), 'Lisbon'],
    ['cat', daysAgo(2, 9), null, { favorite: true, albums: ['Miso'] }],
    ['portrait', daysAgo(3, 15), 'Lisbon'],
    [
      'paper',
      daysAgo(4, 11),
      null,
      { text: ['Harbour Café', 'Receipt 2210', '2 coffee 6.40', 'Total 14.90 EUR'] },
    ],
    ['dog', daysAgo(9, 17), 'Sintra'],
    ['city', daysAgo(15, 22), 'Porto'],
    ['beach', on(8, 14, 12), 'Comporta', { albums: ['Summer'] }],
    ['beach', on(8, 14, 20), 'Comporta', { albums: ['Summer'], favorite: true }],
    ['beach', on(7, 29, 18), 'Da Nang', { where: 'cloud' }],
    ['harbour', on(7, 22, 10), 'Cascais', { albums: ['Summer'] }],
    ['harbour', on(7, 21, 20), 'Cascais'],
    ['portrait', on(7, 20, 14), 'Cascais', { favorite: true }],
    ['plate', on(7, 19, 21), 'Cascais'],
    ['garden', on(5, 8, 11), 'Kew'],
    ['garden', on(5, 7, 18), 'Kew'],
    ['paper', on(5, 3, 10), null, { text: ['Lease agreement', '12 Quay Street', 'Rent 1,150 EUR a month'] }],
    ['paper', on(4, 12, 16), null, { text: ['Boarding pass', 'LIS to HAN', 'Seat 24A', 'Gate 17'] }],
    ['cake', on(3, 18, 19), 'Lisbon', { albums: ['Birthdays'] }],
    ['mountains', on(2, 24, 9), 'Serra da Estrela'],
    ['snow', on(1, 16, 13), 'Chamonix', { favorite: true }],
    ['snow', on(1, 15, 16), 'Chamonix'],
    ['mountains', on(1, 14, 17), 'Chamonix', { where: 'cloud' }],
    ['city', on(12, 31, 23, 1), 'Hanoi'],
    ['plate', on(12, 25, 19, 1), 'Hanoi'],
    ['beach', on(8, 3, 16, 1), 'Nha Trang'],
    ['mountains', on(10, 5, 8, 1), 'Sa Pa'],
    ['cat', on(6, 11, 12, 1), null, { albums: ['Miso'] }],
    ['dog', on(4, 2, 10, 2), 'Sintra'],
    ['portrait', null, null],
  ];
  // Here `dusk` is chosen by hand and not taken from the hour: 0 draws a light screen, 1 a dark
  // one.
  const screenshots: [takenAt: number, lines: string[], dusk: number][] = [
    [daysAgo(2, 13), ['Tomorrow', 'Train 7:42, platform 3', 'Seat 61, coach 4'], 0],
    [daysAgo(6, 21), ['Ben', 'Can you send me the lease?', 'I’ll look for it tonight'], 1],
    [on(5, 21, 9), ['Map', 'Kew Gardens', '24 min by bike'], 0],
    [on(5, 12, 20), ['Recipe', 'Flour 300 g, butter 120 g', 'Bake for 35 minutes'], 0],
    [on(5, 2, 8), ['Wi-Fi', 'Harbour guests', 'Ask at the desk'], 1],
    [on(9, 17, 15), ['Order 5518', 'Desk lamp, brass', 'Arrives on Tuesday'], 0],
    [on(11, 4, 18, 1), ['Weather', 'Rain from four', '12 degrees'], 1],
  ];
  // `atS` must lie within `duration`. For the cake, 2 seconds is when only the last of its six
  // candles still burns.
  const films: [scene: Scene, takenAt: number, place: string, more: Told][] = [
    [
      'beach',
      on(8, 15, 17),
      'Comporta',
      { duration: 4, atS: 1, said: ['look at the waves'], albums: ['Summer'] },
    ],
    [
      'cake',
      on(3, 18, 20),
      'Lisbon',
      { duration: 3, atS: 2, said: ['happy birthday Chiara'], albums: ['Birthdays'] },
    ],
  ];

  // The defaults of every item. `more` is spread last so that a row can replace them. Splitting
  // `seen` at the spaces loses nothing for the search, which joins the words again and matches
  // them one by one.
  const item = (scene: Scene, takenAt: number | null, place: string | null, more: Told = {}) => ({
    scene,
    takenAt,
    place,
    seen: SEEN[scene].split(' '),
    dusk: takenAt === null ? 0 : duskAt(new Date(takenAt).getHours()),
    text: [],
    said: [],
    albums: [],
    favorite: false,
    where: 'device' as const,
    ...more,
  });
  const all = [
    ...photos.map(([scene, takenAt, place, more]) => {
      // People and papers stand upright; the other photos lie on their side.
      const isTall = scene === 'portrait' || scene === 'paper';
      const [width, height] = isTall ? [1536, 2048] : [2048, 1536];
      return { ...item(scene, takenAt, place, more), kind: 'photo' as const, screenshot: false, width, height };
    }),
    ...screenshots.map(([takenAt, text, dusk]) => {
      // Spread after `item`, so this `dusk` replaces the one worked out from the hour, and the
      // album and text replace the empty lists.
      const shown = { text, dusk, albums: ['Screenshots'] };
      const shot = { kind: 'photo' as const, screenshot: true, width: 1170, height: 2532 };
      return { ...item('screen', takenAt, null), ...shown, ...shot };
    }),
    ...films.map(([scene, takenAt, place, more]) => {
      const film = { kind: 'video' as const, screenshot: false, width: 640, height: 480 };
      return { ...item(scene, takenAt, place, more), ...film };
    }),
  ];
  // Undated counts as 0 and so comes last.
  return all
    .sort((a, b) => (b.takenAt ?? 0) - (a.takenAt ?? 0))
    .map((one, index) => {
      // Numbered after sorting, so the newest is 4200 and the ids fall with age. An id therefore
      // tells a position, not a picture: a new row, or a day on which the dates change their
      // order, shifts the numbers.
      const number = 4200 - index;
      const name = one.kind === 'video' ? `MOV_${number}.webm` : `IMG_${number}.jpg`;
      return { ...one, id: `lib-${number}`, name };
    });
}

function duskAt(hour: number): number {
  // Light until 14 o'clock, then darker to the full at 21: 17 o'clock gives 3/7, about 0.43. The
  // clamp also makes the hours after midnight as bright as noon.
  return Math.min(1, Math.max(0, (hour - 14) / 7));
}
