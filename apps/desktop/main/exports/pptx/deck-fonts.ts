// The typefaces of a presentation: those that travel in it, and the name by which each text asks for its own.

import { toEot } from '../fonts/eot.ts';
import {
  addFontDemand,
  type FamilyNames,
  type FontDemand,
  familiesOf,
  normalizeFamily,
} from '../fonts/font-demand.ts';
import { webSafeFont } from '../fonts/run-font.ts';
import { type EmbeddedFace, embeddableFontsFor, type FontDependencies } from '../fonts/select-faces.ts';
import { sfntTable, sniffFontFormat, viewOf } from '../fonts/sfnt.ts';
import type { CapturedDeck } from './captured-deck.ts';

export interface DeckFonts {
  /** The typeface that a text with this CSS font stack is written in. */
  typefaceOf(stack: string): string;
  /** How far below the middle of their line its letters stand on a page, in sizes of the letters. */
  letterDropOf(stack: string): number;
  /** What most words are written in. */
  main: string;
  embedded: EmbeddedTypeface[];
}

export interface EmbeddedTypeface {
  name: string;
  styles: Partial<Record<FaceStyle, Uint8Array>>;
}

/** As the file names them, in its order. */
export const FACE_STYLES = ['regular', 'bold', 'italic', 'boldItalic'] as const;
export type FaceStyle = (typeof FACE_STYLES)[number];

/** Nearly that of every typeface. */
const USUAL_DROP = 0.35;
const USUAL_TYPEFACE = 'Arial';

export async function deckFonts(
  deck: CapturedDeck,
  { files, urls }: { files: Uint8Array[]; urls: string[] },
  log: FontDependencies['log'],
): Promise<DeckFonts> {
  const demand: FontDemand = new Map();
  const names: FamilyNames = new Map();
  const letters = new Map<string, number>();
  for (const { text, fontStack } of runsOf(deck)) {
    addFontDemand(demand, fontStack, text, names);
    letters.set(fontStack, (letters.get(fontStack) ?? 0) + text.length);
  }

  const typefaces = new Map<string, EmbeddedTypeface & { drop: number }>();
  for (const face of await embeddableFontsFor(files, demand, names, urls, { log })) {
    // Presentation programs draw no other outlines.
    const file = sniffFontFormat(face.data) === 'ttf' ? toEot(face.data) : undefined;
    if (!file) continue;
    const key = normalizeFamily(face.family);
    const known = typefaces.get(key) ?? { name: face.family, styles: {}, drop: letterDrop(face.data) };
    known.styles[styleOf(face)] = file;
    typefaces.set(key, known);
  }

  const keys = new Set(typefaces.keys());
  const ownOf = (stack: string) => typefaces.get(normalizeFamily(familiesOf(stack)[0] ?? ''));
  const typefaceOf = (stack: string) => ownOf(stack)?.name ?? webSafeFont(stack, keys) ?? USUAL_TYPEFACE;
  const [most = ''] = [...letters].sort(([, a], [, b]) => b - a)[0] ?? [];
  return {
    typefaceOf,
    letterDropOf: (stack) => ownOf(stack)?.drop ?? USUAL_DROP,
    main: typefaceOf(most),
    embedded: [...typefaces.values()],
  };
}

function runsOf(deck: CapturedDeck) {
  return deck.bands
    .flatMap(({ items }) => items)
    .flatMap((item) => (item.kind === 'text' ? item.paragraphs : []))
    .flatMap(({ runs }) => runs);
}

function styleOf({ bold, italic }: EmbeddedFace): FaceStyle {
  return bold ? (italic ? 'boldItalic' : 'bold') : italic ? 'italic' : 'regular';
}

function letterDrop(font: Uint8Array): number {
  const head = sfntTable(font, 'head', 54);
  const lines = sfntTable(font, 'hhea', 36);
  if (!head || !lines) return USUAL_DROP;
  const [up, down] = [viewOf(lines).getInt16(4), viewOf(lines).getInt16(6)];
  return (up + down) / 2 / viewOf(head).getUint16(18) || USUAL_DROP;
}
