/** Makes chips of places in the text. */
import { LINKED_LABEL_ATTR, LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import type { Place } from '#shared/documents/linked/places.ts';

/**
 * Wraps places of one text into the chips that the maker gives for them, and answers those in their order. A place that
 * begins within the one before is left out. With `keepCaret`, a bare caret in the text stays where it is.
 */
export function wrapPlaces<P extends Place>(
  text: Text,
  places: readonly P[],
  makeChip: (place: P) => HTMLElement,
  keepCaret = false,
): HTMLElement[] {
  const selection = getSelection();
  const caret =
    keepCaret && selection?.isCollapsed && selection.anchorNode === text ? selection.anchorOffset : null;
  const pieces: { node: Text | HTMLElement; from: number; to: number }[] = [];
  let end = 0;
  const plain = (to: number) => {
    if (to > end) pieces.push({ node: new Text(text.data.slice(end, to)), from: end, to });
  };
  for (const place of [...places].sort((a, b) => a.at - b.at)) {
    if (place.at < end) continue;
    plain(place.at);
    const chip = makeChip(place);
    end = place.at + place.len;
    chip.textContent = text.data.slice(place.at, end);
    pieces.push({ node: chip, from: place.at, to: end });
  }
  plain(text.length);
  text.replaceWith(...pieces.map(({ node }) => node));
  if (caret !== null) {
    const holding = pieces.filter(({ from, to }) => from <= caret && caret <= to);
    const words = holding.find(({ node }) => node instanceof Text);
    if (words) selection!.collapse(words.node, caret - words.from);
    else if (holding[0]) {
      const behind = document.createRange();
      behind.setStartAfter(holding[0].node);
      selection!.collapse(behind.startContainer, behind.startOffset);
    }
  }
  return pieces.flatMap(({ node }) => (node instanceof HTMLElement ? node : []));
}

export function newChip(id: string, label: string): HTMLElement {
  const chip = document.createElement('span');
  chip.setAttribute(LINKED_VALUE_ATTR, id);
  chip.setAttribute(LINKED_LABEL_ATTR, label);
  return chip;
}

/** "v-" for a value, "p-" for a pair, and eight letters or digits. */
export function newLinkId(kind: 'v' | 'p'): string {
  const letters = crypto.getRandomValues(new Uint8Array(8));
  return `${kind}-${Array.from(letters, (byte) => (byte % 36).toString(36)).join('')}`;
}
