/**
 * The tracked suggestions of a document: whether the person suggests at the moment, what there is to decide on, and what a
 * decision does. The shell hears the list shortly after every change of it.
 */

import { handingOn } from '#shared/documents/dom/chips.ts';
import { SUGGESTED, SUGGESTION_ATTRS, type SuggestionRow } from '#shared/documents/suggestion-marks.ts';
import type { SuggestionChoice, SuggestionMode } from '#shared/documents/tool-commands.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { __asInternal, chromeStyle, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onElementsAdded } from '../../core/hygiene/page-watch.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { withSelectionPreserved } from '../blocks/inline-format.ts';
import { nextAuthored, previousAuthored } from '../keys/block-joins.ts';
import { removeEmptied } from '../keys/emptied-blocks.ts';
import { runDocumentTool } from '../paragraphs/document-editor.ts';
import { currentTab } from '../session/document-places.ts';
import { DOC_TAB, isBlank } from '../session/text-hosts.ts';
import { changesAsOneStep } from '../session/text-session.ts';
import { grids, liveCellAt } from '../tables/grid-neighbour.ts';
import { tableOperation } from '../tables/table-structure.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';

/** The name of the person while what they type is only suggested; null while they write. */
export let suggestingAs: string | null = null;

export const SUGGESTION_COMMANDS: ToolbarCommands = {
  docSuggesting({ value = '' }) {
    const { on, by } = JSON.parse(value) as Partial<SuggestionMode>;
    suggestingAs = on ? String(by ?? '') : null;
  },
  docSuggestions: report,
  docResolveSuggestions({ value = '' }) {
    const { ids, accept } = JSON.parse(value) as Partial<SuggestionChoice>;
    resolveSuggestions(Array.isArray(ids) ? ids : [], accept === true);
  },
  docRevealSuggestion: ({ value = '' }) => revealSuggestion(value),
};

export function installSuggestions(): void {
  chromeStyle('lx-suggestions', 'suggestion-css', LOOK);
  // Undo and other people bring and take marks, too.
  onElementsAdded((el) => {
    if (el.closest(DOC_TAB) && (reported > 0 || el.querySelector(SUGGESTED))) reportSuggestionsSoon();
  });
}

/** In the order in which they first occur. */
export function listSuggestions(scope: ParentNode): SuggestionRow[] {
  const byId = new Map<string, { by: string; at: string; ins: string; del: string }>();
  for (const mark of scope.querySelectorAll(SUGGESTED)) {
    const [id, by, at] = [SUGGESTION_ATTRS.id, SUGGESTION_ATTRS.by, SUGGESTION_ATTRS.at].map(
      (name) => mark.getAttribute(name) ?? '',
    ) as [string, string, string];
    const known = byId.get(id) ?? { by, at, ins: '', del: '' };
    known[mark.localName as 'ins' | 'del'] += shownText(mark);
    byId.set(id, known);
  }
  return [...byId].map(([id, { by, at, ins, del }]) => {
    const text = shortened(ins || del);
    const row = { id, text, by, at };
    if (ins && del) return { ...row, kind: 'replace', replaced: shortened(del) };
    return { ...row, kind: ins ? 'ins' : 'del' };
  });
}

/** Makes suggestions final, or takes them back; those of the whole tab when the list is empty. */
export function resolveSuggestions(ids: readonly string[], accept: boolean): void {
  const tab = currentTab();
  const marks = [...(tab?.querySelectorAll(SUGGESTED) ?? [])].filter(
    (mark) => !ids.length || ids.includes(mark.getAttribute(SUGGESTION_ATTRS.id)!),
  );
  if (!tab || !marks.length) return;
  const label = accept ? 'Accept suggestion' : 'Reject suggestion';
  changesAsOneStep(label, () => {
    runDocumentTool((host) => {
      for (const [table, chosen] of Map.groupBy(marks, (mark) => liveCellAt(mark)?.closest('table') ?? null)) {
        const blocks = new Set(chosen.map((mark) => host.blockOf(mark)).filter((block) => block !== null));
        if (table) {
          const cells = [...new Set(chosen.flatMap((mark) => liveCellAt(mark) ?? []))];
          grids.changeCells(table, cells, label, () => decide(chosen, blocks, accept, tab));
          continue;
        }
        const before = new Map([tab, ...blocks].map((block) => [block, block.outerHTML]));
        decide(chosen, blocks, accept, tab);
        const changed = [...blocks].every((block) => block.isConnected)
          ? [...blocks].filter((block) => block.outerHTML !== before.get(block))
          : [tab];
        host.commit(
          changed.map((el) => ({ el, before: before.get(el)! })),
          label,
        );
      }
    });
    // A line may have gone with the mark of its note.
    documents.reconcileFootnotes();
  });
  reportSuggestionsSoon();
}

