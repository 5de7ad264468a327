/**
 * Formats for several selected elements at once: lists, links, block types. What a format does not suit is left as it
 * is and counted, the rest changes in one undo step, and a toast says what was left out.
 */

import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { i18n, i18nCount } from '../frame/frame-strings.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { layers } from '../history/layers.ts';
import { buildElementReplaceOp, buildFormatChangeOp } from '../identity/element-operations.ts';
import { blockedByReadOnly } from '../locks/read-only.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { aroundLists } from '../operations/around-lists.ts';
import { opInnerHTML } from '../operations/inner-markup.ts';
import { showToast } from '../tool-kit/toast.ts';
import { tr } from '../tool-kit/tool-strings.ts';
import { listTagOf, reportCommonFormatting } from './common-formatting.ts';
import { commitMultiEdit } from './multi-edit.ts';
import { positionMultiHighlights, removeMultiHighlights } from './multi-highlights.ts';
import { clearMultiSelection, setMultiSelectedElements } from './multi-selection.ts';

/** Makes all their lines rows of such a list; when they all are already, takes them out of it. */
export function applyMultiListToggle(els: readonly Element[], kind: 'ul' | 'ol' | 'check'): true {
  if (blockedByReadOnly()) return true;
  const { targets, skipped } = targetsOf(els, linesToList);
  if (!targets.length) {
    reportMultiApplyOutcome(0, skipped, i18n('multiFormat.noTextForList'));
    return true;
  }
  const isListed = (target: Element) =>
    kind === 'check'
      ? target.closest('li')?.parentElement?.dataset.lxList === kind
      : listTagOf(target) === kind;
  const allListed = targets.every(isListed);
  // The marks over the elements stand in the body, which may be one of the parents.
  removeMultiHighlights();
  const around = targets.map(aroundLists);
  const outermost = around.filter((el) => !around.some((other) => other !== el && other.contains(el)));
  const before = new Map(outermost.map((parent) => [parent, opInnerHTML(parent)]));
  const others = targets.filter((target) => allListed || !isListed(target));
  const applied = textEditing.toggleChosenLines(others.sort(inPageOrder), kind);
  const typing = textEditing.editingElement();
  if (typing && !typing.isConnected) layers.forgetEditing();

  const label = `${LIST_COMMANDS[kind]} (multi)`;
  const changed = [...before].filter(([parent, html]) => parent.isConnected && opInnerHTML(parent) !== html);
  const ops = changed.map(([parent, html]) => ({
    ...buildFormatChangeOp(parent, html, label),
    newInnerHTML: opInnerHTML(parent),
  }));
  commitMultiEdit(
    ops,
    'format-list-group',
    changed.map(([parent]) => parent),
  );
  if (ops.length) clearMultiSelection();
  else positionMultiHighlights();
  reportMultiApplyOutcome(applied, skipped, i18n('multiFormat.listNeedsText'));
  textEditing.queryFormattingState();
  return true;
}

/** Gives each link among them the address, and makes links of the others. */
export function applyMultiLink(els: readonly Element[], typed: string, newTab?: boolean): true {
  if (blockedByReadOnly()) return true;
  const address = textEditing.__normalizeLinkUrl(typed);
  if (!address) {
    showToast(i18n('linkBlockedUnsafeScheme'));
    return true;
  }
  const ops: UndoEntry[] = [];
  const touched: Element[] = [];
  let skipped = 0;
  const change = (el: Element, label: string, make: () => void): boolean => {
    const before = keepLeadingLineFeeds(el.outerHTML);
    make();
    if (keepLeadingLineFeeds(el.outerHTML) === before) return false;
    ops.push(buildElementReplaceOp(el, before, label));
    touched.push(el);
    return true;
  };
  for (const el of els) {
    if (!el.isConnected) continue;
    if (MULTI_NON_TEXT_TAGS.test(el.localName) || isOverlayElement(el)) {
      skipped++;
      continue;
    }
    const link = linkOf(el);
    if (link) change(link, 'Edit link (multi)', () => textEditing.__stampLinkAttrs(link, address, newTab));
    else if (!change(el, 'Add link (multi)', () => __wrapWholeElementInAnchor(el, address, newTab))) skipped++;
  }
  commitMultiEdit(ops, 'format-link-group', touched);
  positionMultiHighlights();
  reportCommonFormatting();
  reportMultiApplyOutcome(ops.length, skipped, i18n('multiFormat.linkNeedsText'));
  return true;
}

