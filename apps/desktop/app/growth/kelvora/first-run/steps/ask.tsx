// The one question with which everything begins.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Lockup } from '../../kit/console-mark.tsx';
import { Primary } from '../pieces.tsx';

export interface AskProps {
  onStart(text: string): void;
  busy: boolean;
}

export function Ask({ onStart, busy }: AskProps): ReactNode {
  const [text, setText] = useState('');
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  return (
    <form
      className="kl-light-step"
      onSubmit={(event) => {
        event.preventDefault();
        if (text.trim() && !busy) onStart(text.trim());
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
        onChange={({ target }) => setText(target.value)}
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
