/** Fields for what many forms ask: how to reach somebody, and where they live. Each knows what a right answer looks like. */
import { FORM_GROUP_CLASS, REQUIRED_MARK_CLASS } from '#shared/documents/form-markup.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { wrapFormInputArea } from './field-markup.ts';
import { randomName } from './field-names.ts';

/**
 * With the tag "select" the field is built from `options`, and type, placeholder, pattern and
 * validation are ignored. Otherwise it becomes an input.
 */
export interface PresetField {
  label: string;
  /** The name of a rule. */
  validation?: string;
  tag?: 'select';
  type?: string;
  placeholder?: string;
  pattern?: string;
  autocomplete?: string;
  options?: readonly string[];
}

export const VALIDATION_ATTR = 'data-validation';

/**
 * A pattern has to match the whole value. For a phone, "12" is too short for the 7 to 20
 * characters. For a zip, "Berlin" has no digit and "12 Quay Street" has 14 characters where 12 are
 * allowed. An empty value passes any pattern; only `required` refuses it.
 */
export const VALIDATION_RULES: Readonly<Record<string, { type: string; pattern?: string }>> = {
  email: { type: 'email' },
  phone: { type: 'tel', pattern: '[\\p{Nd}\\+\\-\\(\\)\\s\\.\\/]{7,20}' },
  url: { type: 'url' },
  number: { type: 'number' },
  // Of any country: 8001, SW1A 1AA, 110-0001. Each has a digit.
  zip: { type: 'text', pattern: '(?=.*\\p{Nd})[\\p{L}\\p{Nd}\\p{Pd}\\s]{3,12}' },
  // Of any alphabet: people are called Zoë, Łukasz and 佐藤.
  alpha: { type: 'text', pattern: '[\\p{L}\\p{M}\\s]+' },
  alphanumeric: { type: 'text', pattern: '[\\p{L}\\p{M}\\p{N}\\s]+' },
};

/** Without a rule any text is right. */
export function setValidationRule(input: HTMLInputElement, rule: string): void {
  // The name is written even when it isn't in the table.
  if (rule) input.setAttribute(VALIDATION_ATTR, rule);
  else input.removeAttribute(VALIDATION_ATTR);
  const known = rule ? VALIDATION_RULES[rule] : { type: 'text' };
  // An unknown rule leaves type, pattern and step as they were.
  if (!known) return;
  input.type = known.type;
  // Both branches matter when rules change: a pattern or step left from the previous rule would go
  // on refusing answers.
  if ('pattern' in known && known.pattern) input.setAttribute('pattern', known.pattern);
  else input.removeAttribute('pattern');
  // Otherwise only whole numbers are right, and 12.50 can't be sent.
  if (known.type === 'number') input.step = 'any';
  else input.removeAttribute('step');
}

/** Fields that must be answered. */
export function buildValidatedFields(fields: readonly PresetField[]): HTMLElement[] {
  return fields.map((field) => {
    // The empty defaults are written as attributes, unlike in `buildPresetFields`, where a missing
    // placeholder or validation stays undefined and is left out.
    const { label, validation = '', type = 'text', placeholder = '', pattern, autocomplete } = field;
    const input = document.createElement('input');
    input.required = true;
    const id = `${validation}_${randomName(5)}`;
    return buildFieldGroup(
      id,
      label,
      input,
      { type, placeholder, pattern, [VALIDATION_ATTR]: validation, autocomplete },
      true,
    );
  });
}

export function buildPresetFields(fields: readonly PresetField[]): HTMLElement[] {
  return fields.map((field) => {
    const { label, validation, tag, type = 'text', placeholder, pattern, autocomplete, options = [] } = field;
    // The rule's name begins the id, or else the label does: "Street and number" gives
    // "street_and_number_" and a random part. That part keeps a preset inserted twice from sharing
    // ids.
    const id = `${validation || label.toLowerCase().replace(/\s+/g, '_')}_${randomName(5)}`;
    if (tag !== 'select') {
      const attributes = { type, placeholder, pattern, [VALIDATION_ATTR]: validation, autocomplete };
      return buildFieldGroup(id, label, document.createElement('input'), attributes);
    }
    const select = document.createElement('select');
    // The empty option shows the prompt to choose but keeps an empty value, so leaving it there
    // gives no answer.
    select.append(...options.map((option) => new Option(option || tr('toolDialogs.formField.select'), option)));
    return buildFieldGroup(id, label, select, { autocomplete });
  });
}

