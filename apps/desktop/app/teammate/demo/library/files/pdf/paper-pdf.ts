// Sets a sample paper on pages, as the firm that wrote it would have.
import { pdfOfPages } from '../../../samples/pdf-pages.ts';
import type { Block, TableRow } from '../../paper-blocks.ts';
import { floorPlan, PLAN_HEIGHT } from './floor-plan.ts';
import { encoded, FACE_FONTS, type Face, fontName, widthOf, wrapped } from './letters.ts';
import { drawnMark, GREY, HAIRLINE, INK, type Look, lookOf } from './looks.ts';
import { PORTRAIT, portrait } from './portrait.ts';
import { signature } from './signature.ts';

/**
 * In points, with (0, 0) at the lower left corner, so going down the page means a smaller y.
 */
const A4 = [595, 842] as const;
const LEFT = 64;
const RIGHT = A4[0] - LEFT;
const WIDTH = RIGHT - LEFT;
const TOP = A4[1] - 64;
/**
 * Text ends here; the strip beneath belongs to the foot, whose line stands at 66.
 */
const BOTTOM = 92;

/**
 * The look is needed before anything is set, so the head is looked up first, wherever it stands.
 * Then the blocks go on the sheet in order, each with the one before it, and `pages` comes last
 * because it closes the page still open.
 */
export function paperPdf(blocks: readonly Block[]): Uint8Array<ArrayBuffer> {
  const head = blocks.find((block) => block.kind === 'head');
  const sheet = new Sheet(lookOf(head?.name ?? ''));
  for (const [at, block] of blocks.entries()) sheet.add(block, blocks[at - 1]);
  return pdfOfPages(sheet.pages(), A4, FACE_FONTS);
}

interface Type {
  face: Face;
  size: number;
  /** From one line to the next. */
  step: number;
  colour: string;
}

/**
 * Writes from the top down. Whatever takes up height asks `#room` first, then lowers `#y`, then
 * draws; `#end` turns what has gathered into a finished page and starts afresh.
 */
class Sheet {
  readonly #done: string[] = [];
  readonly #look: Look;
  readonly #text: Type;
  readonly #bold: Face;
  /**
   * PDF operators in the order of drawing: what comes later covers what came earlier.
   */
  #ink: string[] = [];
  /** Lies on whatever else the page has. */
  #over: string[] = [];
  /**
   * Kept until the page ends, so a foot lands on the page that is open when its block is added.
   */
  #foot: string[] = [];
  /** The line that is written next stands below it. */
  #y: number = TOP;

  constructor(look: Look) {
    this.#look = look;
    const isSerif = look.letters === 'serif';
    this.#bold = isSerif ? 'serifBold' : 'sansBold';
    this.#text = { face: look.letters, size: isSerif ? 12 : 11, step: 17, colour: INK };
  }

  /**
   * Closes a page even if it is empty: call it once, after the last block. A paper without blocks
   * has one blank page.
   */
  pages(): string[] {
    this.#end();
    return this.#done;
  }

  add(block: Block, before: Block | undefined): void {
    const text = this.#text;
    const bold = { ...text, face: this.#bold };
    switch (block.kind) {
      case 'head':
        this.#head(block.name, block.about);
        break;
      case 'title':
        this.#lines(block.text, { ...bold, size: 19, step: 24 }, { above: 16, below: 6 });
        break;
      case 'heading':
        this.#lines(block.text, { ...bold, size: text.size + 0.5, colour: this.#look.accent }, { above: 6 });
        break;
      case 'text':
        // A text of 30 or more capitals, digits and "<" without a space, like the machine-readable
        // lines of a passport, gets letters of equal width, so that such lines stand in columns.
        this.#lines(
          block.text,
          /^[A-Z\d<]{30,}$/.test(block.text) ? { ...text, face: 'mono', size: 12 } : text,
        );
        break;
      case 'item':
        // The bullet is written one step down without moving `#y`; the first line of the text then
        // moves there itself. Without asking for room first, the bullet could stay on this page
        // while its text goes to the next.
        this.#room(text.step);
        this.#write('•', LEFT + 3, this.#y - text.step, text);
        this.#lines(block.text, text, { left: LEFT + 16 });
        break;
      case 'right':
        this.#row([{ text: block.text, x: RIGHT, isRight: true }], text);
        break;
      case 'table':
        this.#table(block.rows);
        break;
      case 'signatures':
        this.#signatures(block.names);
        break;
      case 'drawing':
        this.#drawing(block.text);
        break;
      case 'foot':
        this.#foot.push(block.text);
        break;
      case 'gap':
        // About 10.5 points. After a title there is none, as the title has left its own space
        // below. Nothing is drawn, so the next row checks for room.
        if (before?.kind !== 'title') this.#y -= text.step * 0.62;
        break;
      case 'page':
        this.#end();
    }
  }

