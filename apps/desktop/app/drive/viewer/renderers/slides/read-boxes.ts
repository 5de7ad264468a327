// The boxes of a slide, a layout or a master. A placeholder takes what it doesn't say itself from its counterparts in
// the layout and the master; a group is taken apart, and its boxes get their places on the slide.
import type { BoxPlace, PictureBox, ShapeBox, ShapeLine, SlideBox, TableBox, TableCell } from './deck.ts';
import {
  addressFrom,
  all,
  attribute,
  type DeckPart,
  degrees,
  type Found,
  figure,
  isOn,
  linkedFrom,
  nearest,
  one,
  pixels,
  share,
} from './deck-parts.ts';
import { readOutline } from './read-outline.ts';
import { colourIn, FILLS, fillOf, type Theme, themeColour, themeFill } from './read-paint.ts';
import { anchorOf, readText } from './read-text.ts';
import { wordsRoom } from './words-room.ts';

/**
 * What a box needs besides its own markup: the parts it inherits from, and the theme and text
 * style that apply when neither it nor they say anything.
 */
export interface SlideContext {
  layout: DeckPart | undefined;
  master: DeckPart | undefined;
  theme: Theme;
  /** The deck's own style for text. */
  deckStyle: Found;
  slideNumber: number;
  /** The part whose boxes are read. */
  part?: DeckPart;
}

/** Of a layout or master only the ornaments show: its placeholders are for the slides to fill. */
export function readBoxes(part: DeckPart, slide: SlideContext): SlideBox[] {
  // Ids of links count only within their own part, so a picture in a layout must be looked up in
  // the layout's links and not in the slide's.
  const context = { ...slide, part };
  // Compared by identity: the layout and the master must be the same objects that the context
  // holds.
  const isPattern = part === context.layout || part === context.master;
  const boxesIn = (group: Found, moved: Move): SlideBox[] =>
    all(group).flatMap((element): SlideBox[] => {
      const name = element.localName;
      if (isOn(one(element, `${FACTS}/cNvPr`), 'hidden') || (isPattern && placeholderOf(element))) return [];
      // Groups may lie in groups. The innermost one places the box first, then the result goes
      // through the groups around it, outwards to the slide.
      if (name === 'grpSp') return boxesIn(element, (place) => moved(outOfGroup(place, element)));
      if (!['sp', 'cxnSp', 'pic', 'graphicFrame'].includes(name)) return [];
      // The element itself comes first, then its counterparts in the layout and the master, so
      // that the nearest one has the say.
      const chain = [element, ...counterparts(element, context)];
      // A frame keeps its transform directly below itself, other elements keep it in spPr, where
      // it may be inherited.
      const given = placeOf(one(element, 'xfrm') ?? nearest(chain, 'spPr/xfrm'));
      const place = given && moved(given);
      if (name === 'graphicFrame') return [readFrame(element, place, context)];
      // A shape filled with a picture becomes two boxes, the picture first, so that the shape's
      // line and words lie above it.
      return [
        readPicture(chain, place, part) ?? [],
        name === 'pic' ? [] : readShape(chain, place, context),
      ].flat();
    });
  return boxesIn(one(part.root, 'cSld/spTree'), (place) => place);
}

export function placeholderOf(element: Found): Found {
  return one(element, `${FACTS}/nvPr/ph`);
}

type Move = (place: BoxPlace) => BoxPlace;

/**
 * Each kind of element keeps its name, link and placeholder under a tag of its own; one() takes
 * whichever of these is there.
 */
const FACTS = 'nvSpPr|nvPicPr|nvCxnSpPr|nvGrpSpPr|nvGraphicFramePr';
const NO_SIZE = { width: 0, height: 0 };

/** A master has one placeholder for each of these roles; every other kind is a "body" there. */
function roleOf(element: Found): string | undefined {
  // "ctrTitle" counts as a title and "subTitle" as a body, as does a placeholder without a type.
  // An element that is no placeholder has no role.
  const placeholder = placeholderOf(element);
  const type = attribute(placeholder, 'type') ?? '';
  if (/title$/i.test(type) && type !== 'subTitle') return 'title';
  return placeholder && (['dt', 'ftr', 'sldNum'].includes(type) ? type : 'body');
}

/**
 * In the layout the same idx decides among shapes of one role, and a missing idx counts as 0;
 * without a match the first of that role serves. The master is asked by role alone. Entries may be
 * undefined, which nearest() passes over.
 */
function counterparts(element: Element, { layout, master }: SlideContext): Found[] {
  const role = roleOf(element);
  if (!role) return [];
  const indexOf = (shape: Element): number => figure(placeholderOf(shape), 'idx');
  const [inLayout, inMaster] = [layout, master].map((part) =>
    all(one(part?.root, 'cSld/spTree')).filter((shape) => roleOf(shape) === role),
  );
  return [inLayout!.find((shape) => indexOf(shape) === indexOf(element)) ?? inLayout![0], inMaster![0]];
}

