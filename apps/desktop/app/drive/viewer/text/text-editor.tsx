// The field in which a text file is written.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { placeAfterChange } from '#shared/text/merge-lines.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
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
  const last = useRef({ value, at: 0 });

  // What came from elsewhere moves the caret along with its words.
  useLayoutEffect(() => {
    const { value: before, at } = last.current;
    if (value === before) return;
    const place = placeAfterChange(before, value, at);
    last.current = { value, at: place };
    field.current?.setSelectionRange(place, place);
  }, [value]);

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
        onChange={({ target }) => {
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
