/**
 * Reads the fields of a form. A field is a group with its question and an input area:
 *
 *   <div class="veska-rune-form-group">
 *     <p>Size</p>
 *     <div class="veska-rune-form-input"><label><input type="radio"> <span>Small</span></label> …</div>
 *   </div>
 */
import { FORM_GROUP_CLASS, FORM_INPUT_CLASS, SUB_LABEL_CLASS } from '#shared/documents/form-markup.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';

export type FormControl = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** What a person answers with; a form without any of them asks nothing. */
export const ANSWER_CONTROLS =
  'textarea, select, input:not([type="file" i], [type="submit" i], [type="button" i], [type="image" i], [type="reset" i], [type="hidden" i])';

export interface ChoiceOption {
  label: string;
  value: string;
  /** The name of the group that the option stands in; empty for a nameless one, null outside groups. */
  group: string | null;
}

export interface SimpleField {
  question: string;
  isTextarea: boolean;
  type: string;
  pattern: string;
  placeholder: string;
  name: string;
  /** The answers are kept under this name already. */
  nameFixed: boolean;
  required: boolean;
}

/** The controls in an element, or the one that it is itself. */
export function controlsOf(scope: Element): FormControl[] {
  const found = scope.matches(CONTROLS) ? [scope] : [...scope.querySelectorAll(CONTROLS)];
  return found.filter((control) => !isOverlayElement(control)) as FormControl[];
}

const CONTROLS = 'input, select, textarea';

export function isChoice(control: Element): control is HTMLInputElement {
  return control instanceof HTMLInputElement && /^(radio|checkbox)$/.test(control.type);
}

/** The words that a person reads at a control. */
export function visibleLabelOf(control: FormControl): string {
  const labelled = (control.getAttribute('aria-labelledby') ?? '')
    .split(/\s+/)
    .flatMap((id) => (id && control.ownerDocument.getElementById(id)?.textContent) || []);
  const around = control.closest('label');
  const named = [...(control.labels ?? [])].map((label) => wordsOf(label));
  const group = control.closest(`.${FORM_GROUP_CLASS}`);
  const texts = [
    around ? wordsOf(around) : '',
    ...named,
    labelled.join(' '),
    control.getAttribute('aria-label') ?? '',
    group && !isChoice(control) ? __extractQuestionText(group) : '',
    control.getAttribute('placeholder') ?? '',
  ];
  return texts.map(oneLine).find(Boolean) ?? '';
}

/** The question of a group is its first child with words that is not there for something else. */
export function questionOf(formGroup: Element): HTMLElement | null {
  const parts = [...formGroup.children] as HTMLElement[];
  return parts.find((part) => isQuestion(part) && oneLine(part.textContent)) ?? parts.find(isQuestion) ?? null;
}

/** The question's words, without the mark that an answer is required. */
export function __extractQuestionText(formGroup: Element): string {
  const question = questionOf(formGroup);
  return question ? wordsOf(question) : '';
}

/** Where a group's controls stand; null for a group that has none yet. */
export function inputAreaOf(formGroup: Element): HTMLElement | null {
  return formGroup.querySelector<HTMLElement>(`:scope > .${FORM_INPUT_CLASS}`);
}

/** Gives a group whose controls stand loose an input area around them. Answers whether it did. */
export function wrapFormInputArea(formGroup: Element): boolean {
  if (!formGroup.classList.contains(FORM_GROUP_CLASS) || inputAreaOf(formGroup)) return false;
  const first = [...formGroup.children].find(
    (part) =>
      part.matches('input, select, textarea') ||
      (part.matches('label') && part.querySelector('input[type="radio" i], input[type="checkbox" i]')),
  );
  if (!first) return false;
  const area = formGroup.ownerDocument.createElement('div');
  area.className = FORM_INPUT_CLASS;
  for (let next: ChildNode | null = first; next; ) {
    const part: ChildNode = next;
    next = part.nextSibling;
    area.append(part);
  }
  formGroup.append(area);
  return true;
}

export function readChoiceOptions(formInput: Element): ChoiceOption[] {
  const select = formInput.querySelector('select');
  if (select) {
    return [...select.options].map((option) => {
      const label = option.textContent.trim();
      const group = option.closest('optgroup');
      const value = option.getAttribute('value') ?? label;
      return { label, value, group: group && (group.getAttribute('label') ?? '') };
    });
  }
  return [...formInput.querySelectorAll(':scope > label')].map((row) => {
    const label = row.querySelector('span')?.textContent.trim() ?? '';
    return { label, value: row.querySelector('input')?.getAttribute('value') ?? label, group: null };
  });
}

export function readSimpleField(
  input: HTMLInputElement | HTMLTextAreaElement,
  question: string,
  reactive: boolean,
): SimpleField {
  const isTextarea = input instanceof HTMLTextAreaElement;
  return {
    question,
    isTextarea,
    type: isTextarea ? 'textarea' : input.getAttribute('type') || 'text',
    pattern: isTextarea ? '' : (input.getAttribute('pattern') ?? ''),
    placeholder: input.getAttribute('placeholder') ?? '',
    name: suggestFieldName(input.getAttribute('name') ?? '', question, reactive),
    nameFixed: reactive,
    required: input.required,
  };
}

/** The name of the control, else one made of its question. */
export function suggestFieldName(name: string, question: string, reactive: boolean): string {
  if (name.trim() || reactive) return name.trim();
  return question
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, 40);
}

/** "choice" for a list of options, else "text"; null where nothing is asked. */
export function __classifyFormFieldKind(field: Element): 'choice' | 'text' | null {
  const controls = controlsOf(field).filter((control) => control.matches(ANSWER_CONTROLS));
  if (!controls.length) return null;
  return controls.some((control) => control instanceof HTMLSelectElement || isChoice(control))
    ? 'choice'
    : 'text';
}

function isQuestion(part: Element): boolean {
  return (
    !part.matches(`br, input, select, textarea, button, .${FORM_INPUT_CLASS}, .${SUB_LABEL_CLASS}`) &&
    !part.classList.contains('veska-rune-required-asterisk-container') &&
    !part.querySelector('input, select, textarea') &&
    !isOverlayElement(part)
  );
}

function wordsOf(el: Element): string {
  const copy = el.cloneNode(true) as Element;
  for (const part of copy.querySelectorAll(MARKS_AND_CONTROLS)) part.remove();
  return oneLine(copy.textContent);
}

const MARKS_AND_CONTROLS = '.veska-rune-required, select, textarea, [data-veskarune-overlay]';

function oneLine(text: string | null): string {
  return (text ?? '').replace(/\s+/g, ' ').trim();
}