  /**
   * Places everything from the top of the page and sets `#y` outright instead of lowering it, so
   * it belongs at the start of a page.
   */
  #head(name: string, about: string): void {
    const { accent, head, letters, mark } = this.#look;
    const small: Type = { face: letters, size: 8.5, step: 11, colour: GREY };
    const aboutWidth = widthOf(about, letters, small.size);
    if (head === 'band') {
      // The band comes before the words, or it would cover them.
      this.#fill(accent, 0, A4[1] - 74, A4[0], 74);
      this.#write(name, LEFT, A4[1] - 45, { face: this.#bold, size: 17, colour: '1 1 1' });
      this.#write(about, RIGHT - aboutWidth, A4[1] - 44, { ...small, colour: '1 1 1' });
      this.#y = A4[1] - 104;
      return;
    }
    const type = { face: this.#bold, size: head === 'centre' ? 17 : 14, colour: accent };
    if (head === 'centre') {
      const middle = (width: number): number => (A4[0] - width) / 2;
      this.#write(name, middle(widthOf(name, type.face, type.size)), TOP - 6, type);
      this.#write(about, middle(aboutWidth), TOP - 22, small);
      this.#line(accent, 0.8, TOP - 34);
      this.#line(accent, 0.3, TOP - 36.5);
      this.#y = TOP - 58;
      return;
    }
    if (mark) this.#ink.push(drawnMark(mark, accent, LEFT, TOP - 10));
    // Starts 25 points in, past the 16 of the mark and a space of 9.
    this.#write(name, LEFT + 25, TOP - 7, type);
    this.#write(about, RIGHT - aboutWidth, TOP - 6, small);
    this.#line(HAIRLINE, 0.7, TOP - 24);
    this.#y = TOP - 48;
  }

