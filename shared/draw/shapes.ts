// The shapes that people place on drawings and slides, in the order in which they are offered.
import {
  arrowRight,
  ELLIPSE,
  poly,
  regular,
  ring,
  roundRect,
  sector,
  snipRect,
  star,
  sun,
} from './shape-paths.ts';

/**
 * One entry of the table that makeShapes builds. outline doesn't read textInset, so whoever lays
 * out the words has to apply it and fall back to DEFAULT_TEXT_INSET, as the browser test does.
 */
export interface ShapeDef {
  /**
   * Must be unique: shapeById returns the first match, so a second shape of the same id would not
   * be found by it.
   */
  id: string;
  label: string;
  /**
   * Given by inGroup. CANVAS_EXCLUDED_SHAPE_GROUPS holds plain strings, so the compiler doesn't
   * notice there when a group is renamed.
   */
  group: ShapeGroup;
  /**
   * Drawn in a box from 0 to 100 both ways and filled by the even-odd rule, so a part inside
   * another becomes a hole: in frame, the square from 12 to 88 is cut out of the whole. Inner
   * lines that must not change the fill run out and back and enclose nothing, as M 0 20 L 80 20 L
   * 0 20 does in cube.
   */
  path: string;
  /** The path is turned about its middle. */
  rotate?: number;
  /**
   * Leaves out the fill. SVG fills an open path as if its ends were joined, so without this the
   * arc would show a filled segment between its curve and a straight line from end to end.
   */
  strokeOnly?: boolean;
  /** Where the words stand: top, right, bottom and left, in percent of the box. */
  textInset?: Inset;
}

export type ShapeGroup = 'shapes' | 'arrows' | 'callouts' | 'equation' | 'lines';
/**
 * The same order as in the CSS inset property. The triangle's [48, 24, 6, 24] leaves the words a
 * field from 48 to 94 down and from 24 to 76 across. The browser test wants opposite sides to add
 * up to less than 90.
 */
export type Inset = readonly [top: number, right: number, bottom: number, left: number];

/**
 * Holds for shapes whose row gives no inset, such as rectangle and tab: their words get the field
 * from 8 to 92 both ways.
 */
export const DEFAULT_TEXT_INSET: Inset = [8, 8, 8, 8];

/** Lines are drawn from end to end, not placed as boxes. */
export const CANVAS_EXCLUDED_SHAPE_GROUPS: ReadonlySet<string> = new Set(['lines']);

/**
 * Keeps the corners of the words' field inside a circle of radius 50: the corner at 16, 16 is 34
 * from the middle both ways, which makes 48.1 in a straight line. At 14, 14 it would be 50.9,
 * outside.
 */
const ROUND: Inset = [16, 16, 16, 16];

function inGroup(
  group: ShapeGroup,
  rows: [id: string, label: string, path: string, more?: Partial<ShapeDef>][],
): ShapeDef[] {
  // The optional fields come last, so one of them would replace a value from the row; where they
  // are missing, spreading undefined adds nothing. The arrow-up row becomes an entry with the
  // group arrows, rotate 270 and its own inset.
  return rows.map(([id, label, path, more]) => ({ id, label, group, path, ...more }));
}

/** Their outlines are worked out at the first look: every page that is edited has them, and few ever show one. */
export function allShapes(): readonly ShapeDef[] {
  // The first call builds the table, later calls return the same array. Its entries are shared by
  // all callers, so a change to one would show everywhere.
  shapes ??= makeShapes();
  return shapes;
}

/**
 * Empty until the first call of allShapes. Neither this nor makeShapes exists before the module's
 * body gets here, so calling allShapes further up while the module loads would throw.
 */
let shapes: readonly ShapeDef[] | undefined;

/**
 * Insets are for the shape as it is seen, after its turn: arrow-left is the path of arrow-right
 * turned by 180, and its 24 stands on the left, where the head is. not-equal is one outline,
 * because a slash laid over the bars would leave holes under the even-odd rule. Its points lie
 * where the slash crosses the bars: the edge from 80, 8 to 34, 98 is at 80 - 46 * 14 / 90 = 72.84
 * when y is 22.
 */