function placeOf(transform: Found): BoxPlace | null {
  const [offset, extent] = [one(transform, 'off'), one(transform, 'ext')];
  // Without an extent there is no place at all, whereas a missing offset only means 0.
  if (!extent) return null;
  return {
    x: pixels(offset, 'x'),
    y: pixels(offset, 'y'),
    width: pixels(extent, 'cx'),
    height: pixels(extent, 'cy'),
    rotation: degrees(transform, 'rot'),
    flipH: isOn(transform, 'flipH'),
    flipV: isOn(transform, 'flipV'),
  };
}

/** A group stretches its own grid over its place, and flips and turns all that it holds about its middle. */
function outOfGroup(inner: BoxPlace, group: Element): BoxPlace {
  const transform = one(group, 'grpSpPr/xfrm');
  const outer = placeOf(transform);
  const [origin, grid] = [one(transform, 'chOff'), one(transform, 'chExt')];
  if (!outer || !grid) return inner;
  // A group without width, such as one around a vertical line, would give 0 or NaN here, and its
  // boxes keep their own width instead.
  const across = outer.width / pixels(grid, 'cx') || 1;
  const down = outer.height / pixels(grid, 'cy') || 1;
  const [width, height] = [inner.width * across, inner.height * down];
  // The distance from the group's middle to the box's middle, since flips and turns go about the
  // middle. Take a group at 100, 200 wide, with a grid of 100 from 0: a box at 10, 20 wide,
  // becomes 40 wide, and dx is 20 - 80 = -60. Unturned it lands at 100 + 80 - 60 = 120.
  const dx = ((inner.x - pixels(origin, 'x')) * across + (width - outer.width) / 2) * (outer.flipH ? -1 : 1);
  const dy = ((inner.y - pixels(origin, 'y')) * down + (height - outer.height) / 2) * (outer.flipV ? -1 : 1);
  const turn = (outer.rotation * Math.PI) / 180;
  // A single flip mirrors the box's own turn, so its sign changes; two flips together amount to a
  // half turn of the places and leave the sign. A box flipped within a flipped group is the right
  // way round again.
  return {
    x: outer.x + (outer.width - width) / 2 + dx * Math.cos(turn) - dy * Math.sin(turn),
    y: outer.y + (outer.height - height) / 2 + dx * Math.sin(turn) + dy * Math.cos(turn),
    width,
    height,
    rotation: outer.rotation + (outer.flipH === outer.flipV ? inner.rotation : -inner.rotation),
    flipH: inner.flipH !== outer.flipH,
    flipV: inner.flipV !== outer.flipV,
  };
}

function outlineOf(chain: Found[], place: BoxPlace | null): string {
  return readOutline(nearest(chain, 'spPr/prstGeom|custGeom'), place ?? NO_SIZE);
}

function readShape(chain: Found[], place: BoxPlace | null, context: SlideContext): ShapeBox {
  const { theme, master, deckStyle, slideNumber, part } = context;
  // The words come from the element's own txBody alone; the counterparts only lend their bodies
  // for style, so the prompts of a layout don't appear on a slide.
  const [element, ...inherited] = chain;
  const role = roleOf(element);
  const body = one(element, 'txBody');
  const clear = wordsRoom(nearest(chain, 'spPr/prstGeom|custGeom'), place ?? NO_SIZE);
  // A fill found anywhere in the chain goes before the theme's, which only the element's own style
  // may call for.
  const fill = nearest(chain, `spPr/${FILLS}`);
  // Date, footer and slide number have no style of their own in the master's txStyles and go by
  // the deck's.
  const roleStyle =
    role === 'title' || role === 'body' ? one(master?.root, `txStyles/${role}Style`) : undefined;
  return {
    kind: 'shape',
    place,
    isTitle: role === 'title',
    form: attribute(nearest(chain, 'spPr/prstGeom'), 'prst'),
    outline: outlineOf(chain, place),
    fill: fill ? fillOf(fill, theme) : themeFill(one(element, 'style/fillRef'), theme),
    line: readLine(chain, theme),
    text:
      body &&
      readText(body, {
        theme,
        inherited: inherited.map((shape) => one(shape, 'txBody')),
        styles: [roleStyle, deckStyle],
        colour: colourIn(one(element, 'style/fontRef'), theme),
        slideNumber,
        clear,
        part,
        link: addressFrom(part, one(element, `${FACTS}/cNvPr`)),
      }),
  };
}

