// The words around an element in its block, by which people tell one place from another.

export interface PlaceAround {
  before: string;
  after: string;
}

/** Each side is cut between words, and says so. */
export function placeAround(el: Element): PlaceAround {
  try {
    const block = el.parentElement?.closest(BLOCK) ?? el.parentElement;
    if (!block) return { before: '', after: '' };
    const range = el.ownerDocument.createRange();
    range.selectNodeContents(block);
    range.setEndBefore(el);
    const before = squashed(range.toString());
    range.selectNodeContents(block);
    range.setStartAfter(el);
    return { before: endOf(before), after: startOf(squashed(range.toString())) };
  } catch {
    return { before: '', after: '' };
  }
}

const BLOCK = 'p, h1, h2, h3, h4, h5, h6, li, td, th, blockquote, figcaption, dt, dd, pre, div, section';
const AROUND = 40;
/** A word that is cut by no more than this is left out. */
const MOST_LEFT_OUT = 12;

function endOf(text: string): string {
  if (text.length <= AROUND) return text;
  const kept = text.slice(-AROUND);
  const space = kept.indexOf(' ');
  return `…${space > 0 && space < MOST_LEFT_OUT ? kept.slice(space + 1) : kept}`;
}

function startOf(text: string): string {
  if (text.length <= AROUND) return text;
  const kept = text.slice(0, AROUND);
  const space = kept.lastIndexOf(' ');
  return `${space > AROUND - MOST_LEFT_OUT ? kept.slice(0, space) : kept}…`;
}

/** The space next to the element stays. */
function squashed(text: string): string {
  return text.replace(/\s+/g, ' ');
}