const makeShapes = (): readonly ShapeDef[] => [
  ...inGroup('shapes', [
    ['rectangle', 'Rectangle', roundRect(0, 0, 0, 0)],
    ['round-rectangle', 'Rounded rectangle', roundRect(12, 12, 12, 12)],
    [
      'pill',
      'Pill',
      'M 22 0 L 78 0 A 22 50 0 0 1 78 100 L 22 100 A 22 50 0 0 1 22 0 Z',
      { textInset: [10, 16, 10, 16] },
    ],
    ['ellipse', 'Ellipse', ELLIPSE, { textInset: ROUND }],
    ['diamond', 'Diamond', regular(4), { textInset: [25, 25, 25, 25] }],
    [
      'triangle',
      'Triangle',
      poly([
        [50, 0],
        [100, 100],
        [0, 100],
      ]),
      { textInset: [48, 24, 6, 24] },
    ],
    [
      'right-triangle',
      'Right triangle',
      poly([
        [0, 0],
        [100, 100],
        [0, 100],
      ]),
      { textInset: [50, 45, 6, 8] },
    ],
    [
      'parallelogram',
      'Parallelogram',
      poly([
        [20, 0],
        [100, 0],
        [80, 100],
        [0, 100],
      ]),
      { textInset: [8, 20, 8, 20] },
    ],
    [
      'trapezoid',
      'Trapezoid',
      poly([
        [20, 0],
        [80, 0],
        [100, 100],
        [0, 100],
      ]),
      { textInset: [10, 20, 8, 20] },
    ],
    [
      'pentagon',
      'Pentagon',
      poly([
        [50, 0],
        [100, 38],
        [81, 100],
        [19, 100],
        [0, 38],
      ]),
      { textInset: [30, 18, 8, 18] },
    ],
    [
      'hexagon',
      'Hexagon',
      poly([
        [22, 0],
        [78, 0],
        [100, 50],
        [78, 100],
        [22, 100],
        [0, 50],
      ]),
      { textInset: [8, 18, 8, 18] },
    ],
    ['octagon', 'Octagon', snipRect(true, true, true, true, 29), { textInset: ROUND }],
    ['heptagon', 'Heptagon', regular(7), { textInset: [24, 20, 18, 20] }],
    ['decagon', 'Decagon', regular(10), { textInset: ROUND }],
    [
      'cylinder',
      'Cylinder',
      'M 0 12 A 50 12 0 0 1 100 12 L 100 88 A 50 12 0 0 1 0 88 Z M 0 12 A 50 12 0 0 0 100 12 A 50 12 0 0 1 0 12',
      { textInset: [28, 8, 16, 8] },
    ],
    [
      'cube',
      'Cube',
      'M 0 20 L 20 0 L 100 0 L 100 80 L 80 100 L 0 100 Z M 0 20 L 80 20 L 0 20 M 80 20 L 80 100 L 80 20 M 80 20 L 100 0 L 80 20',
      { textInset: [26, 26, 6, 6] },
    ],
    [
      'document',
      'Document',
      'M 0 0 L 100 0 L 100 84 C 74 70 62 84 50 92 C 34 102 16 102 0 92 Z',
      { textInset: [8, 8, 22, 8] },
    ],
    [
      'folded-corner',
      'Folded corner',
      'M 0 0 L 100 0 L 100 80 L 80 100 L 0 100 Z M 80 100 L 80 80 L 100 80',
      { textInset: [8, 8, 22, 8] },
    ],
    [
      'sloped-top',
      'Sloped top',
      poly([
        [0, 20],
        [100, 0],
        [100, 100],
        [0, 100],
      ]),
      { textInset: [22, 8, 8, 8] },
    ],
    ['half-pill', 'Half pill', 'M 0 0 L 50 0 A 50 50 0 0 1 50 100 L 0 100 Z', { textInset: [10, 18, 10, 6] }],
    ['card', 'Card', snipRect(true, false, false, false), { textInset: [14, 8, 8, 14] }],
    ['plaque', 'Plaque', snipRect(true, true, true, true), { textInset: [14, 14, 14, 14] }],
    ['tab', 'Tab', roundRect(20, 20, 0, 0)],
    ['leaf', 'Leaf', roundRect(50, 0, 50, 0), { textInset: ROUND }],
    [
      'cross',
      'Cross',
      poly([
        [33, 0],
        [67, 0],
        [67, 33],
        [100, 33],
        [100, 67],
        [67, 67],
        [67, 100],
        [33, 100],
        [33, 67],
        [0, 67],
        [0, 33],
        [33, 33],
      ]),
      { textInset: [34, 8, 34, 8] },
    ],
    [
      'frame',
      'Frame',
      'M 0 0 L 100 0 L 100 100 L 0 100 Z M 12 12 L 12 88 L 88 88 L 88 12 Z',
      { textInset: [16, 16, 16, 16] },
    ],
    ['ring', 'Ring', ring(0.6), { textInset: [30, 30, 30, 30] }],
    ['pie', 'Slice', sector(-90, 180), { textInset: [52, 18, 14, 18] }],
    ['half-circle', 'Half circle', sector(180, 360, 'chord'), { textInset: [14, 20, 52, 20] }],
    ['star', 'Star', star(5, 0.45), { textInset: [36, 30, 28, 30] }],
    ['star-6', 'Six-pointed star', star(6, 0.58), { textInset: [28, 26, 28, 26] }],
    ['burst', 'Burst', star(12, 0.76), { textInset: [22, 22, 22, 22] }],
    ['sun', 'Sun', sun(), { textInset: [32, 30, 32, 30] }],
    ['moon', 'Moon', 'M 76 0 A 50 50 0 1 0 76 100 A 62 62 0 0 1 76 0 Z', { textInset: [30, 48, 30, 28] }],
    [
      'lightning',
      'Lightning',
      poly([
        [40, 0],
        [68, 0],
        [56, 34],
        [88, 34],
        [26, 100],
        [42, 54],
        [12, 54],
      ]),
      { textInset: [35, 32, 45, 28] },
    ],
    [
      'heart',
      'Heart',
      'M 50 100 C 10 70 0 50 0 30 C 0 0 38 -8 50 22 C 62 -8 100 0 100 30 C 100 50 90 70 50 100 Z',
      { textInset: [24, 18, 36, 18] },
    ],
    [
      'cloud',
      'Cloud',
      'M 24 92 C 2 94 -4 64 14 56 C 6 30 34 20 44 32 C 52 4 86 10 82 40 C 104 44 104 88 78 92 Z',
      { textInset: [38, 16, 14, 16] },
    ],
    [
      'drop',
      'Drop',
      'M 50 0 C 70 30 92 46 92 66 A 42 34 0 0 1 8 66 C 8 46 30 30 50 0 Z',
      { textInset: [46, 20, 14, 20] },
    ],
  ]),
  ...inGroup('arrows', [
    ['arrow-right', 'Right arrow', arrowRight(), { textInset: [28, 24, 28, 4] }],
    ['arrow-left', 'Left arrow', arrowRight(), { rotate: 180, textInset: [28, 4, 28, 24] }],
    ['arrow-up', 'Up arrow', arrowRight(), { rotate: 270, textInset: [24, 28, 4, 28] }],
    ['arrow-down', 'Down arrow', arrowRight(), { rotate: 90, textInset: [4, 28, 24, 28] }],
    [
      'arrow-two-way',
      'Two-way arrow',
      poly([
        [0, 50],
        [25, 0],
        [25, 25],
        [75, 25],
        [75, 0],
        [100, 50],
        [75, 100],
        [75, 75],
        [25, 75],
        [25, 100],
      ]),
      { textInset: [28, 18, 28, 18] },
    ],
    [
      'chevron',
      'Chevron',
      poly([
        [0, 0],
        [75, 0],
        [100, 50],
        [75, 100],
        [0, 100],
        [25, 50],
      ]),
      { textInset: [8, 24, 8, 26] },
    ],
    [
      'signpost',
      'Signpost',
      poly([
        [0, 0],
        [78, 0],
        [100, 50],
        [78, 100],
        [0, 100],
      ]),
      { textInset: [8, 22, 8, 8] },
    ],
    [
      'arrow-bent',
      'Bent arrow',
      poly([
        [0, 100],
        [0, 25],
        [60, 25],
        [60, 0],
        [100, 42],
        [60, 84],
        [60, 58],
        [32, 58],
        [32, 100],
      ]),
      { textInset: [28, 30, 44, 6] },
    ],
  ]),
  ...inGroup('callouts', [
    [
      'callout',
      'Speech bubble',
      'M 12 0 L 88 0 A 12 12 0 0 1 100 12 L 100 64 A 12 12 0 0 1 88 76 L 42 76 L 20 100 L 24 76 L 12 76 A 12 12 0 0 1 0 64 L 0 12 A 12 12 0 0 1 12 0 Z',
      { textInset: [6, 8, 30, 8] },
    ],
    [
      'callout-square',
      'Square callout',
      poly([
        [0, 0],
        [100, 0],
        [100, 76],
        [42, 76],
        [20, 100],
        [24, 76],
        [0, 76],
      ]),
      { textInset: [6, 8, 30, 8] },
    ],
    [
      'callout-round',
      'Round callout',
      'M 24 74 A 50 40 0 1 1 40 79 L 14 100 Z',
      { textInset: [14, 16, 34, 16] },
    ],
    [
      'thought',
      'Thought bubble',
      'M 26 70 C 4 72 -2 46 16 40 C 10 16 36 8 46 20 C 56 -4 88 4 84 30 C 104 36 100 70 78 70 Z M 22 78 A 6 6 0 0 1 22 90 A 6 6 0 0 1 22 78 Z M 10 90 A 4 4 0 0 1 10 98 A 4 4 0 0 1 10 90 Z',
      { textInset: [26, 16, 36, 18] },
    ],
  ]),
  ...inGroup('equation', [
    [
      'plus',
      'Plus',
      poly([
        [38, 5],
        [62, 5],
        [62, 38],
        [95, 38],
        [95, 62],
        [62, 62],
        [62, 95],
        [38, 95],
        [38, 62],
        [5, 62],
        [5, 38],
        [38, 38],
      ]),
      { textInset: [38, 6, 38, 6] },
    ],
    [
      'minus',
      'Minus',
      poly([
        [5, 38],
        [95, 38],
        [95, 62],
        [5, 62],
      ]),
      { textInset: [38, 6, 38, 6] },
    ],
    [
      'times',
      'Multiply',
      poly([
        [22, 6],
        [50, 34],
        [78, 6],
        [94, 22],
        [66, 50],
        [94, 78],
        [78, 94],
        [50, 66],
        [22, 94],
        [6, 78],
        [34, 50],
        [6, 22],
      ]),
      { textInset: [38, 36, 38, 36] },
    ],
    [
      'divide',
      'Divide',
      'M 5 40 L 95 40 L 95 60 L 5 60 Z M 50 6 A 11 11 0 0 1 50 28 A 11 11 0 0 1 50 6 Z M 50 72 A 11 11 0 0 1 50 94 A 11 11 0 0 1 50 72 Z',
      { textInset: [40, 6, 40, 6] },
    ],
    [
      'equals',
      'Equals',
      'M 5 22 L 95 22 L 95 42 L 5 42 Z M 5 58 L 95 58 L 95 78 L 5 78 Z',
      { textInset: [22, 6, 58, 6] },
    ],
    [
      'not-equal',
      'Not equal',
      poly([
        [66, 2],
        [80, 8],
        [72.84, 22],
        [95, 22],
        [95, 42],
        [62.62, 42],
        [54.44, 58],
        [95, 58],
        [95, 78],
        [44.22, 78],
        [34, 98],
        [20, 92],
        [27.16, 78],
        [5, 78],
        [5, 58],
        [37.38, 58],
        [45.56, 42],
        [5, 42],
        [5, 22],
        [55.78, 22],
      ]),
      { textInset: [22, 6, 58, 6] },
    ],
  ]),
  ...inGroup('lines', [
    ['line', 'Line', 'M 0 100 L 100 0', { strokeOnly: true }],
    ['arc', 'Arc', sector(180, 270, 'arc'), { strokeOnly: true }],
    [
      'bracket',
      'Bracket',
      'M 100 0 Q 50 0 50 12 L 50 38 Q 50 50 0 50 Q 50 50 50 62 L 50 88 Q 50 100 100 100',
      { strokeOnly: true },
    ],
    ['wave', 'Wave', 'M 0 50 C 17 0 33 0 50 50 C 67 100 83 100 100 50', { strokeOnly: true }],
  ]),
];

