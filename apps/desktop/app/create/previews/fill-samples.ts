// Writes neutral words over those that a design's own page is shown with. Each place gets about as many as it had, so that the
// page keeps its shape.
import type { PreviewCopy } from './sample-copy.ts';

/** Answers how many places it has filled: none in a page that doesn't mark its words as samples. */
export function fillSamples(page: Document, copy: PreviewCopy): number {
  if (!page.body?.querySelector(SAMPLE)) return 0;
  const next = inTurns();
  const cells = copy.tableRows.flat();
  let filled = 0;
  for (const place of page.body.querySelectorAll(PLACES)) {
    const before = place.textContent?.trim() ?? '';
    if (!before || place.childElementCount > 0 || place.closest('h1')) continue;
    const words = wordsFor(place, before, { ...copy, cells }, next);
    if (!words) continue;
    place.textContent = words;
    filled++;
  }
  return filled;
}

/** A place for words that has been written in. */
const SAMPLE = '[data-lx-slot]';
const PLACES = 'h2, h3, h4, p, li, blockquote, th, td, figcaption, dt, dd';
const FIGURE = /^[\p{Sc}\d][\d.,:%\s\p{Sc}+-]*$/u;
/** What is shorter is a label and no sentence. */
const LABEL_LETTERS = 32;

type Turns = (list: readonly string[]) => string;

function wordsFor(
  place: Element,
  before: string,
  copy: PreviewCopy & { cells: string[] },
  next: Turns,
): string {
  const name = place.localName;
  if (/^h\d$/.test(name)) return next(copy.headings);
  if (name === 'blockquote') return copy.quote;
  if (name === 'th') return next(copy.tableHead);
  if (name === 'td') return next(copy.cells);
  if (FIGURE.test(before)) return next(copy.stats);
  if (place.matches('[data-lx-style="subtitle"]')) return copy.lead;
  if (name === 'li' && (place.parentElement?.childElementCount ?? 0) > 1) return next(copy.items);
  return before.length < LABEL_LETTERS
    ? next(copy.labels)
    : sentencesOf(before.length, () => next(copy.sentences));
}

function sentencesOf(letters: number, next: () => string): string {
  let words = next();
  for (let more = next(); more && words.length + more.length < letters; more = next()) words += ` ${more}`;
  return words;
}

/** Each list starts over when it has been said whole. */
function inTurns(): Turns {
  const turns = new Map<readonly string[], number>();
  return (list) => {
    const turn = turns.get(list) ?? 0;
    turns.set(list, turn + 1);
    return list[turn % list.length] ?? '';
  };
}
