// What the console takes the company to be, statement by statement. Each can be corrected where it stands.
import type { ReactNode } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useDrafts } from '../../records/drafts.ts';
import { Primary } from '../pieces.tsx';

export interface UnderstandingProps {
  statements: readonly string[];
  busy: boolean;
  /** Takes them as they stand then, a line for each, and answers whether they are on record. */
  onDescribe(text: string): Promise<boolean>;
}

/** Those that were touched, by their place. */
type Corrected = Readonly<Record<number, string>>;

const NOTHING: Corrected = {};

export function Understanding({ statements, busy, onDescribe }: UnderstandingProps): ReactNode {
  const { draft: own, write: setOwn, saved } = useDrafts(`understanding ${statements.join('\n')}`, NOTHING);
  const texts = statements.map((statement, i) => own[i] ?? statement);
  const isChanged = texts.some((text, i) => text.trim() !== statements[i]);
  return (
    <form
      className="kl-light-statements"
      onSubmit={async (event) => {
        event.preventDefault();
        const lines = texts.flatMap((text) => text.replace(/\s+/g, ' ').trim() || []);
        if (await onDescribe(lines.join('\n'))) saved(own);
      }}
    >
      <ol>
        {statements.map((statement, i) => (
          <li key={statement}>
            {own[i] === undefined ? (
              <>
                <span>{statement}</span>
                <Button look="outline" onClick={() => setOwn({ ...own, [i]: statement })}>
                  Correct this
                </Button>
              </>
            ) : (
              <textarea
                // biome-ignore lint/a11y/noAutofocus: the person has just asked to write here.
                autoFocus
                className="ds-field"
                rows={2}
                aria-label={`Statement ${i + 1}`}
                value={own[i]}
                onChange={({ target }) => setOwn({ ...own, [i]: target.value })}
              />
            )}
          </li>
        ))}
      </ol>
      <Primary submit disabled={busy || !texts.some((text) => text.trim())}>
        {isChanged ? 'Use my words' : 'That’s right'}
      </Primary>
    </form>
  );
}
