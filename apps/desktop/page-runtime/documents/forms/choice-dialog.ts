/** The dialog for a field with choices: its question, and its options in their order. */
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { h, tkButton } from '../../core/tool-kit/tool-elements.ts';
import { tkField, tkInput, tkSwitch } from '../../core/tool-kit/tool-fields.ts';
import { openToolSheet } from '../../core/tool-kit/tool-sheet.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { type EditedOption, writeChoiceOptions } from './choice-options.ts';
import { editForm, writeQuestion } from './edit-form.ts';
import { __extractQuestionText, controlsOf, inputAreaOf, readChoiceOptions } from './field-markup.ts';
import { __applyChoiceRequired } from './required-mark.ts';

/** A row of the dialog. A linked one has its words as its value. */
interface OptionRow extends EditedOption {
  linked: boolean;
}

export function openChoiceDialog(formGroup: HTMLElement): void {
  const area = inputAreaOf(formGroup);
  if (!area) return;
  defineToolCss('choice-dialog', CSS_TEXT);
  const rows = readChoiceOptions(area).map(
    (option, from): OptionRow => ({ ...option, from, linked: option.value === option.label }),
  );
  const question = tkInput({ value: __extractQuestionText(formGroup), dir: 'auto' });
  const required = tkSwitch({
    label: tr('toolDialogs.formField.required'),
    checked: controlsOf(area).some((control) => control.required),
  });
  const list = optionList(rows);
  const save = () => {
    const kept = rows.filter(({ label, from }) => label.trim() || from !== undefined);
    editForm(formGroup, 'Edit field', () => {
      writeQuestion(formGroup, question.input.value);
      if (kept.length) writeChoiceOptions(area, kept);
      __applyChoiceRequired(formGroup, required.input.checked);
    });
    sheet.close();
  };
  const sheet = openToolSheet({
    overlay: 'choice-dialog',
    title: tr('toolDialogs.formField.choiceTitle'),
    closeLabel: tr('toolDialogs.formField.cancel'),
    body: [
      tkField({ label: tr('toolDialogs.formField.question'), control: question.el }),
      list.el,
      required.el,
    ],
    foot: [
      tkButton({ label: tr('toolDialogs.formField.cancel'), onClick: () => sheet.close() }),
      tkButton({ kind: 'primary', label: tr('toolDialogs.formField.save'), onClick: save }),
    ],
  });
}

function optionList(rows: OptionRow[]): { el: HTMLElement } {
  const el = h('div', 'ff-options');
  const rowsEl = h('div', 'ff-rows');
  /** Rows are known by their records, which stay while they are drawn anew. */
  const drawn = new Map<Element, OptionRow>();
  const keyOf = (row: Element) => drawn.get(row);

  const draw = (fresh?: OptionRow) => {
    const before = new Map([...rowsEl.children].map((row) => [keyOf(row), row.getBoundingClientRect().top]));
    drawn.clear();
    rowsEl.replaceChildren(
      ...rows.map((row, i) => {
        const rowEl = rowFor(row, i);
        if (row === fresh) rowEl.setAttribute('data-ff-fresh', '');
        drawn.set(rowEl, row);
        return rowEl;
      }),
    );
    glideRows(rowsEl, before, keyOf);
  };
  const rowFor = (row: OptionRow, i: number): HTMLElement => {
    const rowEl = h('div', 'ff-row');
    const label = tkInput({
      value: row.label,
      dir: 'auto',
      ariaLabel: tr('toolDialogs.formField.option', { n: i + 1 }),
      onInput(words) {
        row.label = words;
        if (row.linked) row.value = words;
      },
    });
    label.input.addEventListener('keydown', (event) => {
      if (event.key !== 'Enter' || event.isComposing) return;
      event.preventDefault();
      addOption();
    });
    const up = tkButton({
      kind: 'icon',
      size: 'sm',
      icon: { svg: '<path d="M12 19V5M6 11l6-6 6 6"/>' },
      ariaLabel: tr('toolDialogs.formField.up', { label: row.label }),
      disabled: i === 0,
      onClick() {
        rows.splice(i - 1, 2, row, rows[i - 1]!);
        draw();
        focusRow(rowsEl, i - 1, 'up');
      },
    });
    const remove = tkButton({
      kind: 'icon',
      size: 'sm',
      icon: 'close',
      ariaLabel: tr('toolDialogs.formField.remove', { label: row.label }),
      disabled: rows.length === 1,
      onClick() {
        rows.splice(i, 1);
        draw();
        focusRow(rowsEl, Math.min(i, rows.length - 1), 'remove');
      },
    });
    up.dataset.ff = 'up';
    remove.dataset.ff = 'remove';
    rowEl.append(label.el, up, remove);
    return rowEl;
  };
  const addOption = () => {
    const words = tr('toolDialogs.formField.newOption', { n: rows.length + 1 });
    const fresh: OptionRow = { label: words, value: words, group: rows.at(-1)?.group ?? null, linked: true };
    rows.push(fresh);
    draw(fresh);
    focusRow(rowsEl, rows.length - 1);
    rowsEl.lastElementChild?.querySelector('input')?.select();
  };

  draw();
  const add = tkButton({
    kind: 'ghost',
    icon: { svg: '<path d="M12 5v14M5 12h14"/>' },
    label: tr('toolDialogs.formField.add'),
    onClick: addOption,
  });
  el.append(h('span', 'lxk-label', tr('toolDialogs.formField.options')), rowsEl, add);
  return { el };
}

/** "label" is the row's words; another name is that of one of its buttons. */
export function focusRow(rowsEl: Element, index: number, part = 'label'): void {
  try {
    const row = rowsEl.querySelectorAll('.ff-row')[index]!;
    const buttons = [...row.querySelectorAll<HTMLElement>('[data-ff]:not(:disabled)')];
    const target =
      part === 'label' ? row.querySelector('input') : buttons.find((button) => button.dataset.ff === part);
    (target ?? buttons[0])?.focus();
  } catch {
    // The keyboard stays where it is.
  }
}

/** Rows that have a new place move there from their former one. `before` holds the former tops. */
export function glideRows<Key>(
  rowsEl: Element,
  before: ReadonlyMap<Key, number>,
  keyOf: (row: Element) => Key,
): void {
  if (prefersReducedMotion()) return;
  for (const row of rowsEl.children) {
    const way = (before.get(keyOf(row)) ?? Number.NaN) - row.getBoundingClientRect().top;
    if (!(Math.abs(way) >= 1)) continue;
    try {
      row.animate([{ transform: `translateY(${way}px)` }, { transform: 'none' }], {
        duration: 240,
        easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
      });
    } catch {
      // It is there at once.
    }
  }
}

const CSS_TEXT = `
.ff-options { display: grid; gap: 6px; justify-items: start; margin: 16px 0 8px; }
.ff-rows { display: grid; gap: 6px; width: 100%; }
.ff-row { display: flex; align-items: center; gap: 4px; }
.ff-row > .lxk-input { flex: 1; min-width: 0; }
`;
