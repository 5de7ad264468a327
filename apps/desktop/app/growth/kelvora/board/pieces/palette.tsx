// Finds a record, or a view, by some of its words.
import { type ReactNode, useId, useRef, useState } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import type { Overview } from '#shared/service/growth/kelvora.ts';
import { fold } from '#shared/text/fold.ts';
import { useDialogA11y } from '../../../../core/kit/dialogs/dialog-a11y.ts';
import type { Entity } from '../../model/board-items.ts';
import type { View } from '../console-state.ts';
import { neighbour } from '../keyboard.ts';
import { ENTITY_NAMES } from '../look.ts';
import { saidTitleOf } from '../said-title.ts';

export interface PaletteProps {
  overview: Overview | undefined;
  onClose(): void;
  onRecord(entity: Entity, id: string): void;
  onView(view: View): void;
}

/**
 * Views and records are brought to this one shape, so that filtering, the arrows and Enter need
 * not tell them apart.
 */
interface Found {
  id: string;
  kind: string;
  title: string;
  open(): void;
}

/**
 * Caps the rows that are drawn. It is applied after the filter, so a record far down can still be
 * found by typing more of its words.
 */
const MOST = 50;

export function Palette({ overview, onClose, onRecord, onView }: PaletteProps): ReactNode {
  const sheet = useRef<HTMLDivElement>(null);
  const list = useId();
  const [query, setQuery] = useState('');
  // Holds an id and not a position, so the choice stays on the same row while typing, as long as
  // that row is still found.
  const [wanted, setWanted] = useState<string | null>(null);
  useDialogA11y(sheet, { onClose });
  // An empty query splits into one empty string, which the filter drops. With no words left,
  // `every` is true for each entry, and the list starts out unfiltered.
  const words = fold(query).split(/\s+/).filter(Boolean);
  // Each word must occur somewhere in kind and title together, in any order and also as part of a
  // word. So "View Hist" finds the History view through "View History".
  const found = everything(overview, { onRecord, onView })
    .filter(({ kind, title }) => words.every((word) => fold(`${kind} ${title}`).includes(word)))
    .slice(0, MOST);
  // Falls back to the first row when nothing was chosen or the chosen row no longer matches. It is
  // undefined only when nothing is found, and `open` then does nothing.
  const current = found.find(({ id }) => id === wanted) ?? found[0];
  const open = (one: Found | undefined): void => {
    if (!one) return;
    // The palette closes first, and only then does the entry open its view or record.
    onClose();
    one.open();
  };
  const press = (event: React.KeyboardEvent): void => {
    const key = keyOf(event.nativeEvent);
    // Keys other than Enter and the two arrows leave before `preventDefault`, so typing in the
    // field works as usual.
    if (key === 'Enter') open(current);
    else if (key !== 'ArrowDown' && key !== 'ArrowUp') return;
    event.preventDefault();
    if (key === 'Enter') return;
    const ids = found.map(({ id }) => id);
    const next = neighbour(ids, current?.id ?? null, key === 'ArrowDown' ? 1 : -1);
    setWanted(next);
    // The focus stays in the input, so the browser does not scroll to the marked row by itself.
    if (next) document.getElementById(`${list}-${next}`)?.scrollIntoView({ block: 'nearest' });
  };
  return (
    <div className="kl-light-palette">
      <div className="kl-light-veil" onClick={onClose} />
      <div ref={sheet} role="dialog" aria-modal="true" aria-label="Search" tabIndex={-1}>
        <input
          className="ds-field"
          role="combobox"
          aria-label="Search the record"
          aria-expanded="true"
          aria-controls={list}
          aria-activedescendant={current && `${list}-${current.id}`}
          placeholder="Beliefs, observations, experiments…"
          value={query}
          onChange={({ target }) => setQuery(target.value)}
          onKeyDown={press}
        />
        <div id={list} role="listbox" aria-label="Found">
          {found.map((one) => (
            <div
              key={one.id}
              id={`${list}-${one.id}`}
              role="option"
              tabIndex={-1}
              aria-selected={one === current}
              onClick={() => open(one)}
            >
              <span>{one.title}</span>
              <small>{one.kind}</small>
            </div>
          ))}
        </div>
        {found.length === 0 && <p role="status">Nothing with these words.</p>}
      </div>
    </div>
  );
}

function everything(
  overview: Overview | undefined,
  { onRecord, onView }: Pick<PaletteProps, 'onRecord' | 'onView'>,
): Found[] {
  const views: readonly [View, string][] = [
    ['board', 'Board'],
    ['review', 'Moves'],
    ['history', 'History'],
  ];
  // The views come first and so survive the cap: an unfiltered list of 200 records shows 3 views
  // and 47 records. Without an overview only the views remain.
  return [
    ...views.map(([view, title]) => ({ id: view, kind: 'View', title, open: () => onView(view) })),
    ...(Object.keys(ENTITY_NAMES) as Entity[]).flatMap((entity) =>
      (overview?.[entity] ?? []).map((item) => ({
        id: item.id,
        kind: ENTITY_NAMES[entity].replace(/s$/, ''),
        title: saidTitleOf(item),
        open: () => onRecord(entity, item.id),
      })),
    ),
  ];
}
