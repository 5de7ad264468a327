// What the fields of a page's forms are called now. Their answers go on under the names that the fields had at first.

import {
  FORM_INPUT_CLASS,
  LX_FIELD_ID_ATTR,
  REQUIRED_MARK_CLASS,
  SUB_LABEL_CLASS,
} from '#shared/documents/form-markup.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { type AnyNode, childrenOf, elementsIn, isEl, parsePage } from '../../page-writing/source/page-tree.ts';

/** By the names of the fields. */
export type FieldLabels = ReadonlyMap<string, string>;

export function fieldLabelsIn(html: string): FieldLabels {
  const labels = new Map<string, string>();
  if (!html.includes(LX_FIELD_ID_ATTR)) return labels;
  for (const field of elementsIn(parsePage(html), `[${LX_FIELD_ID_ATTR}]`)) {
    const name = field.attribs[LX_FIELD_ID_ATTR]!;
    const label = field.children.filter(isQuestion).map(wordsOf).find(Boolean);
    if (label && !labels.has(name)) labels.set(name, label);
  }
  return labels;
}

/** Each column is headed by its field's label, as long as no other column is. */
export function withFieldLabels<Column extends { name: string; label: string }>(
  columns: readonly Column[],
  labels: readonly FieldLabels[],
): Column[] {
  const labelled = columns.map((column) => {
    const found = new Set(labels.flatMap((of) => of.get(column.name) ?? []));
    return found.size === 1 ? { ...column, label: [...found][0]! } : column;
  });
  const times = (label: string) => labelled.filter((other) => other.label === label).length;
  return labelled.map((column, at) => (times(column.label) > 1 ? columns[at]! : column));
}

const NO_QUESTION = [FORM_INPUT_CLASS, SUB_LABEL_CLASS];

function isQuestion(node: AnyNode): boolean {
  return isEl(node) && !NO_QUESTION.some((name) => hasClass(node, name));
}

function wordsOf(node: AnyNode): string {
  const read = (part: AnyNode): string => {
    if (part.type === 'text') return part.data;
    return hasClass(part, REQUIRED_MARK_CLASS) ? '' : childrenOf(part).map(read).join('');
  };
  return oneLine(read(node));
}

function hasClass(node: AnyNode, name: string): boolean {
  return isEl(node) && (node.attribs.class ?? '').split(/\s+/).includes(name);
}
