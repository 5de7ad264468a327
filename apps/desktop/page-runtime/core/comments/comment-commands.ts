/** Opens a new comment for what the person has selected or pressed. What is written happens in the comment widget. */

import { isPressed } from '#shared/frame/shortcuts.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { keepKeys } from '../input/early-keys.ts';
import { playOwns } from '../locks/play-objects.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { selectedElement } from '../selection/selected-element.ts';
import {
  caretBlock,
  commentAnchorFor,
  selectWordAtCaret,
  stillThere,
  targetsFor,
  WRITING_SURFACE,
  withId,
} from './comment-targets.ts';
import { commentWidget } from './loaded-widget.ts';

/** The shell's menus open a comment by name: on their target, else on what is selected. */
export const COMMENT_COMMANDS = {
  comment({ target }: ToolbarAction): void {
    const pressed = target ? document.querySelector(target) : null;
    if (pressed) commentOnPressed(document, pressed, getOrAssignElementId);
    else commentOnSelected(document, selectedNow(), getOrAssignElementId);
  },
};

/** The key that stands beside the command in the menus. */
export function installCommentKey(): void {
  document.addEventListener('keydown', (event) => {
    if (!isPressed(event, 'comment') || event.defaultPrevented || playOwns(event)) return;
    event.preventDefault();
    commentOnSelected(document, selectedNow(), getOrAssignElementId);
  });
}

/** Gives an element its id, a new one when it has none. */
export type AssignId = (el: Element) => string;

/** Answers whether a comment was opened or is about to be. */
export function commentOnSelected(doc: Document, selected: readonly Element[], assignId: AssignId): boolean {
  if (commentWidget?.commentOnText()) return true;
  const targets = targetsFor(doc, selected);
  const block = caretBlock(doc);
  const isCaretAlone = targets.length === 1 && targets[0] === block && !stillThere(selected).length;
  const selection = doc.getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
  if (!isCaretAlone || !selectWordAtCaret(doc)) return commentOn(targets, assignId);
  const startedAt = performance.now();
  // What is typed is the comment, and must not take the place of the word.
  const letKeysGo = keepKeys();
  const attempt = () => {
    // Nobody has selected the word, nor goes on with it afterwards.
    if (commentWidget?.commentOnText(caret)) {
      letKeysGo();
      return;
    }
    if (performance.now() - startedAt < WAITS_FOR_PILL_MS) {
      setTimeout(attempt, TRIES_EVERY_MS);
      return;
    }
    if (caret) selection?.collapse(caret.startContainer, caret.startOffset);
    commentOn(targets, assignId);
    letKeysGo();
  };
  setTimeout(attempt);
  return true;
}

/** Answers whether there was something to comment on. */
export function commentOnPressed(doc: Document, pressed: Element, assignId: AssignId): boolean {
  const thing = commentAnchorFor(pressed);
  if (thing) return commentOn([thing], assignId);
  const isSurface = pressed.matches(WRITING_SURFACE);
  const caret = doc.getSelection()?.anchorNode;
  if (isSurface || (caret && pressed.contains(caret))) return commentOnSelected(doc, [], assignId);
  const block = withId(pressed);
  return block !== null && commentOn([block], assignId);
}

function selectedNow(): Element[] {
  if (multiSelectedElements.length) return multiSelectedElements;
  return selectedElement ? [selectedElement] : [];
}

const TRIES_EVERY_MS = 40;
const WAITS_FOR_PILL_MS = 600;

function commentOn(targets: Element[], assignId: AssignId): boolean {
  if (!targets.length || !commentWidget) return false;
  for (const el of targets) assignId(el);
  commentWidget.commentOnElements(targets);
  return true;
}
