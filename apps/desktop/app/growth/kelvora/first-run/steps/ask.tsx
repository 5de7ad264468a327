// The one question with which everything begins.
import { type ReactNode, useEffect, useRef } from 'react';
import { Lockup } from '../../kit/console-mark.tsx';
import { useDrafts } from '../../records/drafts.ts';
import { Primary } from '../pieces.tsx';

export interface AskProps {
  /** Answers whether there is such a company now. */
  onStart(text: string): Promise<boolean>;
  busy: boolean;
}

/**
 * The text is kept as a draft under one fixed key, since there is no company yet whose id could be
 * part of it.
 */
export function Ask({ onStart, busy }: AskProps): ReactNode {
  const { draft: text, write, saved } = useDrafts('new company', '');
  const field = useRef<HTMLInputElement>(null);
  // Runs once, after the first render, so a person can type at once and later renders don't pull
  // the focus back.
  useEffect(() => field.current?.focus(), []);
  return (
    <form
      className="kl-light-step"
      onSubmit={async (event) => {
        // Without this the browser would submit the form itself and load the page again.
        event.preventDefault();
        // The button's conditions are checked here again before anything starts. The draft is
        // marked as saved only after onStart has answered true; otherwise the words stay for
        // another try.
        if (text.trim() && !busy && (await onStart(text.trim()))) saved(text);
      }}
    >
      <Lockup size={26} />
      <h1>What are you working on?</h1>
      <input
        ref={field}
        className="ds-field"
        aria-label="Your company"
        placeholder="example.com — or a sentence"
        value={text}
        onChange={({ target }) => write(target.value)}
      />
      <Primary submit disabled={!text.trim() || busy}>
        Begin
      </Primary>
      <p className="kl-light-note">
        It reads what it can, tells you what it thinks you are, and you correct it. Then it picks the one thing
        worth finding out next — and argues for it.
      </p>
    </form>
  );
}
