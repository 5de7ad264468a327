// A phone's keyboard, which comes up under the page while somebody writes there, and the button that begins it.
import type { ReactNode, Ref } from 'react';
import { Pencil } from './icons.tsx';

const ROWS = ['qwertyuiop', 'asdfghjkl', 'zxcvbnm'];

export interface TouchKeysProps {
  editRef: Ref<HTMLDivElement>;
  atRef: Ref<HTMLDivElement>;
  /** The page can be written in. */
  isEditing: boolean;
  isOpen: boolean;
  isAtPressed: boolean;
}

export function TouchKeys({ editRef, atRef, isEditing, isOpen, isAtPressed }: TouchKeysProps): ReactNode {
  return (
    <>
      <div ref={editRef} className="ei-edit" data-on={!isEditing || undefined}>
        <Pencil />
      </div>
      <div className="ei-keys" data-on={isOpen || undefined}>
        {ROWS.map((row) => (
          <div key={row}>
            {[...row].map((letter) => (
              <span key={letter}>{letter}</span>
            ))}
          </div>
        ))}
        <div>
          <span ref={atRef} data-pressed={isAtPressed || undefined}>
            @
          </span>
          <span data-wide />
          <span>.</span>
        </div>
      </div>
    </>
  );
}
