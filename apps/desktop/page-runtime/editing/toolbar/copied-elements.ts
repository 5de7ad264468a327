/** A menu copies whole elements; what it copied is pasted behind the element that the next menu is about. */
import { PAIR_ATTR } from '#shared/documents/linked/markup.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { buildElementReplaceOp } from '../../core/identity/element-operations.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { type CopyBuffers, copyMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { commitMultiEdit } from '../../core/multi-selection/multi-edit.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { elementInsertOp } from '../../core/operations/record-edit.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { elementAt } from '../blocks/chosen-blocks.ts';
import { keepNamesWithin } from '../clipboard/copied-names.ts';
import { asLinesThatWereCut, notePasted } from '../clipboard/cut-lines.ts';
import { idToKeep, linkGoals, partFromPair } from '../clipboard/document-paste.ts';
import { partFromOriginals, settleMarks } from '../review/copied-suggestions.ts';
import { suggestAll } from '../review/suggestion-edits.ts';
import { reportSuggestionsSoon, suggestingAs } from '../review/suggestions.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import { changeAsStep, changesAsOneStep, stopTextEditing } from '../session/text-session.ts';
import { openTextFor, placePageBlock, startingPoint } from '../tables/page-block.ts';
import type { ToolbarCommands } from './dispatcher.ts';
import { queryFormattingState } from './formatting-report.ts';

export const COPY_COMMANDS: ToolbarCommands = {
  copyElement,
  pasteElement,
  duplicateElement,
};

function copyElement(action: ToolbarAction): void {
  const el = targetOf(action);
  if (el) copyMultiElements([el]);
}

function pasteElement(action: ToolbarAction): void {
  putCopiesIn((window as CopyBuffers).__veskaruneCopiedElementsList ?? [], targetOf(action), true);
}

/** What was copied before stays at hand. */
function duplicateElement(action: ToolbarAction): void {
  const el = targetOf(action);
  const row = el?.closest('li');
  // A link that is all of its row is an entry of a menu.
  const whole = el?.matches('a') && row?.textContent.trim() === el.textContent.trim() ? row : el;
  if (whole) putCopiesIn([opOuterHTML(whole)], whole);
}

/** A copy that lies right over its original, or over another copy, is seen by nobody: it stands a little aside. */
function standAside(copy: HTMLElement): void {
  const { x, y, width, height } = copy.getBoundingClientRect();
  const others = authoredChildren(copy.parentElement!).filter((el) => el !== copy);
  const places = others.map((el) => el.getBoundingClientRect());
  const isTaken = (by: number) =>
    places.some((place) =>
      [place.x - x - by, place.y - y - by, place.width - width, place.height - height].every(
        (distance) => Math.abs(distance) < 1,
      ),
    );
  let aside = 0;
  while (isTaken(aside)) aside += ASIDE_PX;
  if (aside) canvas.commitAbsoluteMove(copy, { dx: aside, dy: aside }, canvas.readInlineTransform(copy));
}

const ASIDE_PX = 10;

function putCopiesIn(copies: readonly string[], target: HTMLElement | null, mayBeCut = false): void {
  if (!copies.length || blockedByReadOnly()) return;
  const host = openTextFor(target ?? startingPoint());
  if (!host) stopTextEditing();
  if (!host && canvas.pasteOnSlide(copies)) return;
  let placed: HTMLElement[] = [];
  if (host) {
    changesAsOneStep('pasteElement', () =>
      changeAsStep('pasteElement', () => {
        placed = placeCopies(copies, target, mayBeCut ? host : null);
      }),
    );
    if (mayBeCut) notePasted();
  } else {
    const menu = target?.matches(ENTRIES) ? target.parentElement : null;
    const before = menu && opOuterHTML(menu);
    placed = placeCopies(copies, target);
    for (const el of placed.filter(canvas.isAbsolutelyPositioned)) standAside(el);
    const parents = [...new Set(placed.map((el) => el.parentElement!))];
    const ops = placed.map((el) => {
      const parent = el.parentElement!;
      return elementInsertOp(parent, authoredChildren(parent).indexOf(el), el.outerHTML);
    });
    // The blanks between its entries come along.
    const isMenu = before !== null && parents.every((parent) => parent === menu);
    commitMultiEdit(isMenu ? [buildElementReplaceOp(menu!, before)] : ops, 'pasteElement', parents, []);
  }
  const isForm = (el: Element): el is HTMLFormElement => el.localName === 'form';
  documents.connectCopiedForms(placed.flatMap((el) => [el, ...el.querySelectorAll('form')]).filter(isForm));
  queryFormattingState();
}

/**
 * Puts copies behind the target, each behind the one before it. With a `host`, they may be what was cut in it. Answers what was put into
 * the page.
 */
function placeCopies(
  copies: readonly string[],
  target: HTMLElement | null,
  host: HTMLElement | null = null,
): HTMLElement[] {
  let last = target;
  const content = document.createDocumentFragment();
  content.append(...asNew(copies, host, target));
  partFromOriginals(content);
  for (const copy of content.querySelectorAll(`[${PAIR_ATTR}]`)) partFromPair(copy);
  if (target && !target.closest(DOC_TAB)) settleMarks(content);
  else if (suggestingAs !== null && target) {
    suggestAll(content, suggestingAs);
    reportSuggestionsSoon();
  }
  if (!target?.closest('form')) documents.giveForm(content);
  return ([...content.children] as HTMLElement[]).flatMap((copy) => {
    const isBeside = last !== null && STAND_TOGETHER.some((kind) => copy.matches(kind) && last!.matches(kind));
    const block = copy.localName === 'li' && !isBeside ? inList(copy) : copy;
    if (isBeside) last!.after(...(copy.matches(ENTRIES) ? blanksBeside(last!) : []), copy);
    else placePageBlock(block, last ?? undefined);
    last = copy;
    return [block];
  });
}

/** Of a menu. Between blocks, a copy would be out of line. */
const ENTRIES = 'a, button';
const STAND_TOGETHER = ['li', ENTRIES];

/** What parts an entry from the one next to it. */
function blanksBeside({ previousSibling, nextSibling }: Element): string[] {
  const isBlank = (node: Node | null) => node instanceof Text && !/\S/.test(node.data);
  return isBlank(previousSibling) || isBlank(nextSibling) ? [' '] : [];
}

function targetOf({ value }: ToolbarAction): HTMLElement | null {
  return value ? elementAt(value) : (selectedElement as HTMLElement | null);
}

/** Copies are other elements: they get ids of their own. What was cut is still what comments and links lead to. */
function asNew(
  markups: readonly string[],
  host: HTMLElement | null,
  target: HTMLElement | null,
): HTMLElement[] {
  const template = document.createElement('template');
  const copies = markups.flatMap((markup) => {
    template.innerHTML = markup;
    return (template.content.firstElementChild as HTMLElement | null) ?? [];
  });
  template.content.replaceChildren(...copies);
  const keepLines = host && suggestingAs === null ? asLinesThatWereCut(template.content, host, target) : null;
  const keepNames = keepNamesWithin(copies);
  const goals = linkGoals();
  for (const el of copies.flatMap((copy) => [copy, ...copy.querySelectorAll('*')])) {
    const movedId = idToKeep(el, goals);
    for (const name of [...ELEMENT_ID_ATTRS, 'id']) el.removeAttribute(name);
    if (movedId) el.setAttribute(ELEMENT_ID_ATTR, movedId);
  }
  keepNames();
  keepLines?.();
  return copies;
}

/** A row cannot stand alone. */
function inList(row: HTMLElement): HTMLElement {
  const list = document.createElement('ul');
  list.append(row);
  return list;
}
