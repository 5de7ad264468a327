/**
 * What the core asks of text editing. Until text editing fills these in at start, nothing is being edited and no
 * text can be: every answer is the neutral one.
 */
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import type { CaretContext } from './canvas.ts';

export interface EditingOptions {
  /** The person did not point at the element: no selection report, no hint. */
  quiet?: boolean;
  /** The selection stays where it is. */
  keepCaret?: boolean;
}

export interface TextEditing {
  /** The element open for typing. */
  editingElement(): HTMLElement | null;
  startTextEditing(host: Element, options?: EditingOptions): void;
  /** Opens the text of a placed box with the caret at a point; an empty box gets a line to write in. */
  openTextAt(box: HTMLElement, x: number, y: number): boolean;
  /** Commits what was typed. Does nothing when nothing is being edited. */
  stopTextEditing(): void;
  /** Runs a change inside the open element that is not typing, and leaves the element open. */
  besideTyping<T>(change: () => T): T;
  /** Runs a change that isn't the person's. What they have written right before it stays theirs. */
  passOver(change: () => void): void;
  /** The shell learns now what was typed since it last heard. */
  tellTyped(): void;
  /** Forgets the selection that was kept for commands of the shell. */
  dropSavedRange(): void;

  /** A host edited with a free caret: a document tab, a slide's text box. */
  isCaretTextHost(el: Element): boolean;
  caretContextFor(el: Element): CaretContext | null;
  /** A press beside the free-caret host that is being written in. */
  isCaretDocumentMat(target: Element): boolean;
  /** The text block with the caret, when `el` is a free-caret host; else `el`. */
  presenceElementFor(el: Element): Element;
  /** The positioned unit around the element being edited. */
  editingRimUnit(): Element | null;

  ensureDocumentCaret(): void;
  /** Puts back a caret kept across a change of the page; answers whether there was one. */
  restoreKeptCaret(): boolean;
  /** Gives the keyboard back to the text in which the person was writing. */
  returnCaret(): void;
  clearInsertCaret(): void;
  queryFormattingState(): void;

  /** The checklist item whose box was pressed. */
  checklistBoxAt(target: Element, x: number): HTMLElement | null;
  toggleChecklistItem(item: HTMLElement): void;

  linkChipLabel(link: HTMLAnchorElement): string;
  __openEditLinkEditor(link: HTMLAnchorElement): void;
  /** Marks the links that cannot be told from the text around them. */
  __markFlatLinks(): void;

  applyToolbarAction(action: ToolbarAction): void;

  /** The tools that a context menu offers for the text at an element. */
  textMenuFor(target: Element): { groups: string[] } | undefined;

  /** True while the picture cropper is closing. */
  cropClosing(): boolean;

  nearestListBlock(node: Node): HTMLElement | null;
  /** Makes rows of such a list of the blocks, or blocks of its rows. Answers how many changed. */
  toggleChosenLines(blocks: readonly HTMLElement[], kind: 'ul' | 'ol' | 'check'): number;
  /** The lines of text that a list or a heading changes for a selected element. */
  linesOf(el: Element): HTMLElement[];
  resolveBlockTypeTarget(el: Element): HTMLElement | null;
  resolveDesiredBlockTag(tag: string, targets: Element[]): string | null;
  convertBlockTag(block: HTMLElement, tag: string): { el: HTMLElement; previousOuterHTML: string } | null;
  /** The address to write for what was typed; empty for one that must not be used. */
  __normalizeLinkUrl(address: string): string;
  __stampLinkAttrs(link: HTMLAnchorElement, address: string, newTab?: boolean): void;

  /** While somebody suggests, an element may stay with its words struck. Answers whether it does. */
  strikeInstead(el: Element): boolean;
  /** Copied markup, with the words of its footnotes on their marks. */
  markupWithNotes(markup: string): string;

  /**
   * What this person has just cut and pasted may still stand where it was in `theirs`, because a colleague is writing in it. Answers all
   * three with their words where it was pasted; null when there is nothing like that.
   */
  withCarried(base: string, mine: string, theirs: string): [base: string, mine: string, theirs: string] | null;
  /** The markup, which was taken from `host`, goes to the clipboard. */
  noteCopied(html: string, host: Element): void;
  /** The last step has taken away what was copied last. */
  noteCut(): void;
}

export const textEditing: TextEditing = {
  editingElement: () => null,
  startTextEditing: () => {},
  openTextAt: () => false,
  stopTextEditing: () => {},
  besideTyping: (change) => change(),
  passOver: (change) => change(),
  tellTyped: () => {},
  dropSavedRange: () => {},
  isCaretTextHost: () => false,
  caretContextFor: () => null,
  isCaretDocumentMat: () => false,
  presenceElementFor: (el) => el,
  editingRimUnit: () => null,
  ensureDocumentCaret: () => {},
  restoreKeptCaret: () => false,
  returnCaret: () => {},
  clearInsertCaret: () => {},
  queryFormattingState: () => {},
  checklistBoxAt: () => null,
  toggleChecklistItem: () => {},
  linkChipLabel: (link) => link.href,
  __openEditLinkEditor: () => {},
  __markFlatLinks: () => {},
  applyToolbarAction: () => {},
  textMenuFor: () => undefined,
  cropClosing: () => false,
  nearestListBlock: () => null,
  toggleChosenLines: () => 0,
  linesOf: () => [],
  resolveBlockTypeTarget: () => null,
  resolveDesiredBlockTag: () => null,
  convertBlockTag: () => null,
  __normalizeLinkUrl: () => '',
  __stampLinkAttrs: (link, address) => link.setAttribute('href', address),
  strikeInstead: () => false,
  markupWithNotes: (markup) => markup,
  withCarried: () => null,
  noteCopied: () => {},
  noteCut: () => {},
};

export function provideTextEditing(given: Partial<TextEditing>): void {
  Object.assign(textEditing, given);
}
