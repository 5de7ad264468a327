/** Writes the options of a choice back into its field. Those that stay keep their elements. */
import { type ChoiceOption, inputAreaOf, readChoiceOptions } from './field-markup.ts';

export interface EditedOption extends ChoiceOption {
  /** Which of the field's options it was; a new one has none. */
  from?: number;
}

export function writeChoiceOptions(area: Element, options: readonly EditedOption[]): void {
  const select = area instanceof HTMLSelectElement ? area : area.querySelector('select');
  if (select) writeOptions(select, options);
  else writeRows(area, options);
}

/** The options by their words alone. A word that was there keeps its value. */
export function optionsNamed(area: Element, labels: readonly string[]): EditedOption[] {
  const known = readChoiceOptions(area);
  return labels.map((label) => {
    const from = known.findIndex((option) => option.label === label);
    return from < 0 ? { label, value: label, group: known.at(-1)?.group ?? null } : { ...known[from]!, from };
  });
}

/** Where the options of a control stand. */
export function choiceAreaOf(control: Element): Element | null {
  const group = control.closest('.veska-rune-form-group');
  return (
    (group && inputAreaOf(group)) ??
    (control.matches('select') ? control.parentElement : (control.closest('label')?.parentElement ?? null))
  );
}

function writeOptions(select: HTMLSelectElement, options: readonly EditedOption[]): void {
  const before = [...select.options];
  const groups = [...select.querySelectorAll('optgroup')];
  const parts: HTMLElement[] = [];
  for (const { label, value, group, from } of options) {
    const option = (from !== undefined && before[from]) || document.createElement('option');
    if (option.textContent.trim() !== label) option.textContent = label;
    if ((option.getAttribute('value') ?? label) !== value || from === undefined)
      option.setAttribute('value', value);
    if (group === null) {
      parts.push(option);
      continue;
    }
    let around = parts.at(-1);
    if (around?.localName !== 'optgroup' || (around.getAttribute('label') ?? '') !== group) {
      const known = groups.findIndex((each) => (each.getAttribute('label') ?? '') === group);
      around = known < 0 ? document.createElement('optgroup') : groups.splice(known, 1)[0]!;
      around.replaceChildren();
      if (group) around.setAttribute('label', group);
      parts.push(around);
    }
    around.append(option);
  }
  select.replaceChildren(...parts);
}

function writeRows(area: Element, options: readonly EditedOption[]): void {
  const before = [...area.querySelectorAll<HTMLElement>(':scope > label')];
  const pattern = before.at(-1);
  if (!pattern) return;
  const after = pattern.nextSibling;
  const rows = options.map(({ label, value, from }) => {
    const row = (from !== undefined && before[from]) || copyOfOption(pattern);
    const words = row.querySelector('span') ?? row.appendChild(document.createElement('span'));
    if (words.textContent.trim() !== label) words.textContent = label;
    row.querySelector('input')?.setAttribute('value', value);
    return row;
  });
  for (const row of before) row.remove();
  for (const row of rows) area.insertBefore(row, after);
}

/** Without what only one of them may have. */
export function copyOfOption(row: HTMLElement): HTMLElement {
  const copy = row.cloneNode(true) as HTMLElement;
  for (const el of [copy, ...copy.querySelectorAll('*')]) {
    for (const name of [
      'id',
      'for',
      'checked',
      'data-correct',
      ...el.getAttributeNames().filter((each) => each.endsWith('ele-id')),
    ])
      el.removeAttribute(name);
  }
  return copy;
}
