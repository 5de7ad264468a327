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
  const last = useRef<{ value: string; at: number; isTurned?: boolean }>({ value, at: 0 });
  const [history] = useState(() => new TextHistory());

  // What came from elsewhere moves the caret along with its words.
  useLayoutEffect(() => {
    const { value: before, at, isTurned } = last.current;
    if (value === before) return;
    const place = isTurned ? at : placeAfterChange(before, value, at);
    last.current = { value, at: place };
    field.current?.setSelectionRange(place, place);
    if (!isTurned) return;
    // The change may be out of sight: a field shows the caret when it is entered.
    field.current?.blur();
    field.current?.focus();
  }, [value]);

  const handleKey = (event: KeyboardEvent): void => {
    const way = wayOf(event);
    if (!way) return;
    event.preventDefault();
    const next = history[way](value);
    const edit = next === null ? null : computeMinimalEdit(value, next);
    if (!edit) return;
    last.current = { value, at: edit.index + edit.insert.length, isTurned: true };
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
        onChange={({ target }) => {
          history.noteTyped(value, target.value);
          last.current = { value: target.value, at: target.selectionStart };
          writing.type(target.value);
        }}
        onSelect={({ currentTarget }) => {
          last.current.at = currentTarget.selectionStart;
        }}
      />
      <p className="fv-pill" role="status">
        {t(WORDS[is])}
      </p>
    </section>
  );
}

function wayOf(event: KeyboardEvent): 'undo' | 'redo' | null {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  if (ctrlKey === metaKey || altKey || event.nativeEvent.isComposing) return null;
  const letter = commandLetter(event.nativeEvent);
  if (letter === 'z') return shiftKey ? 'redo' : 'undo';
  return letter === 'y' && ctrlKey && !shiftKey ? 'redo' : null;
}
