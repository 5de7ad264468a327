// Papers by the names that print options know them by, and the room on a sheet. Lengths are inches; a page counts 96
// pixels to the inch.

export interface Paper {
  w: number;
  h: number;
}

export const PX_PER_IN = 96;

const mm = (w: number, h: number): Paper => ({ w: w / 25.4, h: h / 25.4 });

export const A4 = mm(210, 297);
export const A4_LONG_SIDE_IN = A4.h;

/** Upright, by the name in lower case. */
export const PAPER_INCHES: Readonly<Record<string, Paper>> = {
  letter: { w: 8.5, h: 11 },
  legal: { w: 8.5, h: 14 },
  tabloid: { w: 11, h: 17 },
  ledger: { w: 17, h: 11 },
  a0: mm(841, 1189),
  a1: mm(594, 841),
  a2: mm(420, 594),
  a3: mm(297, 420),
  a4: A4,
  a5: mm(148, 210),
  a6: mm(105, 148),
};

/** The room for content between equal margins, in whole pixels. */
export function printableArea(paper: Paper, marginIn: number, isLandscape = false) {
  const px = (inches: number) => Math.round((inches - 2 * marginIn) * PX_PER_IN);
  const { w, h } = isLandscape ? { w: paper.h, h: paper.w } : paper;
  return { width: px(w), height: px(h) };
}
