/** What a tap and a double tap on the page mean once a touch screen edits it: the first picks, the second types. */

import { DOC_TAB_ATTR } from '#shared/documents/document-markup.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { __lxInnermostEditable } from '../hover/text-block.ts';
import { findInteractiveElement } from '../hygiene/interactive-elements.ts';
import { takeKeyboardHere } from '../input/write-at.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit, selectMediaForEdit } from '../selection/element-selection.ts';

export function __mobileSelectAt(target: EventTarget | null): void {
  if (!(target instanceof Element)) return;
  const typing = textEditing.editingElement();
  // In a document, the letters would go on where the caret was.
  if (typing && (!typing.contains(target) || typing.hasAttribute(DOC_TAB_ATTR))) textEditing.stopTextEditing();
  // Whoever has a keyboard types into what they have tapped.
  takeKeyboardHere();
  const placeholder = target.closest('[data-lumivex-placeholder]');
  const kind = placeholder && !isOverlayElement(placeholder) && documents.mediaPlaceholderKind(placeholder);
  if (kind) {
    documents.fillMediaPlaceholder(placeholder, kind);
    return;
  }
  const media = target.closest('[data-veskarune-embed], [data-veskarune-audio], audio, video');
  if (media) {
    selectMediaForEdit(media);
    return;
  }
  selectElementForEdit(
    target.closest('[data-lumivex-card], .veska-rune-card, .veska-rune-form-group') ??
      findInteractiveElement(target) ??
      target.closest('img') ??
      __lxInnermostEditable(target) ??
      target,
  );
}

export function __mobileEditTextAt(target: EventTarget | null, x: number, y: number): void {
  if (!(target instanceof Element)) return;
  const field = __resolveFormFieldEditTarget(target);
  if (field) {
    selectElementForEdit(field.formGroup);
    documents.__openFormInputEditor(field.formGroup, field.kind);
    return;
  }
  const host = findInteractiveElement(target) ? null : __lxInnermostEditable(target);
  if (!host || findInteractiveElement(host)) {
    __mobileSelectAt(target);
    return;
  }
  // The tap was kept from the browser, which would have brought the keyboard here.
  takeKeyboardHere();
  textEditing.startTextEditing(canvas.deckTextBodyFor(host as HTMLElement));
  // The new session puts the caret somewhere first: in a document, at the end of all its text.
  setTimeout(() => {
    const selection = document.getSelection();
    const place = document.caretPositionFromPoint(x, y);
    if (place && host.contains(place.offsetNode)) selection?.collapse(place.offsetNode, place.offset);
    else if (host.isConnected && !host.contains(selection?.anchorNode ?? null)) {
      selection?.selectAllChildren(host);
      selection?.collapseToEnd();
    }
  });
}

/** The field of a form around an element, with the kind of editor that it has. */
export function __resolveFormFieldEditTarget(target: Element): { formGroup: Element; kind: string } | null {
  const formGroup = target.closest('.veska-rune-form-group');
  if (!formGroup) return null;
  const field = formGroup.querySelector(':scope > .veska-rune-form-input') ?? formGroup;
  const kind = documents.__classifyFormFieldKind(field);
  return kind === null ? null : { formGroup, kind };
}