function readLine(chain: Found[], theme: Theme): ShapeLine | undefined {
  const reference = one(chain[0], 'style/lnRef');
  // The reference counts from 1, so idx 2 takes the second line of the theme; 0 or none takes no
  // line.
  const ofTheme = all(one(theme.elements, 'fmtScheme/lnStyleLst'))[figure(reference, 'idx') - 1];
  // Colour, width, dashes and arrows are each looked up on their own along this list, so a shape
  // can set its width and still take its dashes from the theme. A near noFill hides a solidFill
  // further on.
  const lines = [...chain.map((shape) => one(shape, 'spPr/ln')), ofTheme];
  const color = colourIn(nearest(lines, 'noFill|solidFill'), theme, colourIn(reference, theme));
  if (!color) return undefined;
  const hasArrow = (end: string): boolean => (attribute(nearest(lines, end), 'type') ?? 'none') !== 'none';
  // 9525 units are one pixel: a w of 19050 gives 2, and 3175 is raised from a third to 1.
  return {
    color,
    // The thinnest line there is has the width 0.
    width: Math.max(1, pixels(lines, 'w', 9525)),
    isDashed: (attribute(nearest(lines, 'prstDash'), 'val') ?? 'solid') !== 'solid',
    hasStartArrow: hasArrow('headEnd'),
    hasEndArrow: hasArrow('tailEnd'),
  };
}

/** A picture, or the picture that a shape is filled with. */
function readPicture(chain: Found[], place: BoxPlace | null, part: DeckPart): PictureBox | undefined {
  const [element] = chain;
  // A picture carries its blipFill directly, a shape within spPr. Neither is inherited here. A
  // link that leads nowhere leaves media empty, and a crop of 25000 means a quarter.
  const fill = one(element, 'blipFill') ?? one(element, 'spPr/blipFill');
  if (!fill) return undefined;
  const cut = one(fill, 'srcRect');
  return {
    kind: 'picture',
    place,
    media: linkedFrom(part, one(fill, 'blip')) ?? '',
    link: addressFrom(part, one(element, `${FACTS}/cNvPr`)),
    description: attribute(one(element, `${FACTS}/cNvPr`), 'descr') ?? '',
    outline: outlineOf(chain, place),
    ...(one(element, 'nvPicPr/nvPr/videoFile|audioFile|quickTimeFile|wavAudioFile') && { isPlayed: true }),
    crop: [share(cut, 't'), share(cut, 'r'), share(cut, 'b'), share(cut, 'l')],
  };
}

function readFrame(frame: Element, place: BoxPlace | null, context: SlideContext): SlideBox {
  const content = one(frame, 'graphic/graphicData');
  const table = one(content, 'tbl');
  if (table) return readTable(table, place, context);
  // What can't be drawn still becomes a box, so that its place on the slide isn't lost.
  return { kind: 'object', place, what: one(content, 'chart') ? 'chart' : 'other' };
}

/** A table with a style of any kind gets the usual one: a head in the theme's first accent, and bands below it. */
function readTable(table: Element, place: BoxPlace | null, context: SlideContext): TableBox {
  const { theme, deckStyle, slideNumber, part } = context;
  const look = one(table, 'tblPr');
  // Without a style id there is no accent, and so neither head nor bands, whatever the table's
  // flags say.
  const accent = one(look, 'tableStyleId') && themeColour('accent1', theme);
  const readCell = (cell: Element, row: number): TableCell => {
    const own = one(cell, 'tcPr');
    const ownFill = one(own, FILLS);
    const isHead = Boolean(accent) && row === 0 && isOn(look, 'firstRow');
    // Rows count from 0 with the head, so bands fall on rows 1, 3 and so on. A cell's own fill
    // goes before both.
    const isBand = accent && row % 2 === 1 && isOn(look, 'bandRow');
    const styled = isHead ? accent : isBand ? `rgb(from ${accent} r g b / 0.18)` : undefined;
    // White words are meant for the accent behind them; a head cell with its own fill keeps the
    // usual colour and is only bold.
    const head = isHead ? { isBold: true, colour: ownFill ? undefined : 'white' } : {};
    const text = readText(one(cell, 'txBody'), {
      theme,
      inherited: [],
      styles: [deckStyle],
      slideNumber,
      part,
      ...head,
    });
    // In a table the cell's properties say where its words stand, so they replace the anchor that
    // readText found.
    return {
      text: { ...text, anchor: anchorOf([own]) },
      fill: ownFill ? fillOf(ownFill, theme) : styled,
      columnSpan: figure(cell, 'gridSpan', 1),
      rowSpan: figure(cell, 'rowSpan', 1),
    };
  };
  // Cells that are merged into a neighbour are still listed in the file. They are left out because
  // the spans of the first cell already cover their room, and keeping them would push the rest of
  // the row aside.
  return {
    kind: 'table',
    place,
    columns: all(one(table, 'tblGrid'), 'gridCol').map((column) => pixels(column, 'w')),
    rows: all(table, 'tr').map((row, index) => ({
      height: pixels(row, 'h'),
      cells: all(row, 'tc')
        .filter((cell) => !isOn(cell, 'hMerge') && !isOn(cell, 'vMerge'))
        .map((cell) => readCell(cell, index)),
    })),
  };
}
