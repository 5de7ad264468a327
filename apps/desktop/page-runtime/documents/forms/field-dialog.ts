/** The dialog for a field that is filled in: its question, what a right answer is, and whether there must be one. */

import { LX_REACTIVE_FORM_ATTR } from '#shared/documents/form-markup.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkInput, tkSelect, tkSwitch } from '../../core/tool-kit/tool-fields.ts';
import { openToolSheet } from '../../core/tool-kit/tool-sheet.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { editForm, writeQuestion } from './edit-form.ts';
import { __extractQuestionText, inputAreaOf, readSimpleField } from './field-markup.ts';
import { setValidationRule, VALIDATION_ATTR, VALIDATION_RULES } from './presets.ts';
import { __syncRequiredAsterisk } from './required-mark.ts';

/**
 * Reads the field's current state into a few inputs and writes nothing until save, which applies
 * them all inside one editForm call, so a whole visit to the dialog is a single undo step. Without
 * an input or textarea in the group's input area, as with a lone select, no dialog opens.
 */
export function openFieldDialog(formGroup: HTMLElement): void {
  const control = inputAreaOf(formGroup)?.querySelector<HTMLInputElement | HTMLTextAreaElement>(
    'input, textarea',
  );
  if (!control) return;
  // In a connected form this makes nameFixed true: the name input is then neither shown nor
  // written on save, because answers are already kept under that name.
  const isReactive = control.closest(`[${LX_REACTIVE_FORM_ATTR}]`) !== null;
  const field = readSimpleField(control, __extractQuestionText(formGroup), isReactive);
  const question = tkInput({ value: field.question, dir: 'auto' });
  const kindNow = kindOf(control);
  // A kind outside the list, say "password", is added for this field under its raw name, so the
  // select can show it and saving other changes doesn't alter it.
  const kinds = KINDS.includes(kindNow) ? KINDS : [...KINDS, kindNow];
  const kind = tkSelect({
    value: kindNow,
    options: kinds.map((value) => ({
      value,
      label: KINDS.includes(value) ? tr(`toolDialogs.formField.type.${value}`) : value,
    })),
  });
  const placeholder = tkInput({ value: field.placeholder, dir: 'auto' });
  const name = tkInput({ value: field.name });
  const required = tkSwitch({ label: tr('toolDialogs.formField.required'), checked: field.required });
  const labelled = (text: string, el: HTMLElement) =>
    tkField({ label: tr(`toolDialogs.formField.${text}`), control: el });

  const save = () => {
    editForm(formGroup, 'Edit field', () => {
      writeQuestion(formGroup, question.input.value);
      // An unchanged kind skips withKind, which keeps the control's own pattern or rows. Otherwise
      // the control may have been replaced, so the steps below must write to the returned element.
      const written = kind.value === kindNow ? control : withKind(control, kind.value);
      setOrDrop(written, 'placeholder', placeholder.input.value);
      if (!field.nameFixed) setOrDrop(written, 'name', name.input.value.trim());
      written.required = required.input.checked;
      __syncRequiredAsterisk(formGroup);
    });
    sheet.close();
  };
  const body = h('div');
  body.style.cssText = 'display:grid;gap:16px';
  body.append(
    labelled('question', question.el),
    labelled('answers', kind),
    labelled('placeholder', placeholder.el),
    ...(field.nameFixed ? [] : [labelled('name', name.el)]),
    required.el,
  );
  // Enter that only confirms an input method's composition doesn't save, nor does Enter on a
  // button, which keeps its own action.
  body.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing && event.target instanceof HTMLInputElement) save();
  });
  const sheet = openToolSheet({
    overlay: 'field-dialog',
    title: tr('toolDialogs.formField.title'),
    closeLabel: tr('toolDialogs.formField.cancel'),
    body: [body],
    foot: [
      tkButton({ label: tr('toolDialogs.formField.cancel'), onClick: () => sheet.close() }),
      tkButton({ kind: 'primary', label: tr('toolDialogs.formField.save'), onClick: save }),
    ],
  });
}

const KINDS = ['text', 'textarea', 'email', 'phone', 'url', 'number', 'date', 'zip', 'alpha', 'alphanumeric'];

/**
 * A known validation rule wins over the type. With no known rule, type "tel" reads as "phone" and
 * type "email" stays "email".
 */
function kindOf(control: HTMLInputElement | HTMLTextAreaElement): string {
  if (control instanceof HTMLTextAreaElement) return 'textarea';
  const rule = control.getAttribute(VALIDATION_ATTR);
  return (rule && rule in VALIDATION_RULES && rule) || (control.type === 'tel' ? 'phone' : control.type);
}

/** The same field for another kind of answer. A long text needs another element. */
function withKind(control: HTMLInputElement | HTMLTextAreaElement, kind: string) {
  const tag = kind === 'textarea' ? 'textarea' : 'input';
  let written = control;
  if (control.localName !== tag) {
    written = document.createElement(tag);
    // Name, placeholder, id and the like move to the new element; what only fits the old kind of
    // control stays behind.
    for (const { name, value } of [...control.attributes])
      if (!['type', 'pattern', 'step', 'rows', VALIDATION_ATTR].includes(name))
        written.setAttribute(name, value);
    control.replaceWith(written);
  }
  if (written instanceof HTMLTextAreaElement) written.rows = 4;
  else if (kind in VALIDATION_RULES) setValidationRule(written, kind);
  else {
    // The old rule is emptied first and the type set last, so the chosen kind has the final say on
    // the type.
    setValidationRule(written, '');
    written.type = kind;
  }
  return written;
}

/**
 * An empty value removes the attribute instead of leaving it blank.
 */
function setOrDrop(control: Element, name: string, value: string): void {
  if (value) control.setAttribute(name, value);
  else control.removeAttribute(name);
}