function decide(marks: readonly Element[], blocks: Iterable<Element>, accept: boolean, tab: Element): void {
  handingOn(marks, () => {
    // The person may be writing in one of the blocks.
    withSelectionPreserved(() => {
      for (const mark of marks) {
        if ((mark.localName === 'ins') === accept) mark.replaceWith(...mark.childNodes);
        else mark.remove();
      }
    });
  });
  // A row goes once those below it have gone.
  for (const block of [...blocks].reverse()) {
    block.normalize();
    if (!takeAwayEmptied(block, tab, accept)) keepLineOpen(block);
  }
}

/** A line that was suggested whole goes with its words, unless it is the only one there or waits to be written in. */
function takeAwayEmptied(line: Element, tab: Element, accept: boolean): boolean {
  if (line.matches('td, th')) return takeAwayEmptiedRow(line.closest('tr')!, accept);
  const isLine = line.matches('p, h1, h2, h3, h4, h5, h6, li, blockquote, pre');
  const holder = line.parentElement;
  if (!isLine || !holder || !isBlank(line) || line.hasAttribute('data-lx-placeholder')) return false;
  if (line.querySelector(`${NO_WORDS}, li, hr, table`)) return false;
  const isAlone = !previousAuthored(line) && !nextAuthored(line);
  if (isAlone && !holder.matches('ul, ol')) return false;
  line.remove();
  removeEmptied(holder, tab);
  return true;
}

/** The same for the row of a table: all its words came, or were to go, with what was decided on. */
function takeAwayEmptiedRow(row: HTMLTableRowElement, accept: boolean): boolean {
  const table = row.closest('table');
  // It has gone with its last cell.
  if (!table) return true;
  const isAlone = ![...table.rows].some((other) => other !== row && !isOverlayElement(other));
  // A table that was suggested whole goes with its last row.
  if ((isAlone && accept) || !isBlank(row) || row.querySelector(NO_WORDS)) return false;
  return tableOperation(row.cells[0]!, 'deleteRow');
}

/** Scrolls to a suggestion and flashes it. */
export function revealSuggestion(id: string): void {
  const marks = currentTab()?.querySelectorAll<HTMLElement>(SUGGESTED) ?? [];
  const mark = [...marks].find((each) => each.getAttribute(SUGGESTION_ATTRS.id) === id);
  if (!mark) return;
  const still = prefersReducedMotion();
  __asInternal(() => mark.scrollIntoView({ block: 'center', behavior: still ? 'auto' : 'smooth' }));
  mark.animate?.([{ backgroundColor: 'rgba(251, 188, 4, .45)' }, { backgroundColor: 'transparent' }], {
    duration: 1200,
    easing: 'ease-out',
  });
  // Whoever looks at it goes on writing there.
  getSelection()?.collapse(mark, mark.childNodes.length);
}

export function reportSuggestionsSoon(): void {
  clearTimeout(reporting);
  reporting = setTimeout(report, REPORT_MS);
}

/** A line whose words are all gone needs a break in it, or there would be no line. */
export function keepLineOpen(block: Element): void {
  if (isBlank(block) && !block.querySelector('br, img, svg, video')) block.append(document.createElement('br'));
}

/** What somebody has put into a line without writing. */
const NO_WORDS = 'img, svg, video, audio, iframe, canvas, object, input, button, [data-lx-object]';
const REPORT_MS = 300;
const LONGEST_TEXT = 200;

let reporting: ReturnType<typeof setTimeout> | undefined;
/** How many the shell knows of. */
let reported = 0;

function report(): void {
  const tab = currentTab();
  const suggestions = tab ? listSuggestions(tab) : [];
  reported = suggestions.length;
  postToHost('doc:ui', { suggestions });
}

/** An equation holds its source, too. */
function shownText(mark: Element): string {
  if (!mark.querySelector('annotation')) return mark.textContent;
  const copy = mark.cloneNode(true) as Element;
  for (const source of copy.querySelectorAll('annotation')) source.remove();
  return copy.textContent;
}

function shortened(text: string): string {
  return oneLine(text).slice(0, LONGEST_TEXT);
}

/**
 * Drawn without colours and lines of the text itself: the browser copies those into the words that it writes beside a
 * mark.
 */
const LOOK = `
${DOC_TAB} ${SUGGESTED} {
  text-decoration: none;
  background: linear-gradient(#16825414, #16825414);
  box-shadow: 0 1.5px #168254;
  border-radius: 2px 2px 0 0;
  box-decoration-break: clone;
  -webkit-box-decoration-break: clone;
}
${DOC_TAB} del[${SUGGESTION_ATTRS.id}] {
  background: linear-gradient(#b3382c, #b3382c) 0 56% / 100% 1.5px no-repeat, linear-gradient(#b3382c12, #b3382c12);
  box-shadow: none;
  opacity: 0.7;
}`;
