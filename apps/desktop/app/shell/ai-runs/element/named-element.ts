// Finds the one element that a small request names, such as "Make the second heading blue": it alone is then given to the writer,
// and people go on writing beside it. Only plain requests count, in English. Whatever could mean more is about the whole page.
import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';

const CHANGE =
  /^(?:please |can you |could you )?(?:make|turn|change|colou?r|rewrite|rephrase|reword|shorten|lengthen|simplify|translate|correct|cent(?:re|er)) the (?:(\w+) )?(title|heading|headline|paragraph|list|table|quote)\b(.*)$/is;

/** The rest of the request speaks of something else, too. */
const MORE =
  /[,;\n]|\b(?:and|then|also|all|every|each|others?|its|after|before|below|above|under|beside|between|with|of|like|as|page|section|headings?|headlines?|paragraphs?|lists?|tables?|quotes?|titles?|columns?|rows?)\b/i;

const KINDS: Readonly<Record<string, string>> = {
  title: 'h1',
  heading: 'h1, h2, h3, h4, h5, h6',
  paragraph: 'p',
  list: 'ul, ol',
  table: 'table',
  quote: 'blockquote',
};
const NTH = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth', 'seventh', 'eighth', 'ninth', 'tenth'];
/** There, a title or a table can be one of many. */
const IN_PARTS = '[data-lumivex-slide], [data-lx-sheet-tab]';
const HOLDERS = 'table, ul, ol, blockquote, figure, header, footer, nav, aside, form';

/**
 * Its id. Null when the request isn't certainly about one element alone. `shownTab` counts from 1: people speak of the tab that they
 * see.
 */
export function elementNamedIn(
  doc: Document,
  request: string,
  shownTab: number | null = null,
): { id: string; tagName: string } | null {
  const [, which = '', kind = '', rest = ''] = CHANGE.exec(request.trim()) ?? [];
  if (!kind || MORE.test(rest) || doc.querySelector(IN_PARTS)) return null;
  const tabs = [...doc.querySelectorAll(`[${DOC_TAB_ATTR}]`)];
  const root = tabs.length > 1 ? tabs[(shownTab ?? 0) - 1] : doc.body;
  if (!root) return null;
  const name = kind.toLowerCase().replace('headline', 'heading');
  const all = [...root.querySelectorAll<HTMLElement>(KINDS[name]!)].filter(
    (one) => one.textContent.trim() && !one.parentElement!.closest(HOLDERS),
  );
  // The title is no heading among headings. Without a number, it may be what is meant.
  const isTitled = name === 'heading' && all[0]?.localName === 'h1' && all[1]?.localName !== 'h1';
  const found = pick(isTitled && which ? all.slice(1) : all, which.toLowerCase());
  const id = found && elementIdOf(found);
  return id ? { id, tagName: found.localName } : null;
}

function pick(all: readonly HTMLElement[], which: string): HTMLElement | null {
  if (!which) return all.length === 1 ? all[0]! : null;
  if (which === 'last') return all.at(-1) ?? null;
  const digits = /^(\d+)(?:st|nd|rd|th)$/.exec(which)?.[1];
  return all[digits ? Number(digits) - 1 : NTH.indexOf(which)] ?? null;
}
