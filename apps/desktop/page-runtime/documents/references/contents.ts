/**
 * The contents of a tab: its headings, each with the page it is on. Nobody writes in them; they follow the headings.
 *
 *   <nav data-lx-toc><a href="#scope" data-lx-toc-level="2">Scope<span data-lx-field="page-of" …>3</span></a></nav>
 */

import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_TAB_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
  FLOWS_ATTR,
  TOC_ATTR,
  TOC_LEVEL_ATTR,
} from '#shared/documents/document-markup.ts';
import { heldLine } from '#shared/documents/dom/held-text.ts';
import { EMPTY_CONTENTS } from '#shared/documents/empty-contents.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { i18n } from '../../core/frame/frame-strings.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isTyping } from '../../core/history/cut-typing.ts';
import { addUndoFollowers, afterHistoryStep } from '../../core/history/undo-history.ts';
import { onChildrenChanged } from '../../core/hygiene/page-watch.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildFormatChangeOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { opInnerHTML } from '../../core/operations/inner-markup.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { paginateToTheEnd } from '../pages/paginate.ts';
import { insertBelow } from '../writing/at-caret.ts';
import { fillPageOfFields, fillPagesIn } from './fields.ts';
import { afterOthers, comesFromOthers, watchOthers } from './others-changes.ts';

export function insertContents(): void {
  const contents = document.createElement('nav');
  contents.setAttribute(TOC_ATTR, '');
  contents.setAttribute('contenteditable', 'false');
  const isPlaced = insertBelow(contents, 'Contents', () => {
    // What stands on every page lists no headings.
    const head = contents.closest(`[${DOC_HEADER_ATTR}], [${DOC_FOOTER_ATTR}]`);
    if (head?.hasAttribute(DOC_HEADER_ATTR)) head.after(contents);
    else head?.before(contents);
  });
  const tab = contents.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
  if (isPlaced && tab) refresh(tab);
}

/** Follows the headings while they come and go; started once, when the paper is first opened for writing. */
export function watchTocHeadings(): void {
  if (followsHeadings || !__EDITOR_MODE_DETECT__ || !docShellOn) return;
  followsHeadings = true;
  onChildrenChanged((records) => {
    // A change of a whole book has a record for each paragraph, and looking for contents goes through all of it.
    for (const [tab, its] of Map.groupBy(records, ({ target }) => tabOf(elementOf(target)))) {
      if (!tab?.querySelector(TOC) || !its.some(concernsContents)) continue;
      if (comesFromOthers()) {
        theirs.add(tab);
        lookAtTheirs();
      } else scheduleTocRefresh(tab, MOVED_MS);
    }
  });
  // Words are also replaced, accepted and mended, by the person and by Vyr.
  addUndoFollowers((entry) => {
    if (!isTyping(entry)) followAllHeadings();
    return [];
  });
  afterHistoryStep(followAllHeadings);
  for (const channel of ['apply-ai-edit-done', 'apply-ai-range-edit'] as const)
    onHostMessage(channel, followAllHeadings);
  watchOthers();
}

function followAllHeadings(): void {
  for (const nav of document.querySelectorAll(TOC)) {
    const tab = tabOf(nav);
    if (tab) scheduleTocRefresh(tab, MOVED_MS);
  }
}