/** Nothing for an id that there isn't. */
export function shapeById(id: string): ShapeDef | undefined {
  // Ids are compared exactly, upper and lower case included. If this is the first look, it has all
  // outlines built.
  return allShapes().find((shape) => shape.id === id);
}

/** The drawing of a known shape, over its whole box. The line keeps its width however the box is stretched. */
export function outline(id: string): string {
  // An unknown id has no entry, and taking it apart throws a TypeError here. Where an id may be
  // unknown, ask shapeById first.
  const { path, rotate, strokeOnly } = shapeById(id)!;
  // The turn is made in the square viewBox, and only then is the picture stretched, so a turned
  // arrow still fills a wide box from edge to edge. For arrow-up, 270 degrees bring the tip from
  // 100, 50 to 50, 0. The table's strings are put in without escaping, so a path must hold no
  // double quote.
  return (
    `<svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true" style="${OUTLINE_STYLE}">` +
    `<path d="${path}"${rotate ? ` transform="rotate(${rotate} 50 50)"` : ''} fill="${strokeOnly ? 'none' : SHAPE_FILL}"` +
    ` stroke="${SHAPE_STROKE}" stroke-width="1.5" vector-effect="non-scaling-stroke" fill-rule="evenodd" stroke-linejoin="round"/></svg>`
  );
}

/**
 * The position is absolute, so the nearest positioned ancestor sets the size. Overflow stays
 * visible because a stroke is centred on its path: at the edge of the box, half of its 1.5 lies
 * outside and would be cut off.
 */
export const OUTLINE_STYLE = 'position:absolute;inset:0;width:100%;height:100%;display:block;overflow:visible';
export const SHAPE_FILL = '#f1f3f4';
/**
 * For shapes with strokeOnly this is the only paint, as their fill is none.
 */
export const SHAPE_STROKE = '#5f6368';
