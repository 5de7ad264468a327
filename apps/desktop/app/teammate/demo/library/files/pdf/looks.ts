// How the firms of the sample papers look on theirs.

export interface Look {
  /** Three shares of red, green and blue, as PDF writes them. */
  accent: string;
  letters: 'sans' | 'serif';
  head: 'mark' | 'band' | 'centre';
}

export const INK = '0.1 0.1 0.12';
export const GREY = '0.42 0.43 0.47';
export const HAIRLINE = '0.84 0.85 0.87';

const NAVY = '0.11 0.2 0.38';
const RED = '0.72 0.13 0.13';
const GREEN = '0.08 0.37 0.28';
const PLUM = '0.36 0.15 0.35';
const TEAL = '0.03 0.42 0.47';
const RUST = '0.68 0.3 0.1';

const LOOKS: Readonly<Record<string, Look>> = {
  'Kaiser & Brandt Properties': { accent: NAVY, letters: 'serif', head: 'centre' },
  'Elbe Savings Bank': { accent: RED, letters: 'sans', head: 'band' },
  'Nordlicht Print': { accent: INK, letters: 'sans', head: 'mark' },
  'Hansa Mutual': { accent: TEAL, letters: 'sans', head: 'band' },
  'Harbour Studio': { accent: GREEN, letters: 'sans', head: 'mark' },
  'Haas Ceramics': { accent: RUST, letters: 'serif', head: 'centre' },
  Hafenstrom: { accent: GREEN, letters: 'sans', head: 'band' },
  Nordnetz: { accent: PLUM, letters: 'sans', head: 'mark' },
  'Tax Office Hamburg-Altona': { accent: INK, letters: 'serif', head: 'mark' },
  'Dr. Lena Vogt': { accent: TEAL, letters: 'serif', head: 'centre' },
  'Nord Sofa': { accent: INK, letters: 'sans', head: 'band' },
};

export function lookOf(name: string): Look {
  return LOOKS[name] ?? { accent: NAVY, letters: 'sans', head: 'mark' };
}
