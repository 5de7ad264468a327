// The second floor of Harbour Street 7, seen from above: walls, doors, windows and what each room is.
import { encoded, type Face, fontName, widthOf } from './letters.ts';
import { GREY, INK } from './looks.ts';

interface Room {
  name: string;
  /**
   * Written by hand, not worked out from `at`: the studio's 8.8 by 9.3 m make 81.84, shown as 82.
   * Change the two together.
   */
  area: string;
  /** In metres from the lower left corner. */
  at: readonly [x: number, y: number, width: number, height: number];
}

/**
 * In points: 9.3 m take 260.4 of them, 24 below hold the measure, and the rest stays free above.
 */
export const PLAN_HEIGHT = 300;

/**
 * Points to a metre. The 15.9 m of the whole floor come to 445.2, which fits between the margins
 * of the page with the 20 that the caller moves it in.
 */
const METRE = 28;
/**
 * Neighbours share an edge (the studio ends at 8.8, where meeting room and kitchen begin), and
 * together they fill 15.9 by 9.3 m. Those two numbers stand again in the measures below.
 */
const ROOMS: readonly Room[] = [
  { name: 'Studio', area: '82 m²', at: [0, 0, 8.8, 9.3] },
  { name: 'Meeting', area: '31 m²', at: [8.8, 4.9, 7.1, 4.4] },
  { name: 'Kitchen', area: '20 m²', at: [8.8, 0, 4.05, 4.9] },
  { name: 'Store', area: '15 m²', at: [12.85, 0, 3.05, 4.9] },
];
/** Where a wall opens: its hinge, the way that it opens, and the way of the wall. */
const DOORS: readonly (readonly [x: number, y: number, dx: number, dy: number, turn: 1 | -1])[] = [
  [8.8, 6.2, 0, 1, 1],
  [8.8, 2.2, 0, 1, -1],
  [12.85, 3.4, 0, 1, -1],
  [4, 0, 1, 0, 1],
];
/**
 * One of width and height is 0, as a window lies along its wall.
 */
const WINDOWS: readonly (readonly [x: number, y: number, width: number, height: number])[] = [
  [0, 1.4, 0, 2.2],
  [0, 5.2, 0, 2.2],
  [1.4, 9.3, 2.4, 0],
  [5.2, 9.3, 2.4, 0],
  [10.4, 9.3, 2.6, 0],
  [15.9, 6, 0, 1.9],
];

/** The words on it, in their order. */
export const PLAN_WORDS: readonly string[] = [
  ...ROOMS.flatMap(({ name, area }) => [name, area]),
  '15.90 m',
  '9.30 m',
];

/** `top` is its upper edge. */
export function floorPlan(left: number, top: number): string {
  const x = (metres: number): string => (left + metres * METRE).toFixed(1);
  // PDF counts upwards from the bottom of the page, so the floor's lower edge lies 276 points
  // below `top`.
  const y = (metres: number): string => (top - PLAN_HEIGHT + 24 + metres * METRE).toFixed(1);
  // Centres the text on a point in metres; `lower` then moves it down in points. It sets no
  // colour, so the text takes the fill colour that was set last.
  const write = (text: string, face: Face, size: number, at: number, up: number, lower = 0): string => {
    const from = left + at * METRE - widthOf(text, face, size) / 2;
    return `BT /${fontName(face)} ${size} Tf ${from.toFixed(1)} ${(Number(y(up)) - lower).toFixed(1)} Td (${encoded(text)}) Tj ET`;
  };
  const walls = ROOMS.map(({ at: [a, b, width, height] }) => {
    return `${x(a)} ${y(b)} ${width * METRE} ${height * METRE} re S`;
  });
  // The white stroke of 2.6 lies within the wall's 3.4 and leaves a thin dark edge on both sides;
  // the second stroke is the pane.
  const windows = WINDOWS.map(([a, b, width, height]) => {
    const line = `${x(a)} ${y(b)} m ${x(a + width)} ${y(b + height)} l S`;
    return `1 1 1 RG 2.6 w ${line} 0.45 0.5 0.56 RG 0.7 w ${line}`;
  });
  // White cuts the opening out of the wall, then come the leaf and its sweep. The leaf stands at
  // right angles to the wall: the door at (8.8, 6.2) runs up to 7.2 along the wall and opens to
  // (9.8, 6.2).
  const doors = DOORS.map(([a, b, dx, dy, turn]) => {
    const [openX, openY] = [dy * turn, dx * turn];
    const leaf = `${x(a)} ${y(b)} m ${x(a + openX)} ${y(b + openY)} l S`;
    // With handles of about 0.55 of the radius, one Bézier curve comes close to a quarter of a
    // circle.
    const bend = 0.55;
    const sweep = `${x(a + openX)} ${y(b + openY)} m ${x(a + openX + dx * bend)} ${y(b + openY + dy * bend)} ${x(a + dx + openX * bend)} ${y(b + dy + openY * bend)} ${x(a + dx)} ${y(b + dy)} c S`;
    return `1 1 1 RG 5 w ${x(a)} ${y(b)} m ${x(a + dx)} ${y(b + dy)} l S ${GREY} RG 0.7 w ${leaf} ${sweep}`;
  });
  const measure = [
    `${GREY} RG 0.5 w ${x(0)} ${y(-0.45)} m ${x(15.9)} ${y(-0.45)} l S`,
    ...[0, 15.9].map((at) => `${x(at)} ${y(-0.58)} m ${x(at)} ${y(-0.32)} l S`),
  ];
  const names = ROOMS.flatMap(({ name, area, at: [a, b, width, height] }) => [
    `${INK} rg ${write(name, 'sansBold', width < 3 ? 8.5 : 10.5, a + width / 2, b + height / 2)}`,
    `${GREY} rg ${write(area, 'sans', 8.5, a + width / 2, b + height / 2, 12)}`,
  ]);
  // Order counts: windows and doors paint over the walls. The last two texts take the grey that
  // the last room's area has set.
  return [
    `${INK} RG 3.4 w 0 J`,
    ...walls,
    ...windows,
    ...doors,
    ...measure,
    ...names,
    write('15.90 m', 'sans', 8, 7.95, -0.45, 10),
    write('9.30 m', 'sans', 8, -0.62, 4.6),
  ].join('\n');
}
