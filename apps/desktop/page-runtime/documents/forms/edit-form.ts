/** A change that a tool makes in a form is one undo step, and the form stays connected. */
import { LX_REACTIVE_FORM_ATTR, REQUIRED_MARK_CLASS } from '#shared/documents/form-markup.ts';
import { runDocumentTool } from '../../editing/paragraphs/document-editor.ts';
import { __extractQuestionText, questionOf } from './field-markup.ts';
import { reconcileReactiveForm } from './wiring.ts';

export function editForm(part: HTMLElement, label: string, change: () => void): void {
  runDocumentTool((host) => {
    const form = part.closest('form');
    const el = form ?? part;
    const before = el.outerHTML;
    change();
    if (form?.hasAttribute(LX_REACTIVE_FORM_ATTR)) reconcileReactiveForm(form);
    if (el.outerHTML !== before) host.commit([{ el, before }], label);
  });
}

/** Words that are the same leave the question's own markup alone. */
export function writeQuestion(formGroup: Element, words: string): void {
  const question = questionOf(formGroup);
  if (!question || !words.trim() || words.trim() === __extractQuestionText(formGroup)) return;
  const mark = question.querySelector(`:scope > .${REQUIRED_MARK_CLASS}`);
  question.replaceChildren(words.trim(), ...(mark ? [mark] : []));
}
