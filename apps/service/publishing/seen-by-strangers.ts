// A page as people on the web get it. What its writers haven't decided yet, and what they hide or only tell themselves, stays with
// them: suggestions with the names of those who made them, hidden slides, rows that a filter hides, notes for the speaker, and what was
// asked of Vyr.
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { withoutPendingBlocks } from '#shared/page/making/pending-block.ts';
import { TagReader } from '#shared/page/markup-tags.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { tagsHolding } from '../../desktop/main/served-pages/real-tags.ts';
import { withoutSpeakerNotes } from '../../desktop/main/served-pages/served-html.ts';

/** It only looks at and cuts plain ASCII, so the page may be bytes that were read one character each. */
export function asStrangersSee(html: string): string {
  const decided = withoutHiddenSlides(withoutSuggestions(withoutSpeakerNotes(html)));
  return withoutBriefs(withoutPendingBlocks(withoutHiddenRows(decided)));
}

interface Cut {
  from: number;
  to: number;
}

/** Until a suggestion is accepted, the old words hold. */
function withoutSuggestions(html: string): string {
  if (!html.includes(SUGGESTION_ATTRS.id)) return html;
  const cuts: Cut[] = [];
  const marks = [...tagsHolding(html, SUGGESTION_ATTRS.id)];
  const ends = endsOf(html, marks);
  for (const { start, end } of marks) {
    const [, kind] = /^<(ins|del)\s/i.exec(html.slice(start, start + 5)) ?? [];
    const to = ends.get(start);
    if (!kind || !to) continue;
    if (kind.toLowerCase() === 'ins') cuts.push({ from: start, to });
    else cuts.push({ from: start, to: end }, { from: html.lastIndexOf('<', to - 1), to });
  }
  return without(
    html,
    joined(cuts).map((cut) => withItsLine(html, cut)),
  );
}

/** A line that was suggested whole goes with its words. */
function withItsLine(html: string, { from, to }: Cut): Cut {
  const before = LINE_START.exec(html.slice(Math.max(0, from - LONGEST_TAG), from));
  const after = LINE_END.exec(html.slice(to, to + 40));
  const isWhole = before && after && before[1]!.toLowerCase() === after[1]!.toLowerCase();
  return isWhole ? { from: from - before[0].length, to: to + after[0].length } : { from, to };
}

const LONGEST_TAG = 1000;
const LINE_START = /<(p|h[1-6]|li|blockquote|pre)(?=[\s>])[^<>]*>\s*$/i;
const LINE_END = /^\s*(?:<br[^<>]*>\s*)?<\/(p|h[1-6]|li|blockquote|pre)\s*>/i;

/** Where all are hidden, people are shown all of them. */
function withoutHiddenSlides(html: string): string {
  if (!html.includes(SKIP_ATTR)) return html;
  const slides = [...tagsHolding(html, 'data-lumivex-slide')].filter(({ start, end }) =>
    SLIDE.test(html.slice(start, end)),
  );
  const hidden = slides.filter(({ start, end }) => HIDDEN.test(html.slice(start, end)));
  if (hidden.length === slides.length) return html;
  const ends = endsOf(html, hidden);
  const cuts = hidden.flatMap(({ start }): Cut[] => {
    const to = ends.get(start);
    return to ? [{ from: start, to }] : [];
  });
  return without(html, joined(cuts));
}

const SLIDE = /\sdata-lumivex-slide(?=[\s=/>])/i;
const HIDDEN = new RegExp(`\\s${SKIP_ATTR}(?=[\\s=/>])`, 'i');

/**
 * The rows that a filter hides stay, as formulas in others name them by number, with cells that hold nothing: neither their words, nor
 * what is behind them.
 */
