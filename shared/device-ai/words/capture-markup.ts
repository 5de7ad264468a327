// The questions of a quiz and the fields of a form as markup. The form around them, its heading and its button are the
// caller's. Answers are stored by the names of the controls, and the right choice of a question is marked in the page.
import { escapeHtml } from '../../text/escape-html.ts';
import type { CaptureField, CaptureQuestion } from './capture-page.ts';

export interface CaptureMarkupOptions {
  /** Before every line; four spaces when it is left out. */
  indent?: string;
}

/** A name for each field, of the letters a to z, digits and "_", and each only once. */
export function captureFieldNames(fields: readonly Pick<CaptureField, 'label'>[]): string[] {
  const taken = new Set<string>();
  return fields.map(({ label }, i) => {
    const base =
      label
        .normalize('NFKD')
        .replace(/[\u0300-\u036f]/g, '')
        .toLowerCase()
        .replace(/[^a-z0-9]+/g, '_')
        .replace(/^_|_$/g, '')
        .slice(0, 40) || `field_${i + 1}`;
    const first = /^[a-z]/.test(base) ? base : `f_${base}`;
    let name = first;
    for (let n = 2; taken.has(name); n++) name = `${first}_${n}`;
    taken.add(name);
    return name;
  });
}

export function captureQuizMarkup(
  questions: readonly CaptureQuestion[],
  { indent = '    ' }: CaptureMarkupOptions = {},
): string {
  return questions
    .flatMap(({ prompt, choices, answer }, i) => [
      '<fieldset data-lx-q>',
      `  <legend><span class="n">${i + 1}.</span><span data-lx-prompt>${escapeHtml(prompt)}</span></legend>`,
      ...choices.map((choice) =>
        choiceMarkup('radio', `q${i + 1}`, choice, `${choice === answer ? ' data-correct' : ''} required`),
      ),
      '</fieldset>',
    ])
    .map((line) => indent + line)
    .join('\n');
}

/** `idPrefix` keeps the ids of the controls apart from others in the page. */
export function captureFormMarkup(
  fields: readonly CaptureField[],
  { indent = '    ', idPrefix }: CaptureMarkupOptions & { idPrefix?: string } = {},
): string {
  const names = captureFieldNames(fields);
  return fields
    .flatMap((field, i) => fieldMarkup(field, names[i]!, idPrefix ? `${idPrefix}-${names[i]}` : names[i]!))
    .map((line) => indent + line)
    .join('\n');
}

function fieldMarkup(
  { label, type, options = [], required }: CaptureField,
  name: string,
  id: string,
): string[] {
  const needed = required ? ' required' : '';
  const words = `${escapeHtml(label)}${required ? ' <span class="req">*</span>' : ''}`;
  if (type === 'choice' || type === 'checkboxes') {
    const [control, rule] = type === 'choice' ? ['radio', needed] : ['checkbox', ''];
    return [
      '<fieldset class="field">',
      `  <legend>${words}</legend>`,
      ...options.map((option) => choiceMarkup(control!, name, option, rule!)),
      '</fieldset>',
    ];
  }
  const more = MORE[type] ?? '';
  return [
    '<div class="field">',
    `  <label class="name" for="${id}">${words}</label>`,
    type === 'long'
      ? `  <textarea id="${id}" name="${name}"${needed}></textarea>`
      : `  <input id="${id}" name="${name}" type="${type}"${more}${needed}>`,
    '</div>',
  ];
}

/** Without a step, a number would have to be a whole one. */
const MORE: Partial<Record<CaptureField['type'], string>> = {
  email: ' autocomplete="email"',
  number: ' step="any"',
};

function choiceMarkup(type: string, name: string, choice: string, more: string): string {
  const words = escapeHtml(choice);
  return `  <label class="choice"><input type="${type}" name="${name}" value="${words}"${more}> <span>${words}</span></label>`;
}
