// The tree's search field, and in place of the tree what it finds: names that match as they are typed, then what the
// service finds inside the pages, then guides.
import { MousePointer2, Search } from 'lucide-react';
import { type ReactNode, useDeferredValue, useId, useMemo, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { onSearchKey } from '../browser/top-bar/search-keys.ts';
import { useSteady } from '../browser/use-steady.ts';
import type { Work } from '../model/in-slices.ts';
import { useEarlyEnter } from '../search/early-enter.ts';
import { useFound } from '../search/found-items.ts';
import { type Guide, matchGuides } from '../search/guide-match.ts';
import { openResult } from '../search/open-result.ts';
import { OptionRow, ResultRow } from '../search/result-rows.tsx';
import type { SearchableItem } from '../search/searchable-items.ts';
import { nothingFound, useGuideGuess, useServiceSearch, withHits } from '../search/service-search.ts';
import { useMark } from '../search/use-mark.ts';
import type { TreeHost } from './tree-host.ts';

export interface TreeSearchInput {
  /** Everything in the loaded workspace. Another function means that something has changed. */
  collect(): Work<SearchableItem[]>;
  /** Somebody comes to search. */
  onEnter?(): void;
  /** The workspace in which the service searches; null where there is no service. */
  wsSlug: string | null;
  /** The guides that lead somewhere. */
  guides: readonly Guide[];
  /** The AI may be asked which of them is meant. */
  asksAi: boolean;
  /** Where the person is. */
  context: string;
}

/**
 * One list for all renders, so that a hook comparing it by identity sees no change.
 */
const NO_GUIDES: readonly Guide[] = [];

/** `results` is null while nothing is asked. `onFolder` gets a folder that was found and chosen. */
export function useTreeFinder(
  input: TreeSearchInput,
  host: TreeHost,
  onFolder: (path: string) => void,
): { field: ReactNode; results: ReactNode } {
  const { t } = useTranslation();
  const id = useId();
  const [typed, setTyped] = useState('');
  const [isEntered, setEntered] = useState(false);
  // Blanks alone ask for nothing, while the field still shows them as typed.
  const query = typed.trim();
  // Names are matched against the query at once. The service and the guess get the deferred one,
  // so that their updates don't hold up typing.
  const deferred = useDeferredValue(query);
  const { found, isStale } = useFound(input.collect, isEntered, query);
  const { hits, isSearching, hasFailed } = useServiceSearch(deferred, input.wsSlug);
  // Where the host can't launch a guide, none is matched, guessed or shown.
  const catalog = host.onLaunchGuide ? input.guides : NO_GUIDES;
  const guess = useGuideGuess(deferred, input.asksAi ? catalog : NO_GUIDES, input.context, t);
  const items = useMemo(() => withHits(found, hits), [found, hits]);
  // A guide both matched and guessed stays once, at its earlier place. With A and B matched, B and
  // C guessed, and C not in the catalog, A and B remain.
  const guides = [...new Set([...matchGuides(query), ...guess.guides])].filter((guide) =>
    catalog.includes(guide),
  );
  const count = items.length + guides.length;
  // One numbering runs through the items and then the guides: with 3 items and 2 guides, 3 and 4
  // are the guides. The keys given here, the ids of the rows and `choose` must all keep this
  // order.
  const { cursor, mark } = useMark([...items.map(({ path }) => path), ...guides.map(({ place }) => place)]);

  const type = (text: string): void => {
    setTyped(text);
    mark(0);
  };
  // Wraps a way out of the search so that the field is emptied first. The query is then empty, the
  // results go, and the mark is back at the first row.
  const leaving =
    <T extends unknown[]>(go: (...target: T) => void) =>
    (...target: T): void => {
      type('');
      go(...target);
    };
  const { openFile, openFolder } = useSteady({
    openFile: leaving(host.onOpenFilePath),
    openFolder: leaving(onFolder),
  });
  const launch = leaving((guide: Guide) => host.onLaunchGuide?.(guide));
  // Expects a place below `count`. Past the items, their number is taken off: place 4 after 3
  // items is the guide at 1.
  const choose = (at: number): void => {
    const item = items[at];
    if (item) openResult(item, { onOpenFile: openFile, onSelectFolder: openFolder });
    else launch(guides[at - items.length]!);
  };
  // Results can shrink under the mark. With the mark at 4 and 3 results left, the first is chosen;
  // with none, nothing happens.
  const { chooseMarked } = useSteady({ chooseMarked: () => count > 0 && choose(cursor < count ? cursor : 0) });
  const holdEnter = useEarlyEnter({
    query,
    isStale,
    isSearching,
    cursor,
    foundBy: items[cursor]?.foundBy,
    count,
  });

  // The focus stays in the field while the mark moves, so `aria-activedescendant` has to name the
  // marked row by the very id that the row is given below.
  const field = (
    <search className="ft-search">
      <Search size={15} aria-hidden="true" />
      <input
        type="text"
        role="combobox"
        data-testid="tree-search"
        placeholder={t('tree.search')}
        aria-label={t('tree.searchLabel')}
        aria-autocomplete="list"
        aria-expanded={query !== ''}
        aria-controls={`${id}-list`}
        aria-activedescendant={query && count > 0 ? `${id}-${cursor}` : undefined}
        autoComplete="off"
        spellCheck={false}
        value={typed}
        onChange={(event) => type(event.target.value)}
        onFocus={() => {
          setEntered(true);
          input.onEnter?.();
        }}
        onBlur={() => setEntered(false)}
        onKeyDown={(event) => {
          // While an input method is composing, Enter confirms characters and must not open a
          // result.
          if (event.nativeEvent.isComposing || !query) return;
          // When there is something to hold Enter for, it gets the choice to carry out. Otherwise
          // Enter goes the way of the other keys, which choose by the current mark.
          if (event.key === 'Enter' && holdEnter) holdEnter(chooseMarked);
          else onSearchKey(event, { count, cursor, moveTo: mark, choose, leave: () => type('') });
        }}
      />
    </search>
  );
  // Guide rows continue the ids where the items end. In the note, an answer from the guess goes
  // before the word that the search is running or found nothing, and those two appear only while
  // there are no rows.
  const results = query !== '' && (
    <div className="ft-results">
      <div id={`${id}-list`} role="listbox" aria-label={t('search.results')}>
        {items.map((item, at) => (
          <ResultRow
            key={at}
            id={`${id}-${at}`}
            item={item}
            selected={at === cursor}
            onOpenFile={openFile}
            onSelectFolder={openFolder}
          />
        ))}
        {guides.map((guide, at) => (
          <OptionRow
            key={guide.place}
            id={`${id}-${items.length + at}`}
            selected={items.length + at === cursor}
            onActivate={() => launch(guide)}
          >
            <span className="sr-lead">
              <MousePointer2 size={17} aria-hidden="true" />
            </span>
            <span className="sr-label">{t(guide.title)}</span>
          </OptionRow>
        ))}
      </div>
      <p className="ft-note" role="status">
        {guess.answer ||
          (count === 0 && t(isSearching || isStale ? 'tree.searching' : nothingFound(hasFailed), { query }))}
      </p>
    </div>
  );
  // An empty query leaves `false` here, which becomes the promised null.
  return { field, results: results || null };
}