  #drawing(name: string): void {
    if (name === 'portrait') {
      // `#y` stays where it is, so the text goes on beside the photo. It goes to `#over` so that
      // lines drawn later to the right margin don't cross it.
      this.#over.push(portrait(RIGHT - PORTRAIT[0], this.#y - PORTRAIT[1] - 8));
      return;
    }
    if (name === 'logo') {
      const { accent, mark = 'door' } = this.#look;
      // Two squares side by side: the mark in its colour on the paper, then in white on its
      // colour. It takes the middle third of each, about 78 of 233.5 points.
      const half = WIDTH / 2;
      this.#room(half);
      this.#y -= half;
      this.#fill(accent, LEFT + half, this.#y, half, half);
      for (const [x, colour] of [
        [LEFT, accent],
        [LEFT + half, '1 1 1'],
      ] as const)
        this.#ink.push(drawnMark(mark, colour, x + half / 3, this.#y + half / 3, half / 3));
      return;
    }
    // Any other name draws the floor plan.
    this.#room(PLAN_HEIGHT);
    this.#ink.push(floorPlan(LEFT + 20, this.#y));
    this.#y -= PLAN_HEIGHT;
  }

  /**
   * Each line goes through `#row` and finds its own room, so a long text may run on over a page
   * break. An empty text still takes up one line.
   */
  #lines(
    text: string,
    type: Type,
    { left = LEFT, above = 0, below = 0 }: { left?: number; above?: number; below?: number } = {},
  ): void {
    this.#y -= above;
    for (const line of wrapped(text, type.face, type.size, RIGHT - left))
      this.#row([{ text: line, x: left }], type);
    this.#y -= below;
  }

  /**
   * All cells stand on one baseline. For a cell with `isRight`, `x` is its right edge, and its own
   * width is taken off.
   */
  #row(cells: readonly { text: string; x: number; isRight?: boolean }[], type: Type): void {
    this.#room(type.step);
    this.#y -= type.step;
    for (const { text, x, isRight = false } of cells)
      this.#write(text, isRight ? x - widthOf(text, type.face, type.size) : x, this.#y, type);
  }

  #table(rows: readonly TableRow[]): void {
    const text: Type = { ...this.#text, size: this.#text.size - 0.5, step: 16 };
    // Measured once for all rows, so the columns hold over a page break, and in bold, as the
    // totals are set in it.
    const columns = columnsOf(rows, (cell) => widthOf(cell, this.#bold, text.size));
    for (const { kind, cells } of rows) {
      const type: Type =
        kind === 'names'
          ? { ...text, size: 8.5, colour: GREY }
          : kind === 'total'
            ? { ...text, face: this.#bold }
            : text;
      const [first = '', ...others] = cells;
      // Only the first cell is broken into lines; the others stay on one line beside its first.
      const lines = wrapped(first, type.face, type.size, columns[0]!.width);
      // The 8 are the 3 above and the 5 below the lines. Asked for at once, so that a row stays
      // whole: with two lines it needs 40 points.
      this.#room(lines.length * type.step + 8);
      if (kind === 'total') this.#line(INK, 0.9, this.#y - 1);
      this.#y -= 3;
      const beside = others.map((cell, at) => ({ text: cell, ...columns[at + 1]! }));
      for (const { text: cell, x } of beside) {
        const colour = colourOf(cell);
        // The square lies in the gap to the left of the cell, from just below the baseline that
        // the row is about to take.
        if (colour) this.#fill(colour, x - 16, this.#y - 17, 10, 10);
      }
      for (const [at, line] of lines.entries())
        this.#row([{ text: line, x: LEFT }, ...(at === 0 ? beside : [])], type);
      this.#y -= 5;
      if (kind !== 'total') this.#line(HAIRLINE, 0.6, this.#y);
    }
  }

  #signatures(names: readonly string[]): void {
    const small: Type = { face: this.#look.letters, size: 9, step: 13, colour: GREY };
    this.#room(70);
    this.#y -= 50;
    // One name alone gets half the width, as if there were two.
    const width = WIDTH / Math.max(2, names.length);
    for (const [at, name] of names.entries()) {
      const x = LEFT + at * width;
      // Only what stands before the comma is signed, while the line below prints all of it: "Ada
      // Lindqvist, tenant" signs as "Ada Lindqvist".
      this.#ink.push(signature(name.split(',')[0]!, x + 6, this.#y + 8));
      this.#ink.push(`${GREY} RG 0.5 w ${x} ${this.#y} m ${x + width - 28} ${this.#y} l S`);
    }
    this.#row(
      names.map((text, at) => ({ text, x: LEFT + at * width })),
      small,
    );
  }

  /**
   * The foot stands at fixed heights, at 53, 42 and so on, however full the page is. All that
   * belongs to one page is emptied here, so nothing runs over into the next.
   */
  #end(): void {
    const small = { face: this.#look.letters, size: 8, colour: GREY };
    if (this.#foot.length > 0) this.#line(HAIRLINE, 0.6, 66);
    for (const [at, text] of this.#foot.entries())
      this.#write(text, (A4[0] - widthOf(text, small.face, small.size)) / 2, 53 - 11 * at, small);
    this.#done.push([...this.#ink, ...this.#over].join('\n'));
    this.#ink = [];
    this.#over = [];
    this.#foot = [];
    this.#y = TOP;
  }

  /** Goes on on a new page where so much doesn't fit on this one. */
  #room(height: number): void {
    // At 105, a line of 17 would end at 88, below 92, and goes to a new page; one that ends right
    // at 92 still fits. `#y` isn't lowered here: that is up to the caller.
    if (this.#y - height < BOTTOM) this.#end();
  }

  #write(text: string, x: number, y: number, { face, size, colour }: Omit<Type, 'step'>): void {
    const place = `${x.toFixed(1)} ${y.toFixed(1)}`;
    // Sets colour and font each time, so no text depends on what was drawn before. `encoded` keeps
    // a parenthesis in the text from ending the PDF string.
    this.#ink.push(`${colour} rg BT /${fontName(face)} ${size} Tf ${place} Td (${encoded(text)}) Tj ET`);
  }

  #fill(colour: string, x: number, y: number, width: number, height: number): void {
    this.#ink.push(`${colour} rg ${x} ${y} ${width} ${height} re f`);
  }

  #line(colour: string, width: number, y: number): void {
    this.#ink.push(`${colour} RG ${width} w ${LEFT} ${y.toFixed(1)} m ${RIGHT} ${y.toFixed(1)} l S`);
  }
}

