/**
 * Whoever suggests deletes no lines, from a menu either: their words are struck, and the lines go once that is accepted. A picture among
 * them can't be struck, and stays.
 */
import { textsIn } from '../blocks/range-nodes.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import { isOwnNew, strike } from './suggestion-edits.ts';
import { reportSuggestionsSoon, suggestingAs } from './suggestions.ts';

/** Answers whether the element stays, struck. */
export function strikeInstead(el: Element): boolean {
  return el.matches(LINES) && strikeAll([el]);
}

/** The same for the cells of a row, of a column, or of a whole table that is to go. */
export function strikeAll(els: readonly Element[]): boolean {
  const by = suggestingAs;
  if (by === null || !els[0]?.closest(DOC_TAB)) return false;
  const stretches = els.map((el) => {
    const words = document.createRange();
    words.selectNodeContents(el);
    return words;
  });
  const written = stretches.flatMap(textsIn).filter(({ text }) => /\S/.test(text.data));
  if (written.every(({ text }) => isOwnNew(text, by))) return false;
  const before = els.map((el) => ({ el: el as HTMLElement, before: el.outerHTML }));
  runDocumentTool((host) => {
    for (const words of stretches) strike(words, by, false);
    host.commit(
      before.filter((each) => each.el.outerHTML !== each.before),
      'Delete',
    );
  });
  reportSuggestionsSoon();
  return true;
}

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, ul, ol, blockquote, pre, table, tr, td, th, caption, figcaption';
