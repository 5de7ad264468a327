// What the fields of a page's forms are called now. Their answers go on under the names that the fields had at first.

import {
  DECLARED_FORM_ATTR,
  FORM_INPUT_CLASS,
  LX_FIELD_ID_ATTR,
  REQUIRED_MARK_CLASS,
  SUB_LABEL_CLASS,
} from '#shared/documents/form-markup.ts';
import { answerName } from '#shared/page/capture/capture-wiring.ts';
import { oneLine } from '#shared/text/one-line.ts';
import {
  type AnyNode,
  childrenOf,
  type Element,
  elementsIn,
  isEl,
  parsePage,
} from '../../page-writing/source/page-tree.ts';

/** By the names of the fields. */
export type FieldLabels = ReadonlyMap<string, string>;

export function fieldLabelsIn(html: string): FieldLabels {
  if (!html.includes(LX_FIELD_ID_ATTR) && !html.includes(DECLARED_FORM_ATTR)) return new Map();
  const page = parsePage(html);
  const labels = declaredLabelsIn(page);
  const built = new Map<string, Set<string>>();
  for (const field of elementsIn(page, `[${LX_FIELD_ID_ATTR}]`)) {
    const name = field.attribs[LX_FIELD_ID_ATTR]!;
    const label = field.children.filter(isQuestion).map(wordsOf).find(Boolean);
    if (label) built.set(name, (built.get(name) ?? new Set()).add(label));
  }
  for (const [name, all] of built) labels.set(name, joined(all));
  return labels;
}

/** How far back a field that is gone is looked for. */
const MOST_STATES = 50;

/** The labels with those that fields had last which are gone from the page. `earlier` are its states before, the latest first. */
export async function withGoneLabels(
  labels: FieldLabels,
  gone: readonly string[],
  earlier: AsyncIterable<string>,
): Promise<FieldLabels> {
  // What is asked now goes by its words of now.
  const wanted = new Set(gone.filter((name) => !labels.has(name)));
  if (wanted.size === 0) return labels;
  const found = new Map(labels);
  let left = MOST_STATES;
  for await (const html of earlier) {
    // Reading the markup of a long page takes a while.
    const labelsThen = [...wanted].some((name) => mayName(html, name)) ? fieldLabelsIn(html) : [];
    for (const [name, label] of labelsThen) if (wanted.delete(name)) found.set(name, label);
    if (wanted.size === 0 || --left === 0) break;
  }
  return found;
}

/** Where a field is called "Full name", its answers are kept under "Full_name". */
function mayName(html: string, name: string): boolean {
  return name.split('_').every((part) => html.includes(part));
}

const MOST_JOINED = 3;

/** Of fields that have the same name, and ask for different things: their answers stand in one column. */
function joined(labels: ReadonlySet<string>): string {
  const all = [...labels];
  return all.length > MOST_JOINED ? `${all.slice(0, MOST_JOINED).join(' / ')} …` : all.join(' / ');
}

/** Each column is headed by what its fields are called, as long as no other column is. */
export function withFieldLabels<Column extends { name: string; label: string }>(
  columns: readonly Column[],
  labels: readonly FieldLabels[],
): Column[] {
  const labelled = columns.map((column) => {
    const found = new Set(labels.flatMap((of) => of.get(column.name) ?? []));
    return found.size > 0 ? { ...column, label: joined(found) } : column;
  });
  const times = (label: string) => labelled.filter((other) => other.label === label).length;
  return labelled.map((column, at) => (times(column.label) > 1 ? columns[at]! : column));
}

/**
 * Of the forms that Vyr writes: their fields are named in plain letters, so that of a question in another script no more than
 * "field_1" may be left.
 */
function declaredLabelsIn(page: AnyNode): Map<string, string> {
  const found = new Map<string, Set<string>>();
  for (const form of elementsIn(page, `form[${DECLARED_FORM_ATTR}]`)) {
    const labelled = new Map(elementsIn(form, 'label[for]').map((label) => [label.attribs.for, label]));
    const controls = elementsIn(form, 'input[name], select[name], textarea[name]');
    const groups = Map.groupBy(controls, (control) => around(control, 'fieldset'));
    for (const [name, own] of Map.groupBy(controls, ({ attribs }) => answerName(attribs.name!))) {
      const [first] = own as [Element];
      const group = around(first, 'fieldset');
      // The words at an option are an answer, and no question. A group with other fields in it asks nothing itself.
      const question = isOption(first, own.length)
        ? groups.get(group)!.length === own.length && group?.children.find(isLegend)
        : (labelled.get(first.attribs.id) ?? around(first, 'label'));
      const label = question ? wordsOf(question).replace(/\s*\*$/, '') : '';
      if (label) found.set(name, (found.get(name) ?? new Set()).add(label));
    }
  }
  return new Map([...found].map(([name, all]) => [name, joined(all)]));
}

function isOption({ attribs }: Element, count: number): boolean {
  const type = attribs.type?.toLowerCase();
  return type === 'radio' || (type === 'checkbox' && count > 1);
}

function isLegend(node: AnyNode): boolean {
  return isEl(node) && node.name === 'legend';
}

function around(control: Element, name: string): Element | undefined {
  let parent = control.parent;
  while (parent && !(isEl(parent) && (parent.name === name || parent.name === 'form'))) parent = parent.parent;
  return parent && isEl(parent) && parent.name === name ? parent : undefined;
}

const NO_QUESTION = [FORM_INPUT_CLASS, SUB_LABEL_CLASS];

function isQuestion(node: AnyNode): boolean {
  return isEl(node) && !NO_QUESTION.some((name) => hasClass(node, name));
}

function wordsOf(node: AnyNode): string {
  const read = (part: AnyNode): string => {
    if (part.type === 'text') return part.data;
    // A label may stand around its control, with all that can be chosen there.
    const isLeftOut =
      hasClass(part, REQUIRED_MARK_CLASS) || (isEl(part) && /^(select|textarea)$/.test(part.name));
    return isLeftOut ? '' : childrenOf(part).map(read).join('');
  };
  return oneLine(read(node));
}

function hasClass(node: AnyNode, name: string): boolean {
  return isEl(node) && (node.attribs.class ?? '').split(/\s+/).includes(name);
}
