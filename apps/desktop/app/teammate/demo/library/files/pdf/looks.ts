// How the firms of the sample papers look on theirs.

export interface Look {
  /** Three shares of red, green and blue, as PDF writes them. */
  accent: string;
  /**
   * Decides the size of the text, too: the sheet sets serif at 12 points and sans at 11.
   */
  letters: 'sans' | 'serif';
  /**
   * `mark` puts a small drawing before the name, `band` sets white words on a strip across the
   * page, and `centre` sets the name in the middle above a double line.
   */
  head: 'mark' | 'band' | 'centre';
  /**
   * Drawn in a head of the kind `mark`, and large in a logo, which takes the door where there is
   * none.
   */
  mark?: Mark;
}

/** What stands before the name. */
export type Mark = keyof typeof MARKS;

/** Drawn into a square of 16 points. */
const MARKS = {
  door: '0 0 16 16 re 4 4 4 8 re f*',
  wing: '0 7 m 4 15 7 13 8 8 c 9 13 12 15 16 7 c 12 10 10 8 8 3 c 6 8 4 10 0 7 c f',
  waves: '0 2 m 4 7 l 8 2 l 12 7 l 16 2 l 16 6 l 12 11 l 8 6 l 4 11 l 0 6 l f',
  sheets: '0 4 10 12 re f 12 0 4 12 re 4 0 8 2.5 re f',
  peak: '0 1 m 6 15 l 9 8 l 11 12 l 16 1 l f',
  wheel:
    '8 0 m 12.4 0 16 3.6 16 8 c 16 12.4 12.4 16 8 16 c 3.6 16 0 12.4 0 8 c 0 3.6 3.6 0 8 0 c 8 4 m 5.8 4 4 5.8 4 8 c 4 10.2 5.8 12 8 12 c 10.2 12 12 10.2 12 8 c 12 5.8 10.2 4 8 4 c f*',
  house: '0 0 m 0 9 l 8 16 l 16 9 l 16 0 l 10 0 l 10 6 l 6 6 l 6 0 l f',
  shield: '1 16 m 15 16 l 15 7 l 15 3 11 1 8 0 c 5 1 1 3 1 7 c f',
};

/**
 * Shares of red, green and blue without an operator: whoever uses them adds `rg` to fill or `RG`
 * to draw lines.
 */
export const INK = '0.1 0.1 0.12';
export const GREY = '0.42 0.43 0.47';
export const HAIRLINE = '0.84 0.85 0.87';

const NAVY = '0.11 0.2 0.38';
const RED = '0.72 0.13 0.13';
const GREEN = '0.08 0.37 0.28';
const PLUM = '0.36 0.15 0.35';
const TEAL = '0.03 0.42 0.47';
const RUST = '0.68 0.3 0.1';

/**
 * Found by the exact name in the head of a paper, so a firm renamed there has to be renamed here.
 */
const LOOKS: Readonly<Record<string, Look>> = {
  'Elbe Savings Bank': { accent: RED, letters: 'sans', head: 'band' },
  'Haas Ceramics': { accent: RUST, letters: 'serif', head: 'centre' },
  'Hansa Mutual': { accent: TEAL, letters: 'sans', head: 'band' },
  'Hansen & Daughters': { accent: PLUM, letters: 'serif', head: 'mark', mark: 'house' },
  'Harbour Studio': { accent: GREEN, letters: 'sans', head: 'mark', mark: 'door' },
  'Kabel & Küste': { accent: PLUM, letters: 'sans', head: 'mark', mark: 'waves' },
  'Kaiser & Brandt Properties': { accent: NAVY, letters: 'serif', head: 'centre' },
  'Kranich Climbing Hall': { accent: RUST, letters: 'sans', head: 'mark', mark: 'peak' },
  'Möwe Energy': { accent: TEAL, letters: 'sans', head: 'mark', mark: 'wing' },
  'Nord Sofa': { accent: INK, letters: 'sans', head: 'band' },
  'Nordlicht Print': { accent: INK, letters: 'sans', head: 'mark', mark: 'sheets' },
  'Radhaus Repairs': { accent: RED, letters: 'sans', head: 'mark', mark: 'wheel' },
  'Reine Bay Cabins': { accent: RED, letters: 'serif', head: 'mark', mark: 'house' },
  'Tax Office at the Harbour': { accent: INK, letters: 'serif', head: 'mark', mark: 'shield' },
  Passport: { accent: '0.36 0.09 0.14', letters: 'sans', head: 'band' },
};

/**
 * A name that isn't listed, or the empty one of a paper without a head, gets a plain centred look
 * in navy.
 */
export function lookOf(name: string): Look {
  return LOOKS[name] ?? { accent: NAVY, letters: 'sans', head: 'centre' };
}

/** Its lower left corner stands at (x, y). */
export function drawnMark(mark: Mark, colour: string, x: number, y: number, size = 16): string {
  // `q` and `Q` keep the scale and the colour from reaching what is drawn next. A size of 24
  // scales the square of 16 by 1.5. The paths bring their own fill operator; with `f*`, the inner
  // shape stays a hole.
  return `q ${size / 16} 0 0 ${size / 16} ${x} ${y} cm ${colour} rg ${MARKS[mark]} Q`;
}
