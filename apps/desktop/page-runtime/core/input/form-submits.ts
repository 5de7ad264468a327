/** Forms of a page that is being edited are sent only when the person sends them, and only on a live canvas. */
import { __EDITOR_MODE_DETECT__, __LX_LIVE_CANVAS__ } from '../frame/frame-state.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { answerBesidePage } from './other-site.ts';

export function holdSubmit(event: SubmitEvent): void {
  if (!__EDITOR_MODE_DETECT__ || textEditing.editingElement() || isOverlayElement(event.target)) return;
  if (__LX_LIVE_CANVAS__ && isGenuineUserSubmit(event)) {
    answerBesidePage(event);
    return;
  }
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** The person pressed a button that sends the form, or Enter in a field of it. */
export function isGenuineUserSubmit(event: SubmitEvent): boolean {
  try {
    if (!event.isTrusted) return false;
    const { submitter } = event;
    if (!submitter) return true;
    if (submitter instanceof HTMLButtonElement) return submitter.type === 'submit';
    return submitter instanceof HTMLInputElement && /^(submit|image)$/.test(submitter.type);
  } catch {
    return false;
  }
}