/**
 * Functions rather than finished elements: each call builds new fields, with labels in the
 * language set at that moment.
 */
export const PRESETS: Readonly<Record<string, () => HTMLElement[]>> = {
  insertContactFields: () => [
    ...buildPresetFields([{ label: asked('name'), autocomplete: 'name' }]),
    ...buildValidatedFields([
      {
        label: asked('email'),
        validation: 'email',
        type: 'email',
        placeholder: 'name@example.com',
        autocomplete: 'email',
      },
    ]),
    ...buildPresetFields([
      { label: asked('phone'), validation: 'phone', ...VALIDATION_RULES.phone, autocomplete: 'tel' },
    ]),
  ],
  // The zip pattern here is narrower than the general rule of that name: 12345 and 12345-6789
  // pass, SW1A 1AA doesn't.
  insertAddressUS: () =>
    buildPresetFields([
      { label: asked('street'), autocomplete: 'address-line1' },
      { label: asked('apartment'), autocomplete: 'address-line2' },
      { label: asked('city'), autocomplete: 'address-level2' },
      {
        label: asked('state'),
        tag: 'select',
        options: ['', ...STATES.split(' ')],
        autocomplete: 'address-level1',
      },
      { label: asked('zip'), validation: 'zip', pattern: '\\d{5}(-\\d{4})?', autocomplete: 'postal-code' },
    ]),
  // The postal code has no rule, so any text is accepted there.
  insertAddressIntl: () =>
    buildPresetFields([
      { label: asked('streetAndNumber'), autocomplete: 'street-address' },
      { label: asked('postalCode'), autocomplete: 'postal-code' },
      { label: asked('city'), autocomplete: 'address-level2' },
      { label: asked('region'), autocomplete: 'address-level1' },
      { label: asked('country'), autocomplete: 'country-name' },
    ]),
};

function asked(what: string): string {
  return tr(`toolDialogs.formField.asks.${what}`);
}

const STATES =
  'AL AK AZ AR CA CO CT DE DC FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND OH OK OR PA RI SC SD TN TX UT VT VA WA WV WI WY';

/** A question with its control. */
export function buildFieldGroup(
  id: string,
  words: string,
  control: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement,
  attributes: Record<string, string | undefined> = {},
  isRequired = false,
): HTMLElement {
  const group = document.createElement('div');
  group.className = FORM_GROUP_CLASS;
  const label = document.createElement('label');
  label.htmlFor = id;
  label.textContent = words;
  if (isRequired) label.append(requiredMark('#ef4444'));
  // The same id ties the label to its control and, as the name, identifies the answer when the
  // form is sent.
  control.id = id;
  control.name = id;
  control.setAttribute(ELEMENT_ID_ATTR, `e_${randomName(5)}`);
  // Undefined values are skipped, as `setAttribute` would write the word "undefined". Empty
  // strings are written.
  for (const [name, value] of Object.entries(attributes))
    if (value !== undefined) control.setAttribute(name, value);
  group.append(label, control);
  // Comes after the label and control are in the group, which is what it is given to work on.
  wrapFormInputArea(group);
  return group;
}

export function requiredMark(colour: string): HTMLElement {
  const mark = document.createElement('span');
  // `__syncRequiredAsterisk` looks for this class before it adds or removes a mark, so a mark
  // without it would be doubled.
  mark.className = REQUIRED_MARK_CLASS;
  mark.textContent = ' *';
  mark.style.cssText = `color:${colour};font-weight:700`;
  return mark;
}
