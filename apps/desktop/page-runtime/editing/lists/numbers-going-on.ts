/**
 * A numbered list can go on from one before it, with something else between the two. Its first number then follows the
 * rows above, however many they become.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { addUndoFollowers } from '../../core/history/undo-history.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { attributeStep } from '../document-tools/attribute-changes.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { joinSteps } from '../session/text-session.ts';

/** Names the list from which this one goes on. */
const GOES_ON = 'data-lx-list-continues';

export function installNumbersGoingOn(): void {
  // Before what was typed is taken down: the numbers belong to that.
  document.addEventListener('input', onInput, true);
  joinSteps(follow);
  addUndoFollowers(followElsewhere);
}

/** Letters leave as many rows as there were. */
function onInput(event: Event): void {
  const { inputType } = event as InputEvent;
  if (inputType !== 'insertText' && inputType !== 'insertCompositionText') follow();
}

export function goOnFrom(list: Element, before: Element): void {
  list.setAttribute(GOES_ON, getOrAssignElementId(before));
  beginAt(list, firstNumber(before) + rowsIn(before));
}

/**
 * Gives the rows from here on a number, whatever stands above them. They may have been the end of another list: what went
 * on from that goes on from them.
 */
export function beginAnew(begun: Element, list: Element, number: number): void {
  const text = openText();
  const around = text?.contains(begun) ? text : begun.parentElement!;
  const run = runsIn(around).find((lists) => lists.includes(list))!;
  for (const later of run.slice(run.indexOf(list) + 1))
    later.setAttribute(GOES_ON, getOrAssignElementId(begun));
  begun.removeAttribute(GOES_ON);
  beginAt(begun, number);
  renumber(around);
}

/** Copies go on from a list that was copied along. Any other keeps the number that it had. */
export function goOnWithin(copies: readonly { element: Element; oldId: string }[]): void {
  for (const { element } of copies) {
    const named = element.getAttribute(GOES_ON);
    if (named === null) continue;
    const before = copies.find(({ oldId }) => oldId === named)?.element;
    if (before) element.setAttribute(GOES_ON, getOrAssignElementId(before));
    else element.removeAttribute(GOES_ON);
  }
}

function follow(): void {
  const text = openText();
  if (text) renumber(text);
}

/** Otherwise only the element with the new row is recorded: what goes on from it is told behind that, and belongs to its step. */
function followElsewhere(): UndoEntry[] {
  if (openText() || !document.querySelector(`[${GOES_ON}]`)) return [];
  const before = [...document.querySelectorAll('ol')].map(
    (list) => [list, list.getAttribute('start')] as const,
  );
  renumber(document.body);
  const steps = before
    .filter(([list, start]) => list.getAttribute('start') !== start)
    .map(([list, start]) => attributeStep(list, 'start', start));
  queueMicrotask(() => {
    for (const step of steps) emitOperation(step);
  });
  return steps;
}

/** Of a text that is open as a whole, what changes beside the caret is taken down too. */
function openText(): HTMLElement | null {
  return editingElement && isCaretTextHost(editingElement) ? editingElement : null;
}

function renumber(root: Element): void {
  if (!root.querySelector(`[${GOES_ON}]`)) return;
  for (const run of runsIn(root)) {
    let next = run[0]!.hasAttribute(GOES_ON) ? 1 : firstNumber(run[0]!);
    for (const list of run) {
      if (firstNumber(list) !== next) beginAt(list, next);
      next += rowsIn(list);
    }
  }
}

/** The numbered lists in an element, those together that go on from one another. */
function runsIn(root: Element): Element[][] {
  const runs: Element[][] = [];
  const named = new Map<string | null, Element[]>();
  const nearest = new Map<Element | null, Element[]>();
  for (const list of root.querySelectorAll('ol, h1, h2, h3, h4, h5, h6')) {
    if (list.localName !== 'ol') {
      nearest.delete(list.parentElement);
      continue;
    }
    const before = list.getAttribute(GOES_ON);
    // Where the one is gone from which it went on, the last one beside it under the same heading takes its place.
    let run = before === null ? undefined : (named.get(before) ?? nearest.get(list.parentElement));
    if (run) run.push(list);
    else runs.push((run = [list]));
    named.set(elementIdOf(list), run);
    nearest.set(list.parentElement, run);
  }
  return runs;
}

function beginAt(list: Element, number: number): void {
  if (number === 1) list.removeAttribute('start');
  else list.setAttribute('start', String(number));
}

function firstNumber(list: Element): number {
  return (list as HTMLOListElement).start;
}

function rowsIn(list: Element): number {
  return [...list.children].filter(({ localName }) => localName === 'li').length;
}
