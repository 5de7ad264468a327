// A slide as a plain run of blocks, for a deck that doesn't say where its boxes stand.
import { type Deck, type DeckMedia, type DeckSlide, linesOf, type SlideBox, wordsOf } from './deck.ts';

export type SlideBlock =
  | { t: 'title'; text: string }
  | { t: 'bullet'; text: string; lvl: number }
  | { t: 'image'; url: string }
  | { t: 'table'; rows: string[][] };

/** Laid out, nothing that the deck says would be missing. */
export function canBeLaidOut({ width, height, slides }: Deck): boolean {
  const isPlaced = (box: SlideBox): boolean => box.place !== null || (box.kind === 'shape' && !hasWords(box));
  return width > 0 && height > 0 && slides.every(({ boxes }) => boxes.every(isPlaced));
}

export function slideBlocks({ boxes }: DeckSlide, media: DeckMedia): SlideBlock[] {
  return boxes.flatMap((box): SlideBlock[] => {
    if (box.kind === 'table')
      return [{ t: 'table', rows: box.rows.map(({ cells }) => cells.map(({ text }) => linesOf(text))) }];
    if (box.kind === 'picture') return media.has(box.media) ? [{ t: 'image', url: media.get(box.media)! }] : [];
    if (box.kind === 'object' || !box.text || !hasWords(box)) return [];
    if (box.isTitle) return [{ t: 'title', text: linesOf(box.text) }];
    return box.text.paragraphs
      .map((paragraph) => ({ t: 'bullet' as const, text: wordsOf(paragraph), lvl: paragraph.level }))
      .filter(({ text }) => text.trim());
  });
}

function hasWords({ text }: SlideBox & { kind: 'shape' }): boolean {
  return text !== undefined && linesOf(text) !== '';
}
