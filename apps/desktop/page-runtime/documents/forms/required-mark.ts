/** The star behind a question that must be answered. It follows the question's controls. */
import { REQUIRED_MARK_CLASS } from '#shared/documents/form-markup.ts';
import { inputAreaOf, questionOf } from './field-markup.ts';
import { requiredMark } from './presets.ts';

export function __syncRequiredAsterisk(formGroup: Element): void {
  const area = inputAreaOf(formGroup);
  const question = area && questionOf(formGroup);
  if (!question) return;
  const isRequired = area.querySelector(':is(input, textarea, select)[required]') !== null;
  const mark = question.querySelector(`:scope > .${REQUIRED_MARK_CLASS}`);
  if (!isRequired) mark?.remove();
  else if (!mark) question.append(newMark());
}

/** For a list of options, or for a set of buttons or boxes. */
export function __applyChoiceRequired(formGroup: Element, isRequired: boolean): void {
  const area = inputAreaOf(formGroup);
  if (!area) return;
  const select = area.querySelector('select');
  const boxes = area.querySelectorAll<HTMLInputElement>('input[type="radio" i], input[type="checkbox" i]');
  for (const control of select ? [select] : boxes) control.required = isRequired;
  __syncRequiredAsterisk(formGroup);
}

function newMark(): HTMLElement {
  const mark = requiredMark('#dc2626');
  mark.contentEditable = 'false';
  mark.style.marginInlineStart = '2px';
  mark.style.userSelect = 'none';
  mark.setAttribute('role', 'img');
  mark.setAttribute('aria-label', 'required field');
  return mark;
}
