/**
 * What the writing tools of documents ask of the frame: which blocks they are about, and one undo step for what they
 * changed. A tool changes the page first and commits afterwards; one that finds nothing to do answers false and commits
 * nothing.
 */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { buildElementReplaceOp, buildFormatChangeOp } from '../../core/identity/element-operations.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { commitMultiEdit } from '../../core/multi-selection/multi-edit.ts';
import { nearestListBlock, TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { normalizeDocInlineTags, normalizeFormattingCruft } from '../blocks/inline-tags.ts';
import { styleRange } from '../blocks/range-styling.ts';
import { selectedBlocks } from '../blocks/selected-blocks.ts';
import { editingElement } from '../session/editing-state.ts';
import { typing } from '../session/live-typing.ts';
import { restoreSelection } from '../session/selection-memory.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';
import { besideTyping } from '../session/text-session.ts';
import { queryFormattingState } from '../toolbar/formatting-report.ts';

/** An element that a tool changed, and its markup from before. */
export interface ChangedElement {
  el: HTMLElement;
  before: string;
}

export interface DocToolHost {
  /** The text block that holds a node. */
  blockOf(node: Node | null): HTMLElement | null;
  /** The text blocks that the selection touches, in document order. */
  blocks(): HTMLElement[];
  /** Records the changes as one undo step under the label, and posts them. */
  commit(changed: readonly ChangedElement[], label: string): void;
  /** The language that is written at the selection; empty when the page names none. */
  readonly lang: string;
  /** Gives the range a font size, as a CSS length, and selects it. */
  sizeRange(range: Range, size: string): void;
  /** Tidies a block's inline formatting. */
  normalize(block: HTMLElement): void;
}

export const documentEditor: DocToolHost = {
  blockOf: (node) => elementOf(node)?.closest<HTMLElement>(TEXT_BLOCKS) ?? nearestListBlock(node),
  blocks: selectedBlocks,
  commit,
  get lang() {
    return docLang();
  },
  sizeRange(range, size) {
    const spans = styleRange(range, 'fontSize', size);
    if (!spans.length) return;
    getSelection()?.setBaseAndExtent(spans[0]!, 0, spans.at(-1)!, spans.at(-1)!.childNodes.length);
  },
  normalize(block) {
    normalizeFormattingCruft(block);
    normalizeDocInlineTags(block);
  },
};

/**
 * Runs a tool for a command and answers what it does; null in a read-only frame. What was typed before is a step of its
 * own, and the shell hears how the text looks afterwards.
 */
export function runDocumentTool<T>(tool: (host: DocToolHost) => T): T | null {
  if (blockedByReadOnly()) return null;
  if (!getSelection()?.rangeCount) restoreSelection();
  const answer = besideTyping(() => {
    typing?.forget();
    typing?.begin();
    return tool(documentEditor);
  });
  queryFormattingState();
  return answer;
}

/** The language tag that holds at a node, by default at the selection. */
export function docLang(node: Node | null = getSelection()?.anchorNode ?? null): string {
  return (elementOf(node)?.closest('[lang]') ?? document.documentElement).getAttribute('lang') ?? '';
}

function commit(changed: readonly ChangedElement[], label: string): void {
  if (!changed.length) return;
  const host = editingElement;
  if (typing && host && isCaretTextHost(host) && changed.every(({ el }) => host.contains(el))) {
    // The host knows better than anyone what changed in it.
    typing.take();
    typing.commit(label);
    return;
  }
  const ops = changed.map(({ el, before }) =>
    isCaretTextHost(el)
      ? buildFormatChangeOp(el, insideOf(before), label)
      : buildElementReplaceOp(el, before, label),
  );
  commitMultiEdit(
    ops,
    label,
    changed.map(({ el }) => el),
  );
}

function insideOf(outerHTML: string): string {
  const template = document.createElement('template');
  template.innerHTML = outerHTML;
  return template.content.firstElementChild?.innerHTML ?? '';
}