/** Contents that came with the page and list nothing yet. */
export function fillEmptyContents(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || __EDITOR_READONLY) return;
  for (const nav of document.querySelectorAll(TOC)) {
    const tab = nav.querySelector('a') ? null : nav.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`);
    if (tab) scheduleTocRefresh(tab, MOVED_MS);
  }
}

/** Brings all contents up to date at once: for whoever needs the page's words as they stay. */
export function listHeadingsNow(): void {
  if (!docShellOn || __EDITOR_READONLY) return;
  for (const tab of new Set([...document.querySelectorAll(TOC)].map(tabOf))) if (tab) refresh(tab);
}

/** For typing in a heading. */
export function followTypedHeading(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn) return;
  const heading = elementOf(getSelection()?.anchorNode)?.closest(HEADING);
  const tab = tabOf(heading);
  if (tab?.querySelector(TOC)) scheduleTocRefresh(tab, TYPED_MS);
}

/** Brings the contents of a tab up to date after the wait. Every call starts the wait again. */
export function scheduleTocRefresh(tab: HTMLElement, wait: number): void {
  waiting.add(tab);
  clearTimeout(tocRefreshTimer);
  tocRefreshTimer = setTimeout(() => {
    const tabs = [...waiting].filter((each) => each.isConnected);
    waiting.clear();
    try {
      if (!__EDITOR_READONLY) for (const each of tabs) refresh(each);
    } catch (error) {
      console.warn('[doc-toc] refresh failed', String(error).slice(0, 120));
    }
  }, wait);
}

/** Lists the tab's headings anew. Entries that are still right stay as they are; answers whether any was not. */
export function buildDocToc(nav: HTMLElement, tab: HTMLElement): boolean {
  const entries = headingsOf(tab).map(entryFor);
  if (!entries.length) entries.push(emptyEntry());
  const wanted = entries.map(entryKey);
  const old = entriesOf(nav);
  const known = old.map(entryKey);
  if (wanted.length === known.length && wanted.every((key, index) => key === known[index])) return false;
  nav.replaceChildren(
    ...entries.map((entry, index) => {
      const at = known.indexOf(wanted[index]!);
      if (at < 0) return withPageOf(old, entry);
      known[at] = '';
      return old[at]!;
    }),
  );
  return true;
}

const TOC = `nav[${TOC_ATTR}]`;
const HEADING = 'h1, h2, h3, h4, h5, h6';
const TYPED_MS = 500;
const MOVED_MS = 300;

const waiting = new Set<HTMLElement>();
let tocRefreshTimer: ReturnType<typeof setTimeout> | undefined;
/** Tabs whose headings others have changed. */
const theirs = new Set<HTMLElement>();
const lookAtTheirs = afterOthers(() => {
  for (const tab of theirs) scheduleTocRefresh(tab, 0);
  theirs.clear();
});
let followsHeadings = false;

function refresh(tab: HTMLElement): void {
  const changed = [...tab.querySelectorAll<HTMLElement>(TOC)].filter((nav) => {
    const before = opInnerHTML(nav);
    // The shell hears of it here, so it is no part of what is being typed.
    typing?.forget();
    const isChanged = buildDocToc(nav, tab);
    if (isChanged) {
      // They take room themselves, and the headings below them can come to other pages.
      paginateToTheEnd();
      fillPagesIn(nav);
      if (tab.hasAttribute(FLOWS_ATTR)) takePagesFromAbove(nav);
    }
    typing?.forget();
    if (!isChanged) return false;
    assignIdsToDescendants(nav);
    emitOperation(buildFormatChangeOp(nav, before));
    sendContentChanged(buildCssSelector(nav), { elements: [nav], machine: true });
    return true;
  });
  if (changed.length) fillPageOfFields();
}

function tabOf(el: Element | null | undefined): HTMLElement | null {
  return el?.closest<HTMLElement>(`[${DOC_TAB_ATTR}]`) ?? null;
}

function concernsContents({ target, addedNodes, removedNodes }: MutationRecord): boolean {
  const contents = elementOf(target)!.closest(TOC);
  if (contents) return contents === target && listsTwice(contents);
  return [...addedNodes, ...removedNodes].some(isListedOrLists);
}

/** Contents that come back by undo or redo find headings that may have come back without their `id`. */
function isListedOrLists(node: Node): boolean {
  return (
    node instanceof Element &&
    !isOverlayElement(node) &&
    (node.matches(`${HEADING}, ${TOC}`) || !!node.querySelector(`${HEADING}, ${TOC}`))
  );
}

/** Two people's windows have listed a new heading at once. */
function listsTwice(contents: Element): boolean {
  const links = entriesOf(contents).map((entry) => entry.getAttribute('href'));
  return new Set(links).size < links.length;
}

/** Long contents go on over the next page, whose marks stand between them. */
function entriesOf(contents: Element): Element[] {
  return [...contents.children].filter((entry) => !isOverlayElement(entry));
}

function headingsOf(tab: Element): HTMLElement[] {
  return [...tab.querySelectorAll<HTMLElement>(HEADING)].filter(
    (heading) => heldLine(heading) && !heading.closest(TOC) && !isOverlayElement(heading),
  );
}

function entryFor(heading: HTMLElement): Element {
  const id = idOf(heading);
  const level = Number(heading.localName[1]) || 1;
  const entry = document.createElement('a');
  entry.href = `#${id}`;
  if (level > 1) entry.setAttribute(TOC_LEVEL_ATTR, String(level));
  const page = document.createElement('span');
  page.setAttribute(FIELD_ATTR, 'page-of');
  page.setAttribute(FIELD_REF_ATTR, id);
  entry.append(heldLine(heading), page);
  return entry;
}

function emptyEntry(): Element {
  const entry = document.createElement('a');
  entry.textContent = i18n('docTocEmpty');
  return entry;
}

/** Where no pages are shown, the heading keeps the one that it was on. */
function withPageOf(old: readonly Element[], entry: Element): Element {
  const was = old.find((one) => one.getAttribute('href') === entry.getAttribute('href'));
  const page = was?.querySelector(`[${FIELD_ATTR}]`)?.textContent;
  if (page) entry.querySelector(`[${FIELD_ATTR}]`)?.append(page);
  return entry;
}

/** On a phone there are no pages to count. Until a computer does, a new heading counts as on the page of the one before it. */
function takePagesFromAbove(contents: Element): void {
  const pages = entriesOf(contents).flatMap((entry) => [...entry.querySelectorAll(`[${FIELD_ATTR}]`)]);
  let above = pages.find((page) => page.textContent)?.textContent ?? '';
  for (const page of pages) {
    page.textContent ||= above;
    above = page.textContent;
  }
}

/** What an entry says, without its page and its own ids. */
function entryKey(entry: Element): string {
  const field = entry.querySelector(`[${FIELD_ATTR}]`);
  const words = [...entry.childNodes].filter((node) => node !== field).map((node) => node.textContent);
  const said = words.join('');
  // People with other languages would write it anew in turns.
  if (!entry.hasAttribute('href') && EMPTY_CONTENTS.includes(said)) return '';
  return [entry.getAttribute('href'), entry.getAttribute(TOC_LEVEL_ATTR), said].join('\n');
}

/** A heading that is linked to needs an `id` of its own. */
export function idOf(el: HTMLElement): string {
  if (el.id && document.getElementById(el.id) === el) return el.id;
  const elementId = getOrAssignElementId(el);
  const previousValue = el.getAttribute('id');
  el.id = elementId;
  emitOperation({
    type: 'attributeChange',
    timestamp: Date.now(),
    elementId,
    domPath: buildDomPath(el),
    cssSelector: buildCssSelector(el),
    attribute: 'id',
    previousValue,
    newValue: elementId,
  });
  return el.id;
}
