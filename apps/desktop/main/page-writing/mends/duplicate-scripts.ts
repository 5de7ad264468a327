// A model that repeats a script wires everything twice: each press then counts double. The first copy stays.
import { attributeSpans, attributeText, TagReader } from '#shared/page/markup-tags.ts';
import { applySplices } from '../source/tag-splices.ts';

/**
 * Three equal scripts give copies 3 but two ranges, since the first one is not listed for removal.
 */
export interface DuplicateScripts {
  copies: number;
  /** Of one copy's text. */
  bytes: number;
  removeRanges: { start: number; end: number }[];
}

/** Shorter ones may well be meant twice. */
const SHORTEST = 80;
const WIRES = /addEventListener|\.on[a-z]+\s*=|querySelector|getElementById|setInterval|MutationObserver/;
/**
 * Matches the types that a browser does not run as script. An empty type, module and the usual
 * JavaScript types fail the lookahead, so they don't match; application/json does.
 */
const NON_EXEC_TYPE = /^(?!\s*(?:module|(?:text|application)\/(?:java|ecma)script)?\s*$)/i;

export function duplicateInlineScripts(html: string): DuplicateScripts[] {
  // Only the trimmed body decides what is a copy; other attributes on the tags play no part.
  // Groups keep page order, which makes the first span the one that stays.
  const byBody = Map.groupBy(inlineScriptSpans(html), ({ body }) => body.trim());
  return [...byBody].flatMap(([text, spans]) => {
    if (spans.length === 1 || text.length < SHORTEST || !WIRES.test(text)) return [];
    // Such a script may act on the place where it stands, so equal text can still do different
    // work.
    if (text.includes('document.currentScript')) return [];
    const removeRanges = spans.slice(1).map(({ start, end }) => ({ start, end }));
    return { copies: spans.length, bytes: text.length, removeRanges };
  });
}

export function removeDuplicateInlineScripts(html: string): string {
  // A line break right after a removed script goes too: two characters for CRLF, one for LF,
  // otherwise none. The pattern also matches nothing, so exec can't return null here.
  const splices = duplicateInlineScripts(html)
    .flatMap(({ removeRanges }) => removeRanges)
    .map(({ start, end }) => ({
      start,
      end: end + /^(?:\r?\n)?/.exec(html.slice(end, end + 2))![0].length,
      text: '',
    }));
  return applySplices(html, splices);
}

function inlineScriptSpans(html: string): { start: number; end: number; body: string }[] {
  const tags = new TagReader(html);
  const spans: { start: number; end: number; body: string }[] = [];
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'script') continue;
    // The reader changes as it moves on, so the opening tag's offsets are copied before the next
    // call brings the closing tag.
    const { start, end: bodyStart, nameEnd } = tags;
    const attributes = attributeSpans(html, nameEnd);
    const type = attributes.find(({ name }) => name === 'type');
    if (!tags.next()) break;
    const isRun = !type || !NON_EXEC_TYPE.test(attributeText(html, type));
    if (isRun && !attributes.some(({ name }) => name === 'src'))
      spans.push({ start, end: tags.end, body: html.slice(bodyStart, tags.start) });
  }
  return spans;
}
