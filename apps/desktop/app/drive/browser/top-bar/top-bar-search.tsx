// The drive's search: a few letters, and the page opens with Enter. Names are found at once; a service also finds
// the words inside pages.

import { MousePointer2, Search } from 'lucide-react';
import { type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import { goBackTo, type KeyboardPlace, keyboardPlace } from '../../../core/kit/dialogs/keyboard-place.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { Work } from '../../model/in-slices.ts';
import { useEarlyEnter } from '../../search/early-enter.ts';
import { useFound } from '../../search/found-items.ts';
import { type Guide, matchGuides } from '../../search/guide-match.ts';
import { type OpenFound, openResult } from '../../search/open-result.ts';
import { OptionRow, ResultRow } from '../../search/result-rows.tsx';
import { installSearchKey } from '../../search/search-key.ts';
import type { SearchableItem } from '../../search/searchable-items.ts';
import { nothingFound, useServiceSearch, withHits } from '../../search/service-search.ts';
import { useMark } from '../../search/use-mark.ts';
import { useSteady } from '../use-steady.ts';
import { onSearchKey } from './search-keys.ts';
import './top-bar.css';

export interface TopBarSearchProps {
  /** Everything that can be found; asked for when somebody comes to search. Another function means that something has changed. */
  collect(): Work<SearchableItem[]>;
  /** Somebody comes to search. */
  onEnter?(): void;
  /** The workspace in which the service searches; none where there is no service. */
  wsSlug?: string | null;
  /** The places that guides may lead to. */
  places: readonly string[];
  /** The folder that is shown. */
  activePath?: string | null;
  onOpenFile: OpenFound;
  onSelectFolder(path: string): void;
  onPlace(place: Guide['place']): void;
  /** The search was left; `isDone` when the person asked for that. */
  foldBack?(isDone: boolean): void;
}

const NOWHERE: KeyboardPlace = { element: null, isChosen: false };

/**
 * The query feeds two sources: names, matched here, and hits from the service, merged into one
 * list. Guides follow that list. A single index runs through both, so with three found items and
 * two guides, 0 to 2 are items and 3 and 4 are guides. Rows, mark and choice all count this way.
 */
export function TopBarSearch(props: TopBarSearchProps): ReactNode {
  const { collect, places, activePath, onOpenFile, onSelectFolder, onPlace, foldBack } = props;
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const id = useId();
  const isAsked = query.trim() !== '';
  // While isStale holds, the names don't belong to the current query yet, so the message about an
  // empty list is held back further down.
  const { found: named, isStale } = useFound(collect, isOpen, query);
  // The query goes out trimmed, so a space at its end doesn't make it a different search.
  const { hits, isSearching, hasFailed } = useServiceSearch(query.trim(), props.wsSlug ?? null);
  const found = useMemo(() => withHits(named, hits), [named, hits]);
  const guides = useMemo(
    () => matchGuides(query).filter(({ place }) => places.includes(place)),
    [query, places],
  );
  const isShown = isOpen && isAsked;
  const count = found.length + guides.length;
  // The mark is given paths and places in the order of the rows, which lets it stay with an item
  // when hits from the service shift the list.
  const { cursor, mark } = useMark([...found.map(({ path }) => path), ...guides.map(({ place }) => place)]);

  /** Where the key was pressed that led here. */
  const from = useRef<KeyboardPlace>(NOWHERE);
  // Installed once for the life of the component. The callback touches only refs and a state
  // setter, so it can't work with outdated values.
  useEffect(
    () =>
      installSearchKey((words) => {
        // Has to be read before the focus moves. If the key is pressed with the field already
        // focused, the earlier place is kept.
        if (document.activeElement !== field.current) from.current = keyboardPlace();
        field.current?.focus();
        // Words typed before the search was there arrive here; without any, the query stays as it
        // is.
        if (words) setQuery(words);
      }),
    [],
  );

  // Used both after Escape and before a result opens. If the field has focus, blur() runs onBlur
  // at once, so foldBack is called with false there and then with true here.
  const leave = (): void => {
    setQuery('');
    setOpen(false);
    mark(0);
    field.current?.blur();
    foldBack?.(true);
  };
  const goBack = (): void => {
    // Taken before leave(), because the blur in there resets the ref to NOWHERE.
    const place = from.current;
    leave();
    goBackTo(place);
  };
  // The rows are drawn anew only when they change: what they call stays the same.
  const host = useRef({ leave, onOpenFile, onSelectFolder, onPlace });
  // Runs after every drawing, so the constant functions below reach the latest callbacks.
  useEffect(() => {
    host.current = { leave, onOpenFile, onSelectFolder, onPlace };
  });
  // Made once, so that rows get the same functions each time; what they call is looked up in host
  // only when a row is chosen.
  const go = useMemo(() => {
    const then = (act: () => void): void => {
      // The search is emptied and left first, so the blur can't come after whatever the opening
      // does.
      host.current.leave();
      act();
    };
    return {
      file: (...found: Parameters<OpenFound>) => then(() => host.current.onOpenFile(...found)),
      folder: (path: string) => then(() => host.current.onSelectFolder(path)),
      place: (place: Guide['place']) => then(() => host.current.onPlace(place)),
    };
  }, []);
  // Expects a number below count. With two found items, 2 is past their end and picks guides[0].
  const choose = (at: number): void => {
    const item = found[at];
    if (item) openResult(item, { onOpenFile: go.file, onSelectFolder: go.folder });
    else go.place(guides[at - found.length]!.place);
  };
  // A held Enter may call this after the list has changed, so it reads the latest found items and
  // cursor. A cursor past the end falls back to the first row, and an empty list does nothing.
  const { chooseMarked } = useSteady({ chooseMarked: () => count > 0 && choose(cursor < count ? cursor : 0) });
  const holdEnter = useEarlyEnter({
    query,
    isStale,
    isSearching,
    cursor,
    foundBy: found[cursor]?.foundBy,
    count,
  });

  // The focus stays in the input while the arrows move. Assistive technology learns the marked row
  // from aria-activedescendant, so the number in each row's id must equal its cursor value; guides
  // therefore start at found.length.
  return (
    <search className="ts">
      <Search className="ts-glass" size={16} aria-hidden="true" />
      <input
        ref={field}
        type="text"
        role="combobox"
        className="ts-field"
        data-testid="drive-search"
        placeholder={t('search.placeholder')}
        aria-label={t('search.placeholder')}
        aria-keyshortcuts="/ Control+K Meta+K"
        aria-autocomplete="list"
        aria-expanded={isShown}
        aria-controls={`${id}-list`}
        aria-activedescendant={isShown && count > 0 ? `${id}-${cursor}` : undefined}
        autoComplete="off"
        spellCheck={false}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          setOpen(true);
          // New words bring other results, so the mark returns to the first row.
          mark(0);
        }}
        onFocus={() => {
          setOpen(true);
          props.onEnter?.();
        }}
        onBlur={() => {
          // Only the list closes. The query stays, and its results show again when the focus
          // returns.
          setOpen(false);
          from.current = NOWHERE;
          foldBack?.(false);
        }}
        onKeyDown={(event) => {
          // While an input method composes a character, Enter, Escape and the arrows belong to it.
          if (event.nativeEvent.isComposing) return;
          const moveTo = (next: number): void => {
            setOpen(true);
            mark(next);
          };
          // A held Enter doesn't reach onSearchKey, so nothing is chosen before the results are
          // in. Escape gets goBack and returns the focus, while opening a result only leaves.
          if (event.key === 'Enter' && holdEnter) holdEnter(chooseMarked);
          else onSearchKey(event, { count, cursor, moveTo, choose, leave: goBack });
        }}
      />
      {!query && (
        <span className="ts-key" aria-hidden="true">
          /
        </span>
      )}
      <div
        className="ts-results"
        id={`${id}-list`}
        role="listbox"
        aria-label={t('search.results')}
        hidden={!isShown}
      >
        {found.map((item, at) => (
          <ResultRow
            key={at}
            id={`${id}-${at}`}
            item={item}
            selected={isShown && at === cursor}
            active={item.path === activePath}
            onOpenFile={go.file}
            onSelectFolder={go.folder}
          />
        ))}
        {guides.map(({ place, title }, at) => (
          <OptionRow
            key={place}
            id={`${id}-${found.length + at}`}
            selected={isShown && found.length + at === cursor}
            onActivate={() => go.place(place)}
          >
            <span className="sr-lead">
              <IconHowTo />
            </span>
            <span className="sr-label">{t(title)}</span>
          </OptionRow>
        ))}
        {count === 0 && !isStale && (
          <p className="ts-none">
            {t(isSearching ? 'tree.searching' : nothingFound(hasFailed), { query: query.trim() })}
          </p>
        )}
      </div>
    </search>
  );
}

function IconHowTo(): ReactNode {
  return <MousePointer2 size={17} aria-hidden="true" />;
}
