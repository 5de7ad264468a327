// Narrows the answers by conditions, each of which is a chip. A press on a chip takes it back into the field.
import { Columns3, ListFilter, X } from 'lucide-react';
import { Fragment, type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { QueryOperator, ResponsesQuery } from '#shared/responses/query-conditions.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  beginWith,
  type ChipEditor,
  editChip,
  finish,
  pick,
  pressKey,
  type Suggestion,
  startEditor,
  stepOf,
  suggestionsFor,
} from './chip-editor.ts';
import { type ChipCondition, type FilterField, type FilterKind, needsValue } from './fields.ts';
import './filters.css';

/**
 * The query belongs to the parent. What is being typed or drafted stays inside and isn't reported
 * until it changes the conditions.
 */
export interface QueryChipFilterProps {
  query: ResponsesQuery;
  onChange(query: ResponsesQuery): void;
  fields: readonly FilterField[];
  /** A column whose filter was pressed; a new object for each press. */
  begun: { field: FilterField } | null;
}

/**
 * Keeps a ChipEditor in state and passes clicks and keys to the functions of chip-editor.ts, which
 * return the next one. Step, suggestions and labels are worked out anew on each render, so they
 * can't drift from the editor.
 */
export function QueryChipFilter({ query, onChange, fields, begun }: QueryChipFilterProps): ReactNode {
  const { t } = useTranslation();
  // The conditions are taken from the query only when this is mounted. From then on the editor
  // holds the list, and a parent that wants to replace it from outside has to mount the filter
  // anew.
  const [editor, setEditor] = useState(() => startEditor(query.conditions as ChipCondition[]));
  const box = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  // Comparisons of numbers have wordings of their own, so gte on a number reads
  // answers.op.number.gte. "empty" and "not_empty" share the common ones.
  const labelOf = (kind: FilterKind, op: string): string =>
    t(kind === 'number' && needsValue(op) ? `answers.op.number.${op}` : `answers.op.${op}`);
  // The pressed column may be absent from the fields. It is added for the suggestions, which
  // otherwise would find no options for it at the value step.
  const known =
    begun && !fields.some(({ name }) => name === begun.field.name) ? [...fields, begun.field] : fields;
  const suggestions = suggestionsFor(editor, known, (kind, op: QueryOperator) => labelOf(kind, op));
  const step = stepOf(editor);
  const isAny = query.logic === 'or';

  const become = (next: ChipEditor): void => {
    setEditor(next);
    // Compares arrays by identity: typing, moving and drafting keep the same array and stay
    // silent, while a commit, an edit or a removal makes a new one. Code that changed the array in
    // place would never reach the parent.
    if (next.conditions !== editor.conditions) onChange({ ...query, conditions: [...next.conditions] });
  };
  // For presses on chips and rows, after which one goes on typing. Focusing can fire onFocus at
  // once, which is why that handler builds on the last state and not on the editor of this render.
  const andWrite = (next: ChipEditor): void => {
    become(next);
    input.current?.focus();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: each press begins once.
  useEffect(() => {
    // Runs for each new begun object, so pressing the same column twice begins twice. It replaces
    // a draft in progress but keeps the conditions.
    if (begun) andWrite(beginWith(editor, begun.field));
  }, [begun]);
  const { isOpen } = editor;
  // The screen around it closes with the same key, and would hear it first.
  useEffect(() => {
    // Only an open list claims Escape. With the list closed, the key goes on to whatever surrounds
    // the filter.
    if (!isOpen) return;
    const close = (event: globalThis.KeyboardEvent): void => {
      // The listener hears the whole window, so keys pressed outside this filter are let through.
      if (event.key !== 'Escape' || !box.current?.contains(event.target as Node)) return;
      event.preventDefault();
      event.stopPropagation();
      // The effect runs again only when isOpen changes, so the editor it closed over may be old.
      // Building on the last state keeps what was typed since.
      setEditor((last) => ({ ...last, isOpen: false }));
    };
    // Capturing on the window comes before handlers further down the page, so stopping the event
    // here keeps it from them. The removal must pass the same flag, or the listener stays.
    window.addEventListener('keydown', close, true);
    return () => window.removeEventListener('keydown', close, true);
  }, [isOpen]);
  const onKey = (event: KeyboardEvent): void => {
    // While an input method is composing, Enter and the arrows belong to it and must not pick a
    // suggestion.
    if (event.nativeEvent.isComposing) return;
    const next = pressKey(editor, event.key, suggestions);
    // Null leaves the key to the browser, as for ordinary letters. Escape is left alone too: the
    // window listener deals with it while the list is open, and otherwise it should travel on.
    if (!next || event.key === 'Escape') return;
    // Without this the arrows would also move the caret, and a space that toggles a value would
    // also be typed.
    event.preventDefault();
    event.stopPropagation();
    become(next);
  };

  const { draft } = editor;
  // Follows the rules of finish, so the button is enabled only when pressing it would commit
  // something.
  const hasPicked = draft.op === 'is_any_of' ? editor.chosen.length > 0 : editor.input.trim() !== '';
  return (
    <div
      ref={box}
      className="qf"
      onBlur={({ relatedTarget }) => {
        // Focus that moves within the box, say to the apply button, keeps the list open. When it
        // goes nowhere, relatedTarget is null, contains gives false and the list closes.
        if (!box.current?.contains(relatedTarget as Node | null))
          setEditor((last) => ({ ...last, isOpen: false }));
      }}
    >
      <div
        className="qf-box"
        onPointerDown={(event) => event.target === event.currentTarget && event.preventDefault()}
        onClick={(event) => event.target === event.currentTarget && input.current?.focus()}
      >
        <ListFilter size={16} aria-hidden="true" />
        {editor.conditions.map((condition, at) => (
          <Fragment key={condition.id}>
            {at > 0 && (
              <button
                type="button"
                className="qf-logic"
                title={t(isAny ? 'answers.toAll' : 'answers.toAny')}
                onClick={() =>
                  onChange({ ...query, logic: isAny ? 'and' : 'or', conditions: [...editor.conditions] })
                }
              >
                {t(isAny ? 'answers.or' : 'answers.and')}
              </button>
            )}
            <span className="qf-chip" data-testid="filter-chip">
              <button
                type="button"
                title={t('answers.editFilter')}
                onClick={() => andWrite(editChip(editor, condition))}
              >
                <span dir="auto">{condition.fieldLabel}</span> {labelOf(condition.kind, condition.op)}{' '}
                {needsValue(condition.op) && <b dir="auto">{valueText(condition, t('publish.filterBlank'))}</b>}
              </button>
              <button
                type="button"
                aria-label={t('answers.removeFilter', { column: condition.fieldLabel })}
                onClick={() =>
                  andWrite({
                    ...editor,
                    conditions: editor.conditions.filter((one) => one !== condition),
                    isOpen: false,
                  })
                }
              >
                <X size={13} aria-hidden="true" />
              </button>
            </span>
          </Fragment>
        ))}
        {draft.field && (
          <span className="qf-draft">
            <span dir="auto">{draft.fieldLabel}</span> {draft.op && labelOf(draft.kind!, draft.op)}
          </span>
        )}
        <input
          ref={input}
          type="text"
          role="combobox"
          aria-label={t('answers.filter')}
          aria-expanded={editor.isOpen}
          aria-controls={listId}
          aria-autocomplete="list"
          aria-activedescendant={editor.isOpen && suggestions[editor.at] ? `${listId}-${editor.at}` : undefined}
          data-testid="filter-input"
          autoComplete="off"
          placeholder={placeholderOf(editor, t)}
          value={editor.input}
          onFocus={() => setEditor((last) => ({ ...last, isOpen: true }))}
          onClick={() => setEditor((last) => ({ ...last, isOpen: true }))}
          onChange={({ target }) => setEditor({ ...editor, input: target.value, isOpen: true, at: 0 })}
          onKeyDown={onKey}
        />
      </div>
      {editor.isOpen && (suggestions.length > 0 || step === 'value') && (
        <div className="ds-menu qf-menu">
          <div id={listId} role="listbox" aria-label={t(`answers.pick.${step}`)}>
            {suggestions.map((suggestion, at) => (
              <SuggestionRow
                key={keyOf(suggestion)}
                id={`${listId}-${at}`}
                suggestion={suggestion}
                isAt={at === editor.at}
                isChosen={suggestion.kind === 'value' && editor.chosen.includes(suggestion.value)}
                onHover={() => setEditor((last) => ({ ...last, at }))}
                onPick={() => andWrite(pick(editor, suggestion))}
              />
            ))}
          </div>
          {step === 'value' && (
            <div className="qf-foot">
              <span>{t(draft.op === 'is_any_of' ? 'answers.chooseSome' : 'answers.typeValue')}</span>
              <Button look="primary" disabled={!hasPicked} onClick={() => andWrite(finish(editor))}>
                {t('answers.apply')}
              </Button>
            </div>
          )}
        </div>
      )}
    </div>
  );
}

/**
 * isAt is the row that the keys or the pointer are on; isChosen is a value already taken for
 * is_any_of. A row can be both.
 */
interface RowProps {
  id: string;
  suggestion: Suggestion;
  isAt: boolean;
  isChosen: boolean;
  onHover(): void;
  onPick(): void;
}

/**
 * Rows never take the focus: they are out of the tab order, and the input names the current one by
 * its id through aria-activedescendant. So aria-selected is free to mean chosen, and data-at marks
 * the highlight. onHover is called only when the row isn't current yet, which spares a state
 * change for each movement.
 */
function SuggestionRow({ id, suggestion, isAt, isChosen, onHover, onPick }: RowProps): ReactNode {
  const { t } = useTranslation();
  const { kind } = suggestion;
  return (
    <button
      type="button"
      id={id}
      role="option"
      tabIndex={-1}
      className="ds-menu-row"
      aria-selected={isChosen}
      data-at={isAt || undefined}
      onPointerMove={() => !isAt && onHover()}
      // The field keeps the focus.
      onPointerDown={(event) => event.preventDefault()}
      onClick={onPick}
    >
      {kind === 'field' && <Columns3 size={15} aria-hidden="true" />}
      <span dir="auto">
        {kind === 'value' ? suggestion.value || t('publish.filterBlank') : suggestion.label}
      </span>
      {isChosen && <span aria-hidden="true">✓</span>}
    </button>
  );
}

function keyOf(suggestion: Suggestion): string {
  // One list holds a single kind of suggestion, so keys need to be unique only within a step. The
  // prefix gives the blank value a key that isn't empty.
  if (suggestion.kind === 'field') return suggestion.field.name;
  return suggestion.kind === 'operator' ? suggestion.op : `value ${suggestion.value}`;
}

function valueText({ value }: ChipCondition, blank: string): string {
  // A list reads "Loft, Quay"; an empty text or an empty list falls back to the word for blank.
  return (Array.isArray(value) ? value.join(', ') : value) || blank;
}

function placeholderOf(editor: ChipEditor, t: (key: string) => string): string {
  const step = stepOf(editor);
  // The pattern has no start anchor, so it fits both "between" and "not_between". The op is set by
  // now, as the value step requires one.
  if (step === 'value') return t(/between$/.test(editor.draft.op!) ? 'answers.rangeValue' : 'answers.value');
  return step === 'operator' ? '' : t(editor.conditions.length ? 'answers.filterMore' : 'answers.filter');
}
