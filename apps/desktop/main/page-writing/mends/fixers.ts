// Mends that need no model, each for one rule of the page checks.
import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';
import { idCounts } from '../checks/markup-rules.ts';
import { missingP5Calls } from '../checks/script-rules.ts';
import { applySplices } from '../source/tag-splices.ts';

export interface DeterministicFixer {
  rule: string;
  apply: (html: string) => string;
}

export const closeUnterminatedComment: DeterministicFixer = {
  rule: 'no-unterminated-comment',
  apply(html) {
    // Returning the same text tells the caller that nothing was mended.
    const open = openComment(html);
    if (open === -1) return html;
    // Two hyphens would end it too early for some readers.
    const rest = html.slice(open + 4).replace(/-{2,}/g, '–');
    // The closing mark goes at the very end of the page. HTML readers already treat all that
    // follows an open comment as part of it, so nothing hidden comes into view.
    return `${html.slice(0, open)}<!--${rest}-->`;
  },
};

export const routeP5ThroughDrawingContext: DeterministicFixer = {
  rule: 'p5-canvas2d-api',
  apply: (html) =>
    missingP5Calls(html).reduce((page, { name, methods }) => {
      // The lookbehind keeps the name from matching as the tail of a longer name or as a property
      // of another object. With s as the sketch, s.fillText( becomes s.drawingContext.fillText(,
      // which the pattern no longer matches.
      const calls = `(?<![\\w$.])(${name.replaceAll('$', '\\$')})\\s*\\.\\s*(${methods.join('|')})\\(`;
      return page.replace(new RegExp(calls, 'g'), '$1.drawingContext.$2(');
    }, html),
};

/** An id that a script, a selector or a label looks for keeps its places: nobody can tell which one is meant. */
export const renameUnreferencedDuplicateIds: DeterministicFixer = {
  rule: 'duplicate-id',
  apply(html) {
    const doubled = [...idCounts(html)].flatMap(([id, times]) =>
      times > 1 && !isReferenced(html, id) ? id.toLowerCase() : [],
    );
    if (doubled.length === 0) return html;
    // Counts ignore case: ids a, a and A become a, a-2 and A-3, each keeping its own spelling.
    const seen = new Map<string, number>();
    const splices: { start: number; end: number; text: string }[] = [];
    const tags = new TagReader(html);
    while (tags.next()) {
      if (tags.kind !== 'open') continue;
      const span = attributeSpans(html, tags.nameEnd).find(({ name }) => name === 'id');
      const id = span && attributeText(html, span);
      if (!span || !id || !doubled.includes(id.toLowerCase())) continue;
      const count = (seen.get(id.toLowerCase()) ?? 0) + 1;
      seen.set(id.toLowerCase(), count);
      // The last match is the one in the value. For an id of d, the first would be the d in the
      // attribute's own name. The suffix lands before a closing quote.
      const end = span.start + html.slice(span.start, span.end).lastIndexOf(id) + id.length;
      // Start and end are equal, so text is added and none replaced. Offsets refer to the
      // untouched page, which is why the splices are applied together at the end.
      if (count > 1) splices.push({ start: end, end, text: `-${count}` });
    }
    return applySplices(html, splices);
  },
};

/** Each works on what those before it have mended. */
export const DETERMINISTIC_FIXERS: readonly DeterministicFixer[] = [
  closeUnterminatedComment,
  routeP5ThroughDrawingContext,
  renameUnreferencedDuplicateIds,
];

const POINTING = 'href|for|form|list|aria-labelledby|aria-describedby|aria-controls|aria-owns|headers';

/**
 * Searches the page as plain text and ignores case. A chance match only means that the doubled id
 * stays.
 */
function isReferenced(html: string, id: string): boolean {
  const own = id.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  // The third pattern catches selectors handed to unknown functions, such as "#a .b" in go("#a
  // .b"). The boundaries keep a from being found in #ab or #a-b.
  return [
    `getElementById\\s*\\(\\s*(["'\`])${own}\\1`,
    `querySelector(?:All)?\\s*\\(\\s*(["'\`])(?:(?!\\1).)*#${own}(?![\\w-])`,
    `#${own}\\s*[{,:\\s.>+~[]`,
    `\\s(?:${POINTING})\\s*=\\s*(["'])(?:(?!\\1).)*(?<![\\w-])${own}(?![\\w-])`,
  ].some((pattern) => new RegExp(pattern, 'i').test(html));
}

/** Where the comment begins that never ends; -1 when none does. */
function openComment(html: string): number {
  const tags = new TagReader(html);
  let end = 0;
  let holdsText = false;
  while (tags.next()) {
    end = tags.end;
    holdsText =
      tags.kind === 'open' && /^(?:script|style|textarea|title|xmp|iframe|noembed|noframes)$/.test(tags.name);
  }
  // An open comment can only follow the last tag read. If that tag opens an element such as a
  // script or textarea, a comment mark after it is mere text.
  const open = holdsText ? -1 : html.indexOf('<!--', end);
  return open !== -1 && html.indexOf('-->', open) === -1 ? open : -1;
}
