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
  const by = suggestingAs;
  if (by === null || !el.matches(LINES) || !el.closest(DOC_TAB)) return false;
  const words = document.createRange();
  words.selectNodeContents(el);
  const written = textsIn(words).filter(({ text }) => /\S/.test(text.data));
  if (written.every(({ text }) => isOwnNew(text, by))) return false;
  const before = el.outerHTML;
  runDocumentTool((host) => {
    strike(words, by, false);
    if (el.outerHTML !== before) host.commit([{ el: el as HTMLElement, before }], 'Delete');
  });
  reportSuggestionsSoon();
  return true;
}

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, ul, ol, blockquote, pre';
