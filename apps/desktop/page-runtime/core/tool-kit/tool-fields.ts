/** Fields, check boxes and switches of tools. Each builder answers what to put into the tool and the control in it. */
import { h, strokes, tkIcon } from './tool-elements.ts';
import type { ToolIcon } from './tool-icons.ts';

/**
 * `el` goes into the tool, while `input` is the control to read, set or focus. Both can be the
 * same element, so don't assume a wrapper.
 */
export interface ToolField<C extends HTMLElement> {
  el: HTMLElement;
  input: C;
}

export interface ToolInput {
  type?: string;
  value?: string;
  placeholder?: string;
  ariaLabel?: string;
  id?: string;
  autocomplete?: AutoFill;
  spellcheck?: boolean;
  dir?: string;
  icon?: ToolIcon;
  onInput?(value: string): void;
}

export function tkInput(options: ToolInput): ToolField<HTMLInputElement> {
  const { type = 'text', value, placeholder, ariaLabel, id, autocomplete = 'off', spellcheck, dir } = options;
  const input = h('input', 'lxk-input');
  input.type = type;
  input.autocomplete = autocomplete;
  if (value !== undefined) input.value = value;
  if (placeholder) input.placeholder = placeholder;
  if (ariaLabel) input.setAttribute('aria-label', ariaLabel);
  if (id) input.id = id;
  if (spellcheck !== undefined) input.spellcheck = spellcheck;
  if (dir) input.dir = dir;
  // The handler is looked up in `options` at each event, so one that is put there later is still
  // called. Setting `input.value` from code fires no event and doesn't reach it.
  input.addEventListener('input', () => options.onInput?.(input.value));
  // Without an icon there is nothing to wrap, and the field is the input itself.
  if (!options.icon) return { el: input, input };
  const el = h('div', 'lxk-input-wrap');
  el.append(tkIcon(options.icon), input);
  return { el, input };
}

export interface ToolOption {
  value: string;
  label: string;
  disabled?: boolean;
}

export interface ToolSelect {
  options: (ToolOption | { group: string; options: ToolOption[] })[];
  value?: string;
  ariaLabel?: string;
  id?: string;
  onChange?(value: string): void;
}

export function tkSelect({ options, value, ariaLabel, id, onChange }: ToolSelect): HTMLSelectElement {
  const select = h('select', 'lxk-input lxk-select');
  for (const item of options) {
    // The `group` key alone tells a group from a plain option.
    if (!('group' in item)) {
      select.append(optionOf(item));
      continue;
    }
    const group = h('optgroup');
    group.label = item.group;
    group.append(...item.options.map(optionOf));
    select.append(group);
  }
  // Has to come after the options are in, because a select takes only a value that one of its
  // options has. With an unknown value nothing is selected.
  if (value !== undefined) select.value = value;
  if (ariaLabel) select.setAttribute('aria-label', ariaLabel);
  if (id) select.id = id;
  select.addEventListener('change', () => onChange?.(select.value));
  return select;
}

/** A control with its label above it and, when there is one, a hint below. */
export function tkField({
  label,
  control,
  hint,
}: {
  label: string;
  control: HTMLElement;
  hint?: string;
}): HTMLElement {
  const field = h('div', 'lxk-field');
  const name = h('label', 'lxk-label', label);
  // The control may be the input itself or a wrapper such as the one `tkInput` makes for an icon;
  // in a wrapper the first match counts.
  const input = control.matches(CONTROLS) ? control : control.querySelector(CONTROLS);
  if (input) {
    // A label finds its input by id. One set by the caller is kept, and otherwise a random one is
    // made, so that several fields can stand in one document.
    input.id ||= `lxk-f${Math.random().toString(36).slice(2, 10)}`;
    name.htmlFor = input.id;
  }
  field.append(name, control);
  if (hint) field.append(h('span', 'lxk-hint', hint));
  return field;
}

export interface ToolCheck {
  label: string;
  sub?: string;
  checked?: boolean;
  disabled?: boolean;
  onChange?(checked: boolean): void;
}

/**
 * The outermost element is a label around the input, so a press on the words toggles the box
 * without any id.
 */
export function tkCheck(options: ToolCheck): ToolField<HTMLInputElement> {
  const el = h('label', 'lxk-check');
  const control = h('span', 'lxk-check-ctl');
  const input = checkbox('lxk-check-box', options);
  // The tick is drawn in a field of 20 and shown at 18 pixels. `pathLength="1"` makes the whole
  // stroke count as one unit for dash styles.
  control.append(input, strokes('<path d="M5 10.5l3.5 3.5L15 6.5" pathLength="1"/>', 20, 18, 2.2));
  const text = h('span', 'lxk-check-text', options.label);
  if (options.sub) text.append(h('span', 'lxk-check-sub', options.sub));
  el.append(control, text);
  return { el, input };
}

export function tkSwitch(options: ToolCheck): ToolField<HTMLInputElement> {
  const el = h('label', 'lxk-switch-row');
  const text = h('span', 'lxk-check-text');
  text.append(h('span', 'lxk-switch-title', options.label));
  if (options.sub) text.append(h('span', 'lxk-check-sub', options.sub));
  const input = checkbox('lxk-switch', options);
  // It stays a native checkbox, so `checked` and the keyboard work as before; the role only
  // changes how it is announced.
  input.setAttribute('role', 'switch');
  el.append(text, input);
  return { el, input };
}

const CONTROLS = 'input, select, textarea';

/**
 * Shared by check boxes and switches. Left-out flags become false, and `onChange` hears the
 * person's changes but not `checked` set from code.
 */
function checkbox(className: string, { checked, disabled, onChange }: ToolCheck): HTMLInputElement {
  const input = h('input', className);
  input.type = 'checkbox';
  input.checked = checked === true;
  input.disabled = disabled === true;
  input.addEventListener('change', () => onChange?.(input.checked));
  return input;
}

function optionOf({ value, label, disabled }: ToolOption): HTMLOptionElement {
  const option = h('option', '', label);
  option.value = value;
  option.disabled = disabled === true;
  return option;
}