function withoutHiddenRows(html: string): string {
  if (!html.includes(GRID_ATTRS.grid) || !/\shidden/i.test(html)) return html;
  const cuts: Cut[] = [];
  const isGrid: boolean[] = [];
  /** In a hidden row: how many tables are open around it, and up to where the row was gone through. */
  let row = null as { depth: number; at: number } | null;
  const page = new TagReader(html);
  const keep = (from: number, to: number) => {
    if (row && from > row.at) cuts.push({ from: row.at, to: from });
    if (row) row.at = to;
  };
  while (page.next()) {
    const { kind, name, start, nameEnd, end } = page;
    const isOpen = kind === 'open';
    // Another row, or the end of a part of the table, also ends one that has no end tag.
    if (row?.depth === isGrid.length && ROW_ENDS.has(name) && !(isOpen && name === 'table')) {
      keep(start, end);
      row = null;
    }
    if (name === 'table' && isOpen) isGrid.push(hasAttribute(html.slice(nameEnd, end), GRID_ATTRS.grid));
    else if (name === 'table' && kind === 'close') isGrid.pop();
    else if (isOpen && name === 'tr' && isGrid.at(-1) && hasAttribute(html.slice(nameEnd, end), 'hidden'))
      row = { depth: isGrid.length, at: end };
    else if (row?.depth === isGrid.length && (name === 'td' || name === 'th')) {
      keep(start, nameEnd);
      for (const { index, 0: span } of html.slice(nameEnd, end).matchAll(SPAN))
        keep(nameEnd + index, nameEnd + index + span.length);
      keep(end - 1, end);
    }
  }
  keep(html.length, html.length);
  return without(html, cuts);
}

const ROW_ENDS = new Set(['tr', 'tbody', 'thead', 'tfoot', 'table']);
const SPAN = /\s(?:col|row)span\s*=\s*["']?\d+["']?/gi;

/** `tag` is what stands behind its name. */
function hasAttribute(tag: string, name: string): boolean {
  const names = tag.replace(/=\s*(?:"[^"]*"|'[^']*'|[^\s>]*)/g, '= ');
  return new RegExp(`\\s${name}(?=[\\s=/>])`, 'i').test(names);
}

function withoutBriefs(html: string): string {
  if (!html.includes('data-lx-brief')) return html;
  const cuts = [...tagsHolding(html, 'data-lx-brief')].flatMap(({ start, end }): Cut[] => {
    const brief = /\sdata-lx-brief\s*=\s*(?:"[^"]*"|'[^']*')/i.exec(html.slice(start, end));
    return brief ? [{ from: start + brief.index, to: start + brief.index + brief[0].length }] : [];
  });
  return without(html, joined(cuts));
}

/**
 * Where the elements end that begin with these tags, by where they begin; those that never end are missing. The page is gone through
 * once, however many there are: anybody may have written it, and anybody may ask for it.
 */
function endsOf(html: string, tags: readonly { start: number }[]): Map<number, number> {
  const wanted = new Set(tags.map(({ start }) => start));
  const ends = new Map<number, number>();
  const open = new Map<string, number[]>();
  const page = new TagReader(html);
  while (page.next()) {
    const before = open.get(page.name) ?? [];
    if (page.kind === 'open') open.set(page.name, before).get(page.name)!.push(page.start);
    if (page.kind !== 'close') continue;
    const start = before.pop();
    if (start !== undefined && wanted.has(start)) ends.set(start, page.end);
  }
  return ends;
}

/** In their order, and each by itself. */
function joined(cuts: readonly Cut[]): Cut[] {
  const all: Cut[] = [];
  for (const cut of cuts.toSorted((a, b) => a.from - b.from)) {
    const last = all.at(-1);
    if (last && cut.from <= last.to) last.to = Math.max(last.to, cut.to);
    else all.push({ ...cut });
  }
  return all;
}

function without(html: string, cuts: readonly Cut[]): string {
  let page = '';
  let at = 0;
  for (const { from, to } of cuts) {
    page += html.slice(at, from);
    at = to;
  }
  return page + html.slice(at);
}
