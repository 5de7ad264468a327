// Picks people and teams by their names: a few letters and Enter take the first that fits.
import { Check, Users } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useId, useMemo, useRef, useState } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { byFewLetters } from '../answers/match-recipient.ts';
import { Av } from '../people/avatar.tsx';
import { gridStep } from '../people/recipient-grid.ts';
import { filterRecipients, type Recipient, sameNames } from '../people/recipients.ts';

/**
 * Keeps keyboard focus in the text field and steers the options under it from there. Typing
 * narrows `list` to `shown`, and the current option comes either from the arrow keys or from the
 * one match the letters give. Enter and a click both end in `toggle`, which reports the key and
 * starts the search afresh. Who is chosen is the caller's state: it comes back in through
 * `chosen`.
 */
export interface RecipientListProps {
  t: Translate;
  list: readonly Recipient[];
  chosen: ReadonlySet<string>;
  onToggle(key: string): void;
  /** Enter, with nothing typed and somebody chosen. */
  onDone(): void;
}

/**
 * Only ArrowDown leads from the text into the options; the others count as moves once an option is
 * current.
 */
const MOVES = new Set(['ArrowDown', 'ArrowUp', 'ArrowLeft', 'ArrowRight', 'Home', 'End']);

export function RecipientList({ t, list, chosen, onToggle, onDone }: RecipientListProps): ReactNode {
  const [query, setQuery] = useState('');
  /** By the arrow keys; -1 as long as the person types. */
  const [at, setAt] = useState(-1);
  const grid = useRef<HTMLDivElement>(null);
  const id = useId();
  const shown = useMemo(() => filterRecipients(list, query), [list, query]);
  // Taken from the whole list, not from `shown`, so the line under a shared name doesn't come and
  // go with the typing.
  const alike = useMemo(() => sameNames(list), [list]);
  // Of two Bens, only the person knows which one is meant.
  const first = byFewLetters(query, shown);
  // Several fit and none stands out: Enter then picks nobody, and the status line asks which one
  // is meant.
  const isUnclear = first === null && query.trim() !== '' && shown.length > 1;
  // The arrows win over the letters. With `at` at -1 and the match third in `shown`, this is 2;
  // once the arrows stand on 0, it is 0 whatever the letters match.
  const current = at >= 0 ? at : first ? shown.indexOf(first) : -1;

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    const key = keyOf(event);
    if (key === null) return;
    if (key === 'Enter') {
      const picked = shown[current];
      // Toggling empties the field, so the repeats of a held Enter can reach the next branch; its
      // `repeat` check keeps them from calling `onDone`.
      if (picked) toggle(picked.key);
      else if (chosen.size > 0 && !query.trim() && !event.repeat) onDone();
    } else if (MOVES.has(key) && (at >= 0 || key === 'ArrowDown')) {
      const columns = columnsOf(grid.current);
      const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
      const next = at < 0 ? 0 : gridStep(at, key, columns, shown.length, isRtl);
      // Up from the first row leads back into the line.
      setAt(key === 'ArrowUp' && at < columns ? -1 : next);
      // Focus stays in the field, so the browser won't scroll to the option by itself.
      document.getElementById(`${id}-${next}`)?.scrollIntoView({ block: 'nearest' });
    } else return;
    // Left, Right, Home and End return before this while `at` is -1, so they still move the caret
    // in the text.
    event.preventDefault();
  }

  function toggle(key: string): void {
    onToggle(key);
    setQuery('');
    setAt(-1);
  }

  return (
    <>
      <input
        // The person has just asked for it.
        // biome-ignore lint/a11y/noAutofocus: see above.
        autoFocus
        type="text"
        className="ds-field"
        role="combobox"
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        aria-label={t('teammate.w3.send.findSomebody')}
        aria-expanded="true"
        aria-controls={id}
        aria-activedescendant={current >= 0 ? `${id}-${current}` : undefined}
        placeholder={t('teammate.w3.send.findSomebody')}
        data-testid="summon-recipient"
        value={query}
        onChange={({ target }) => {
          setQuery(target.value);
          // `at` counts into the filtered list: kept over new text, it could point at somebody
          // else.
          setAt(-1);
        }}
        onKeyDown={onKeyDown}
      />
      <div
        ref={grid}
        id={id}
        className="sm-people"
        data-recipient-grid=""
        role="listbox"
        aria-multiselectable="true"
        aria-label={t('teammate.w3.send.people')}
      >
        {shown.map((one, index) => (
          <div
            key={one.key}
            id={`${id}-${index}`}
            role="option"
            tabIndex={-1}
            aria-selected={chosen.has(one.key)}
            data-current={index === current || undefined}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => toggle(one.key)}
          >
            <Av
              name={one.name}
              id={one.userId ?? one.workspaceId}
              url={one.avatarUrl}
              size="sm"
              {...(one.kind === 'team' && { kind: 'team', glyph: <Users size={16} /> })}
            />
            <span className="sm-row-text">
              <strong dir="auto">{one.name}</strong>
              {(one.kind === 'team' || alike.has(one.key)) && <small dir="auto">{one.sub}</small>}
            </span>
            {chosen.has(one.key) && <Check size={16} aria-hidden="true" />}
          </div>
        ))}
      </div>
      <p role="status">
        {shown.length === 0
          ? t('teammate.w3.send.nobody', { name: query.trim() })
          : isUnclear && at < 0 && t('teammate.w3.send.which', { name: query.trim() })}
      </p>
    </>
  );
}

function columnsOf(grid: HTMLElement | null): number {
  // The computed value lists the tracks as laid out: "120px 120px 120px" gives 3. Read at each key
  // press, it follows a resized window.
  return grid ? getComputedStyle(grid).gridTemplateColumns.split(' ').length : 1;
}
