// The field in which a text file is written.
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { placeAfterChange } from '#shared/text/merge-lines.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { TextHistory } from './text-history.ts';
import type { TextWriting } from './text-writing.ts';

const WORDS = {
  saved: 'saveStatus.saved',
  saving: 'saveStatus.saving',
  waiting: 'filesViewer.textWaiting',
} as const;

export function TextEditor({ writing, fileName }: { writing: TextWriting; fileName: string }): ReactNode {
  const { t } = useTranslation();
  const { value, is } = useStore(writing.state);
  const field = useRef<HTMLTextAreaElement>(null);
  // The text and selection the field had last. It is a ref, so that a caret that moves renders
  // nothing again.
  const last = useRef<Place>({ value, at: 0, end: 0 });
  // One memory for as long as the field is mounted; the steps in it are gone when the field
  // closes.
  const [history] = useState(() => new TextHistory());

  // What came from elsewhere moves the caret along with its words, or what is selected.
  useLayoutEffect(() => {
    const { value: before, at, end, direction, isTurned } = last.current;
    // Typing puts its text into `last` before the store changes, so the browser's own caret is
    // left alone.
    if (value === before) return;
    // After undo or redo the place already counts in the new text. Else it counts in the old one
    // and has to be moved.
    const place = isTurned ? at : placeAfterChange(before, value, at);
    const placeOfEnd = at === end ? place : placeAfterChange(before, value, end);
    last.current = { value, at: place, end: placeOfEnd, direction };
    field.current?.setSelectionRange(place, placeOfEnd, direction);
    if (!isTurned) return;
    // The change may be out of sight: a field shows the caret when it is entered.
    field.current?.blur();
    field.current?.focus();
  }, [value]);

  const handleKey = (event: KeyboardEvent): void => {
    const way = wayOf(event);
    if (!way) return;
    // Stands before the look into the history, so that the browser's own undo stays out also when
    // no step is left.
    event.preventDefault();
    const next = history[way](value);
    const edit = next === null ? null : computeMinimalEdit(value, next);
    if (!edit) return;
    // Right behind what has changed: taking “ pears” from “Two pears” gives 3 + 0, and doing it
    // again gives 3 + 6 = 9.
    const at = edit.index + edit.insert.length;
    // Keeps the old `value`, so that the effect sees a difference and sets the caret.
    last.current = { value, at, end: at, isTurned: true };
    // Goes past `noteTyped`, which would empty the steps to redo. `next` isn't null here, as there
    // is an edit.
    writing.type(next!);
  };

  return (
    <section className="fv-text fv-writing">
      <textarea
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: whoever has pressed "Edit" wants to write.
        autoFocus
        aria-label={fileName}
        data-prose={/\.(?:txt|md|markdown)$/i.test(fileName) || undefined}
        dir="auto"
        spellCheck={/\.(?:txt|md|markdown)$/i.test(fileName)}
        value={value}
        onKeyDown={handleKey}
        onChange={({ target, nativeEvent }) => {
          // `value` is still the text of the last render, from before this change.
          history.noteTyped(value, target.value, (nativeEvent as InputEvent).isComposing);
          last.current = { value: target.value, ...selectedIn(target) };
          writing.type(target.value);
        }}
        onSelect={({ currentTarget }) => Object.assign(last.current, selectedIn(currentTarget))}
        onCompositionStart={() => writing.compose(true)}
        onCompositionEnd={() => writing.compose(false)}
      />
      <p className="fv-pill" role="status">
        {t(WORDS[is])}
      </p>
    </section>
  );
}

/** What is selected in a text, or where the caret is. */
interface Place {
  value: string;
  at: number;
  end: number;
  direction?: 'forward' | 'backward' | 'none';
  /** The person has taken something back, or done it again. */
  isTurned?: boolean;
}

function selectedIn(field: HTMLTextAreaElement): Pick<Place, 'at' | 'end' | 'direction'> {
  return { at: field.selectionStart, end: field.selectionEnd, direction: field.selectionDirection };
}

function wayOf(event: KeyboardEvent): 'undo' | 'redo' | null {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  // Exactly one of Ctrl and Cmd has to be down. While a word is composed, the keys belong to the
  // input method.
  if (ctrlKey === metaKey || altKey || event.nativeEvent.isComposing) return null;
  const letter = commandLetter(event.nativeEvent);
  if (letter === 'z') return shiftKey ? 'redo' : 'undo';
  // Ctrl+Y does a step again; Cmd+Y and Ctrl+Shift+Y are left to the browser.
  return letter === 'y' && ctrlKey && !shiftKey ? 'redo' : null;
}
