// What is read aloud of the words on a slide or a page.
import type { InventoryBox, InventoryItem, InventorySlide } from '#shared/motion/video/inventory.ts';

const SLIDE_MAX = 900;
const PARTS_MAX = 9;

/** The paragraphs of a box, as the deck's player shows them one after another. Headings are none. */
export function partsOf({ items }: Pick<InventoryBox, 'items'>): InventoryItem[] {
  return items.filter(({ kind }) => kind === 'paragraph' || kind === 'list-item' || kind === 'quote');
}

export function sentence(text: string): string {
  // "Dear Mr Reyes," ends here, too.
  const line = text
    .replace(/\s+/g, ' ')
    .replace(/[\s,;]+$/, '')
    .trim();
  return !line || /[.!?…:。！？]["'”’»)\]]*$/.test(line) ? line : `${line}.`;
}

/** Page numbers, addresses and the small print. */
export function unspokenBox(text: string): boolean {
  const line = text.trim();
  return /^(?:(?:page|slide)?\s*\d{1,3}(?:\s*\/\s*\d{1,3})?|https?:\S+|www\.\S+|\S+@\S+|[©®].*|source[s]?\s*:.*)$/i.test(
    line,
  );
}

/** Nobody says the signs between the cells of a table. */
export function spokenItem({ kind, text }: Pick<InventoryItem, 'kind' | 'text'>): string {
  if (kind !== 'table') return text;
  const rows = text.split(' ; ').map((row) => row.split('|').map((cell) => cell.trim()));
  return rows.map((cells) => cells.filter(Boolean).join(', ')).join('. ');
}

export function excerptForSlide({ title, boxes }: Pick<InventorySlide, 'title' | 'boxes'>): string {
  const heading = title.trim();
  const parts = heading ? [sentence(heading)] : [];
  for (const { text, items } of boxes) {
    const words = text.trim();
    if (!words || words === heading || unspokenBox(words)) continue;
    const rows = items.filter((item) => item.kind === 'list-item' && item.text.trim());
    const holdsTitle = items.some((item) => item.kind === 'heading' && item.text.trim() === heading);
    if (rows.length >= 2) parts.push(...rows.map((row) => sentence(row.text)));
    else if (!holdsTitle) parts.push(spokenBox(words, items));
  }
  return parts.slice(0, PARTS_MAX).join(' ').slice(0, SLIDE_MAX);
}

function spokenBox(words: string, items: readonly InventoryItem[]): string {
  if (!items.some(({ kind }) => kind === 'table')) return sentence(words);
  return items
    .map((item) => sentence(spokenItem(item)))
    .filter(Boolean)
    .join(' ');
}
