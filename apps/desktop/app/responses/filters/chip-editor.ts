// How a condition comes about: a field, then an operator, then a value. Each step is picked from a list or typed; what is here knows
// nothing of the screen.
import type { QueryOperator } from '#shared/responses/query-conditions.ts';
import { fold } from '#shared/text/fold.ts';
import { type ChipCondition, type FilterField, type FilterKind, needsValue, OPERATORS } from './fields.ts';

/**
 * The parts fill up from left to right. beginWith sets field, fieldLabel and kind together, and op
 * follows once an operator is picked. stepOf reads the current step from these gaps, so an op
 * without a field would still count as the field step.
 */
export interface ChipDraft {
  field?: string;
  fieldLabel?: string;
  kind?: FilterKind;
  op?: string;
}

/**
 * The state of the field as a plain value. The functions here return a new editor, or the same
 * object when nothing happens, and never change one in place. The screen compares the conditions
 * arrays by identity to learn whether the query changed.
 */
export interface ChipEditor {
  conditions: readonly ChipCondition[];
  draft: ChipDraft;
  input: string;
  /** What is chosen for "is_any_of". */
  chosen: readonly string[];
  isOpen: boolean;
  /** The highlighted suggestion. */
  at: number;
}

export type Suggestion =
  | { kind: 'field'; label: string; field: FilterField }
  | { kind: 'operator'; label: string; op: QueryOperator }
  | { kind: 'value'; value: string };

/**
 * What each fresh start resets. It leaves out conditions and isOpen, so whoever spreads it must
 * get those from elsewhere, and a new draft must be written after the spread or it is wiped.
 */
const NO_DRAFT = { draft: {}, input: '', chosen: [], at: 0 };

export function startEditor(conditions: readonly ChipCondition[]): ChipEditor {
  return { ...NO_DRAFT, conditions, isOpen: false };
}

export function stepOf({ draft }: ChipEditor): 'field' | 'operator' | 'value' {
  return !draft.field ? 'field' : !draft.op ? 'operator' : 'value';
}

export function suggestionsFor(
  editor: ChipEditor,
  fields: readonly FilterField[],
  labelOf: (kind: FilterKind, op: QueryOperator) => string,
): Suggestion[] {
  const { draft, input } = editor;
  // An empty input folds to an empty text, which each label includes, so the whole list shows
  // until something is typed.
  const wanted = fold(input).trim();
  const matches = (text: string): boolean => fold(text).includes(wanted);
  const step = stepOf(editor);
  if (step === 'field')
    return fields
      .filter(({ label }) => matches(label))
      .map((field) => ({ kind: 'field', label: field.label, field }));
  // Past the field step the kind is there, because it is set in the same stroke as the field.
  const kind = draft.kind!;
  if (step === 'operator')
    return OPERATORS[kind]
      .map((op) => ({ kind: 'operator' as const, label: labelOf(kind, op), op }))
      .filter(({ label }) => matches(label));
  // A field that isn't in the list gives no options; its value can still be typed.
  const options = fields.find(({ name }) => name === draft.field)?.options ?? [];
  const isExact = draft.op === 'is' || draft.op === 'is_not';
  // The empty text offers blank answers. It comes last, only for exact comparisons and only beside
  // real options, and since it matches nothing but an empty input, it goes away as soon as one
  // types.
  const values = isExact && options.length ? [...options, ''] : options;
  return values.filter(matches).map((value) => ({ kind: 'value', value }));
}

/** Nothing happens before there is a field, or with an empty choice. */
export function commitCondition(editor: ChipEditor, op: string, value: string | string[]): ChipEditor {
  const { field, fieldLabel, kind } = editor.draft;
  if (!field || !fieldLabel || !kind || (Array.isArray(value) && value.length === 0)) return editor;
  // The time alone could repeat within a millisecond, hence the random part. slice(2, 7) skips the
  // leading "0.", and the padding keeps five characters when the random number is a short one.
  const id = `${Date.now()}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`;
  // Added at the end of a new array, so a chip that was edited comes back as the last one.
  const conditions = [...editor.conditions, { id, field, fieldLabel, kind, op, value }];
  return { ...editor, ...NO_DRAFT, conditions, isOpen: false };
}

