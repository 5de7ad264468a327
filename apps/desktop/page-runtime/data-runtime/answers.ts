/** The answers that stand in a form's controls, and whether something is missing. */
import { MODEL_ATTR } from '#shared/documents/form-markup.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** The controls bound below an alias, such as "contact.email". */
export function controlsOf(alias: string, within: ParentNode = document): Control[] {
  return [...within.querySelectorAll<Control>(`[${MODEL_ATTR}]`)].filter((control) =>
    control.getAttribute(MODEL_ATTR)!.startsWith(`${alias}.`),
  );
}

/** By the names of the fields. Several boxes of one name make a list; a box alone is yes or no. Passwords are nobody's business. */
export function answersIn(controls: readonly Control[]): Record<string, unknown> {
  const told = controls.filter(({ type }) => type !== 'password');
  const byField = Map.groupBy(told, (control) =>
    control.getAttribute(MODEL_ATTR)!.split('.').slice(1).join('.'),
  );
  return Object.fromEntries([...byField].map(([field, own]) => [field, answerIn(own)]));
}

/** Shows what is missing and answers false, or answers true. Of a group of boxes, one is enough. */
export function isComplete(controls: readonly Control[]): boolean {
  for (const box of controls.filter(isBox)) box.setCustomValidity('');
  const missing = controls.find(
    (control) =>
      !control.validity.valid &&
      !(
        isBox(control) &&
        control.validity.valueMissing &&
        groupOf(control, controls).some((box) => box.checked)
      ),
  );
  if (missing && isBox(missing) && groupOf(missing, controls).length > 1)
    missing.setCustomValidity(askForOne());
  missing?.reportValidity();
  return missing === undefined;
}

/** Browsers ask for a very box, in many languages, and for one of several only where these are radio buttons. */
function askForOne(): string {
  const choice = document.createElement('input');
  Object.assign(choice, { type: 'radio', name: 'one', required: true });
  return choice.validationMessage;
}

/** Puts a control back to how the page begins. */
export function clear(control: Control): void {
  if (control instanceof HTMLSelectElement) {
    for (const option of control.options) option.selected = option.defaultSelected;
    if (!control.multiple && control.selectedIndex < 0) control.selectedIndex = 0;
  } else if (control instanceof HTMLInputElement && /^(radio|checkbox)$/.test(control.type)) {
    control.checked = control.defaultChecked;
  } else control.value = control.defaultValue;
}

function answerIn(controls: readonly Control[]): unknown {
  const [first] = controls;
  if (first instanceof HTMLSelectElement && first.multiple)
    return [...first.selectedOptions].map(({ value }) => value);
  if (first instanceof HTMLInputElement && first.type === 'radio')
    return controls.find((one) => (one as HTMLInputElement).checked)?.value ?? '';
  if (!first || !isBox(first)) return first?.value ?? '';
  const boxes = controls.filter(isBox);
  return boxes.length > 1 ? boxes.filter(({ checked }) => checked).map(({ value }) => value) : first.checked;
}

function isBox(control: Control): control is HTMLInputElement {
  return control instanceof HTMLInputElement && control.type === 'checkbox';
}

function groupOf(box: HTMLInputElement, controls: readonly Control[]): HTMLInputElement[] {
  const field = box.getAttribute(MODEL_ATTR);
  return controls.filter(isBox).filter((one) => one.getAttribute(MODEL_ATTR) === field);
}