/** Turns the text blocks among them into another kind of block. */
export function applyMultiBlockType(els: readonly Element[], wanted: string): true {
  if (blockedByReadOnly()) return true;
  const reason = i18n('multiFormat.blockNeedsText');
  const { targets, skipped } = targetsOf(els, (el) =>
    textEditing
      .linesOf(el)
      .flatMap((line) => (line.localName === 'li' ? [] : (textEditing.resolveBlockTypeTarget(line) ?? []))),
  );
  if (!targets.length) {
    reportMultiApplyOutcome(0, skipped, reason);
    return true;
  }
  const tag = textEditing.resolveDesiredBlockTag(wanted, targets);
  if (!tag) return true;
  const made: HTMLElement[] = [];
  const ops: UndoEntry[] = [];
  for (const target of targets) {
    const converted = target.isConnected ? textEditing.convertBlockTag(target, tag) : null;
    if (!converted) continue;
    const { el, previousOuterHTML } = converted;
    ops.push(
      buildElementReplaceOp(el, keepLeadingLineFeeds(previousOuterHTML), `Set block to <${tag}> (multi)`),
    );
    made.push(el);
  }
  commitMultiEdit(ops, 'format-blocktype-group', made);
  if (made.length > 1) setMultiSelectedElements(made);
  else clearMultiSelection();
  reportMultiApplyOutcome(made.length, skipped, reason);
  return true;
}

/** Says what was left out. When nothing was, the page says it all. */
export function reportMultiApplyOutcome(applied: number, skippedCount: number, reason: string): void {
  if (!skippedCount) return;
  const skipped = i18nCount('multiFormat.elements', skippedCount);
  showToast(
    applied
      ? tr('multiFormat.someSkipped', { applied, total: applied + skippedCount, skipped, reason })
      : tr('multiFormat.nothingChanged', { reason }),
  );
}

/** Tags without words of their own, or in which a link cannot stand. */
const MULTI_NON_TEXT_TAGS =
  /^(img|picture|video|audio|canvas|svg|iframe|embed|object|input|select|textarea|button|hr|br|ul|ol|dl|table|thead|tbody|tfoot|tr|colgroup|col)$/;

const HOLDS_NO_LINK = 'button, input, select, textarea, label, details, iframe, video, audio';

const LIST_COMMANDS = { ul: 'insertUnorderedList', ol: 'insertOrderedList', check: 'insertChecklist' } as const;

function targetsOf(els: readonly Element[], find: (el: Element) => HTMLElement[]) {
  const found = els.map(find);
  return { targets: [...new Set(found.flat())], skipped: found.filter((targets) => !targets.length).length };
}

/** The lines of text that become rows. A card of several blocks stays what it is. */
function linesToList(el: Element): HTMLElement[] {
  if (MULTI_NON_TEXT_TAGS.test(el.localName)) return [];
  return textEditing.linesOf(el).filter((line) => /\S/.test(line.textContent));
}

function inPageOrder(a: Element, b: Element): number {
  return a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
}

/** The link that the element is, holds or lies in. A link in a link would not survive saving. */
function linkOf(el: Element): HTMLAnchorElement | null {
  return el.closest<HTMLAnchorElement>('a[href]') ?? el.querySelector<HTMLAnchorElement>('a[href]');
}

function __wrapWholeElementInAnchor(el: Element, address: string, newTab?: boolean): void {
  if (!/\S/.test(el.textContent) || el.querySelector(HOLDS_NO_LINK)) return;
  const link = document.createElement('a');
  link.append(...el.childNodes);
  el.append(link);
  textEditing.__stampLinkAttrs(link, address, newTab);
}
