/**
 * Puts new elements into the page and records them. How slides, drawings and grids place their objects is known to the
 * layer that draws them; it fills in `InsertSpaces` when it starts.
 */
import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { pushElementInsert } from '../../core/operations/record-edit.ts';
import { editingElement } from '../session/editing-state.ts';
import { typing } from '../session/live-typing.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { insertAtInsertCaret } from './insert-caret.ts';

export interface InsertSpaces {
  /** Answers true when the page places its objects by coordinates and has taken the element. */
  placeBlockOnCoordinatePage(el: HTMLElement): boolean;
  /** Puts the element where it stands best on a page on which nobody points anywhere. */
  insertIntoPage(el: HTMLElement): void;
  /** The canvas to which a new object goes. */
  canvasInsertTarget(): HTMLElement | null;
  /** The inline style that places a new box there. */
  canvasBoxPlacement(canvas: HTMLElement, kind: 'text' | 'shape'): string;
  /** Marks the element as an object of a page of this kind. */
  stampContractUnit(el: HTMLElement, profile: EditorProfile): void;
  /**
   * Runs an insertion of a picture or a film. Where the page places objects, its first place is found before, which can
   * take until the picture has come. `isPlaced`: the page places it, and the block takes the picture's form.
   */
  atMediaPlace(command: string, value: string, insert: (isPlaced: boolean) => void): void;
  /** Whether what is being inserted goes where nobody looks or writes any more. */
  insertsOutOfSight(): boolean;
  /** Gives a new block that stands in its place now the size that suits it there. */
  sizeInsertedBlock(el: HTMLElement): void;
  /** Marks the element when it is an object of a document. */
  markDocObjectInsert(el: HTMLElement): void;
}

/** Answers how to take it back. */
export function provideInsertSpaces(given: Partial<InsertSpaces>): () => void {
  const before = { ...spaces };
  Object.assign(spaces, given);
  return () => void Object.assign(spaces, before);
}

/** Over the selected words, at the insert caret, in what is being written, else where the page has room. */
export function placeInsertedBlock(el: HTMLElement, { keepSelection = false } = {}): void {
  if (spaces.placeBlockOnCoordinatePage(el)) return;
  const selection = getSelection();
  if (keepSelection && selection?.isCollapsed === false) selection.collapseToEnd();
  if (selection?.rangeCount && !selection.isCollapsed) {
    const range = selection.getRangeAt(0);
    range.deleteContents();
    range.insertNode(el);
    range.setStartAfter(el);
    selection.collapse(range.startContainer, range.startOffset);
  } else if (!insertAtInsertCaret(el)) {
    if (editingElement) editingElement.append(el);
    else spaces.insertIntoPage(el);
  }
}

/** Answers whether the page places its objects by coordinates and has taken the element. */
export function placeOnCoordinatePage(el: HTMLElement): boolean {
  return spaces.placeBlockOnCoordinatePage(el);
}

export function atMediaPlace(command: string, value: string, insert: (isPlaced: boolean) => void): void {
  spaces.atMediaPlace(command, value, insert);
}

export function insertsOutOfSight(): boolean {
  return spaces.insertsOutOfSight();
}

/** `inPlace`: the element stands where it belongs, also on a slide. */
export function recordInsertedElement(el: HTMLElement, { inPlace = false } = {}): void {
  if (!inPlace) normalizeCanvasInsert(el);
  spaces.sizeInsertedBlock(el);
  spaces.markDocObjectInsert(el);
  const parent = el.parentElement ?? document.body;
  if (typing && editingElement && isCaretTextHost(editingElement) && editingElement.contains(el)) {
    typing.take();
    typing.commit('Insert');
    return;
  }
  const children = authoredChildren(parent);
  const index = children.indexOf(el);
  pushElementInsert(parent, index < 0 ? children.length - 1 : index, el.outerHTML);
  sendContentChanged(buildCssSelector(parent), { elements: [el] });
}

/** Makes a new element an object of the slide that takes it. */
export function normalizeCanvasInsert(el: HTMLElement): void {
  try {
    const slide = spaces.canvasInsertTarget();
    if (!slide?.hasAttribute('data-lumivex-slide') || el.contains(slide)) return;
    if (el.parentElement !== slide) slide.append(el);
    const profile = canvas.contractProfileFor(el) ?? canvas.contractProfileFor(slide);
    if (profile) spaces.stampContractUnit(el, profile);
    else if (!el.hasAttribute('data-lumivex-box')) el.setAttribute('data-lumivex-box', '');
    if (el.style.position === 'absolute' && el.style.left.endsWith('%')) return;
    const own = (el.getAttribute('style') ?? '').trim();
    const placed = spaces.canvasBoxPlacement(slide, el.localName === 'div' ? 'text' : 'shape');
    el.setAttribute('style', own && !own.endsWith(';') ? `${own};${placed}` : own + placed);
  } catch {
    // The element stands in the page all the same.
  }
}

const spaces: InsertSpaces = {
  placeBlockOnCoordinatePage: () => false,
  insertIntoPage: (el) => (document.querySelector('[data-lx-doc-tab], main') ?? document.body).append(el),
  canvasInsertTarget: () => null,
  canvasBoxPlacement: () => '',
  stampContractUnit: () => {},
  atMediaPlace: (_command, _value, insert) => insert(false),
  insertsOutOfSight: () => false,
  sizeInsertedBlock: () => {},
  markDocObjectInsert: () => {},
};