/** Takes a chip back into the field, with all that it says. */
export function editChip(
  editor: ChipEditor,
  { id, field, fieldLabel, kind, op, value }: ChipCondition,
): ChipEditor {
  // Only a list chosen for is_any_of goes back to being chosen; another list becomes text in the
  // input, joined by commas.
  const isChoice = op === 'is_any_of' && Array.isArray(value);
  return {
    conditions: editor.conditions.filter((one) => one.id !== id),
    draft: { field, fieldLabel, kind, op },
    chosen: isChoice ? value : [],
    input: isChoice ? '' : Array.isArray(value) ? value.join(', ') : (value ?? ''),
    isOpen: true,
    at: 0,
  };
}

export function beginWith(editor: ChipEditor, { name, label, kind }: FilterField): ChipEditor {
  return { ...editor, ...NO_DRAFT, draft: { field: name, fieldLabel: label, kind }, isOpen: true };
}

export function pick(editor: ChipEditor, suggestion: Suggestion): ChipEditor {
  if (suggestion.kind === 'field') return beginWith(editor, suggestion.field);
  if (suggestion.kind === 'operator') {
    const { op } = suggestion;
    // "empty" and "not_empty" are complete without a value, so they skip the value step and are
    // committed with an empty text.
    if (!needsValue(op)) return commitCondition(editor, op, '');
    return { ...editor, ...NO_DRAFT, draft: { ...editor.draft, op }, isOpen: true };
  }
  const { value } = suggestion;
  // Committed directly and not through finish, which ignores an empty input and so would lose the
  // option for blank answers.
  if (editor.draft.op !== 'is_any_of') return commitCondition(editor, editor.draft.op!, value);
  // A second pick of the same value takes it out again. The step stays open for more, and the
  // cleared input brings back the full list.
  const chosen = editor.chosen.includes(value)
    ? editor.chosen.filter((one) => one !== value)
    : [...editor.chosen, value];
  return { ...editor, chosen, input: '' };
}

/** What the value step holds becomes a condition, if it holds anything. */
export function finish(editor: ChipEditor): ChipEditor {
  const { draft, input, chosen } = editor;
  if (stepOf(editor) !== 'value') return editor;
  // An empty choice gets past this line, but commitCondition then returns the editor as it was.
  if (draft.op === 'is_any_of') return commitCondition(editor, draft.op, [...chosen]);
  return input.trim() ? commitCondition(editor, draft.op!, input.trim()) : editor;
}

/** Null for a key that means nothing here. */
export function pressKey(
  editor: ChipEditor,
  key: string,
  suggestions: readonly Suggestion[],
): ChipEditor | null {
  const { draft, input, conditions, at } = editor;
  switch (key) {
    case 'ArrowDown':
      // With no suggestions the inner minimum is -1, and the outer maximum lifts it back to 0.
      return { ...editor, isOpen: true, at: Math.max(0, Math.min(suggestions.length - 1, at + 1)) };
    case 'ArrowUp':
      return { ...editor, at: Math.max(0, at - 1) };
    case 'Escape':
      return { ...editor, isOpen: false };
    case 'Enter': {
      const isValue = stepOf(editor) === 'value';
      if (isValue && draft.op === 'is_any_of') {
        // Text typed before anything is chosen is a search, so Enter picks the highlighted match.
        // Once there is a choice, Enter commits it.
        const isTyped = editor.chosen.length === 0 && input.trim() !== '';
        return isTyped && suggestions[at] ? pick(editor, suggestions[at]) : finish(editor);
      }
      // Typed text wins over the highlighted suggestion: "Lo" is committed as "Lo", even while
      // "Loft" is highlighted.
      if (isValue && input.trim()) return finish(editor);
      return suggestions[at] ? pick(editor, suggestions[at]) : editor;
    }
    case ' ':
      // Space toggles a value only while the input is empty. Otherwise it belongs to the text, so
      // that values with spaces can be searched for.
      return draft.op === 'is_any_of' && !input && suggestions[at] ? pick(editor, suggestions[at]) : null;
    case 'Backspace':
      // Text is deleted by the browser first; only an empty input steps back, from the operator to
      // the field to the last condition.
      if (input) return null;
      if (draft.op) return { ...editor, draft: { ...draft, op: undefined }, chosen: [], at: 0 };
      if (draft.field) return { ...editor, draft: {}, at: 0 };
      return { ...editor, conditions: conditions.slice(0, -1) };
    default:
      return null;
  }
}
