// Finds one run by what staff have in hand: a create session, a run's id, or an address that has the session.
import { type FormEvent, type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { runKeyIn } from './run-address.ts';

const PLACEHOLDER = 'Find a run — paste a cs, a run id, or a URL with ?cs=';

export interface RunLookupProps {
  /** The run that is open now; empty for none. */
  value: string;
  onFind(key: string): void;
}

export function RunLookup({ value, onFind }: RunLookupProps): ReactNode {
  const [text, setText] = useState(value);
  const [shown, setShown] = useState(value);
  if (shown !== value) {
    setShown(value);
    setText(value);
  }
  const find = (event: FormEvent): void => {
    event.preventDefault();
    const key = runKeyIn(text);
    if (!key) return;
    // The field shows what was found, also if that is what was open before.
    setText(key);
    onFind(key);
  };
  return (
    <form className="cf-lookup" role="search" onSubmit={find}>
      <input
        className="ds-field"
        type="search"
        aria-label="Find a run"
        placeholder={PLACEHOLDER}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button type="submit" look="outline">
        Find
      </Button>
    </form>
  );
}