/** A cell such as "#14406E" shows its colour, too. */
function colourOf(cell: string): string | null {
  // Capital hex digits only; other cells give null. "#14406E" becomes "0.078 0.251 0.431".
  const shares = /^#([\dA-F]{2})([\dA-F]{2})([\dA-F]{2})$/.exec(cell)?.slice(1);
  return shares?.map((share) => (Number.parseInt(share, 16) / 255).toFixed(3)).join(' ') ?? null;
}

/**
 * "1,240.50 €", "+3 kg" and "19%" are amounts; "12 May" isn't.
 */
const AMOUNT = /^[+–-]?\s?[€$£]?\s?\d[\d.,]*(?:\s?(?:%|€|h|kg|km|m²|kWh|pcs))?$/;
const GAP = 22;
/** Where two columns name a thing and say what it is. */
const SECOND = 190;

interface Column {
  /**
   * The right edge of the column where `isRight` is set, otherwise the left one.
   */
  x: number;
  width: number;
  isRight: boolean;
}

/** Amounts stand below each other at the right; the first column has what the others leave. */
function columnsOf(rows: readonly TableRow[], widthOfCell: (cell: string) => number): Column[] {
  const count = Math.max(...rows.map(({ cells }) => cells.length));
  const cellsOf = (at: number): string[] =>
    rows.flatMap(({ kind, cells }) => (kind !== 'names' && cells[at] ? cells[at] : []));
  // Names count for the width but not for the alignment, or a heading such as "Price" would move
  // its amounts to the left. Empty cells are passed over, too.
  const others = Array.from({ length: count - 1 }, (_, at) => ({
    width: Math.max(...rows.map(({ cells }) => widthOfCell(cells[at + 1] ?? ''))),
    isRight: cellsOf(at + 1).every((cell) => AMOUNT.test(cell)),
  }));
  // The first column has 168 points here and breaks its text there; the second starts at 254,
  // however short its words are.
  if (count === 2 && !others[0]!.isRight)
    return [
      { x: LEFT, width: SECOND - GAP, isRight: false },
      { x: LEFT + SECOND, width: WIDTH - SECOND, isRight: false },
    ];
  // Goes from the right margin inwards. With widths of 60 and 40, the last column ends at 531 and
  // the one before it at 469, and the first keeps the 323 points from 64 to 387.
  let right = RIGHT;
  const placed = others.toReversed().map(({ width, isRight }): Column => {
    const x = isRight ? right : right - width;
    right -= width + GAP;
    return { x, width, isRight };
  });
  return [{ x: LEFT, width: right - LEFT, isRight: false }, ...placed.toReversed()];
}
