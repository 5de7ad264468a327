// Picks a folder of a workspace: by walking down into it, or by typing its name.

import { Check, ChevronRight, Folder, FolderPlus, Search } from 'lucide-react';
import {
  Fragment,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { fold } from '#shared/text/fold.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { QuietGhost, QuietPrimary, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { FOLDER_ENTERED_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useRowWindow } from '../../browser/row-window.ts';
import { PrivateMark } from '../../browser/rows/private-mark.tsx';
import { type DestinationNode, type DestinationPlace, trailTo } from './destinations.ts';
import './move.css';
import { type PickerStep, stepForKey } from './picker-keys.ts';

export interface FolderPickerProps {
  tree: readonly DestinationNode[];
  /** The name of the workspace itself. */
  rootLabel: string;
  /** Where the picker begins. */
  value: DestinationPlace;
  confirmVerb: string;
  /**
   * Null stands for the workspace's root, as in DestinationPlace.
   */
  onPick(place: DestinationPlace): void;
  onCancel(): void;
  /** Searches elsewhere than in the tree. */
  onSearch?(query: string, signal: AbortSignal): Promise<readonly DestinationNode[]>;
  /** With more than one, the person can pick in another workspace. */
  workspaces?: readonly { slug: string; name: string }[];
  activeWs?: string;
  /**
   * The picker only reports the choice and goes back to the root; the new tree has to come in
   * through the props.
   */
  onWorkspaceChange?(slug: string): void;
  note?: string | null;
  /** More fields of a dialog that ends in a folder. Enter in one of them picks the current place. */
  children?: ReactNode;
  /** Where everything that is about to move lies already: picking it would change nothing. */
  isIn?: DestinationPlace;
  /** Makes a folder in a place and answers it; null when it could not be made. */
  onMakeFolder?(parent: DestinationPlace, name: string): Promise<DestinationNode | null>;
}

/**
 * Scrolling and the window of drawn rows both reckon with this height, so each row has to be
 * exactly this tall.
 */
const ROW_PX = 44;
/**
 * Counts the root too: with five folders below it there are six crumbs, and the root and the first
 * folder drop out.
 */
const MOST_CRUMBS = 4;

/**
 * The state is the way walked so far, the typed words and the marked row. Without words the rows
 * are the folders inside the current place, with words they are what was found. Keys become steps
 * that `take` carries out, while the button goes through the form's submit.
 */
export function FolderPicker(props: FolderPickerProps): ReactNode {
  const { tree, rootLabel, value, onSearch, workspaces = [], activeWs, note, onMakeFolder } = props;
  const { t } = useTranslation();
  // Read once, when the picker appears. A value that the tree doesn't hold starts at the root,
  // like null.
  const [trail, setTrail] = useState<readonly DestinationNode[]>(() => (value && trailTo(tree, value)) || []);
  const [query, setQuery] = useState('');
  const [cursor, setCursor] = useState(0);
  const [isMaking, setMaking] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const listId = useId();

  const here = trail.at(-1);
  const place = here?.path ?? null;
  // Depends on the path alone, so a new trail to the same folder sends nothing again. The root is
  // not announced.
  useEffect(() => {
    if (place) sendWindowEvent(FOLDER_ENTERED_EVENT, place);
  }, [place]);
  const wanted = query.trim();
  // Looked up in the tree afresh, since the nodes in the trail keep the children they had when
  // they were entered. A folder that the tree doesn't know yet shows as empty.
  const inside = useMemo(() => (place ? (trailTo(tree, place)?.at(-1)?.children ?? []) : tree), [tree, place]);
  const found = useFound(tree, wanted, onSearch);
  const rows = wanted ? found.folders : inside;
  /** What the button picks: while somebody searches, the marked folder, as Enter does. The place from before isn't shown then. */
  const chosen = wanted ? (found.isBusy ? undefined : rows[cursor]?.path) : place;
  // Compares with the folders of the current place, not with the rows found: "Letters" elsewhere
  // in the tree doesn't prevent a "Letters" here.
  const isTaken = inside.some(({ name }) => fold(name) === fold(wanted));
  const canMake = Boolean(onMakeFolder) && wanted !== '' && !isTaken && !isMaking;

  // Every change of place ends the search and marks the first row. The focus goes back to the
  // field because a click on a row or crumb has taken it, and the keys are handled there.
  const goTo = (next: readonly DestinationNode[]): void => {
    setTrail(next);
    setQuery('');
    setCursor(0);
    field.current?.focus();
  };
  // The tree knows the full way to a folder. One that it lacks stands alone in the trail if a
  // search found it, since its parents are unknown; while walking it follows the current place.
  const enter = (folder: DestinationNode): void =>
    goTo(trailTo(tree, folder.path) ?? (wanted ? [folder] : [...trail, folder]));
  const make = async (): Promise<void> => {
    setMaking(true);
    const folder = await onMakeFolder!(place, wanted);
    setMaking(false);
    // On null the trail and the words stay, so the person can try again or change the name.
    if (folder) goTo([...trail, folder]);
  };
  const take = (step: PickerStep): void => {
    if (step.does === 'mark') setCursor(step.cursor);
    else if (step.does === 'enter') enter(step.folder);
    else if (step.does === 'back') goTo(trail.slice(0, -1));
    else if (step.does === 'pick') props.onPick(step.place);
    else if (step.does === 'make') void make();
    else props.onCancel();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    if (keyOf(event) === null) return;
    // What is still shown was found for other words.
    if (found.isBusy && event.key === 'Enter') {
      // Keeps Enter from submitting the form as well; returning here also keeps the old rows from
      // stepForKey.
      event.preventDefault();
      return;
    }
    const canGoBack = trail.length > 0;
    // Read from the computed style, because the direction may be inherited from far above.
    const isMirrored = getComputedStyle(event.currentTarget).direction === 'rtl';
    const state = { rows, cursor, isSearching: wanted !== '', canGoBack, place, canMake, isMirrored };
    const step = stepForKey(event, state);
    // Other keys keep their usual effect, such as typing in the field.
    if (!step) return;
    event.preventDefault();
    // Otherwise a surrounding element could act on the same key a second time.
    if (step.does === 'cancel') event.stopPropagation();
    take(step);
  };

  return (
    <form
      className="mv-picker"
      onSubmit={(event) => {
        event.preventDefault();
        // Compared with undefined on purpose: null is a real choice, the root.
        if (chosen !== undefined) props.onPick(chosen);
      }}
    >
      {props.children}
      {workspaces.length > 1 && (
        <select
          className={quietInputClass}
          aria-label={t('folderPicker.workspace')}
          value={activeWs}
          onChange={(event) => {
            props.onWorkspaceChange?.(event.target.value);
            // The trail belongs to the workspace that was just left.
            goTo([]);
          }}
        >
          {workspaces.map(({ slug, name }) => (
            <option key={slug} value={slug}>
              {name}
            </option>
          ))}
        </select>
      )}
      <div className="mv-search">
        <Search size={16} aria-hidden="true" />
        <input
          ref={field}
          className={quietInputClass}
          role="combobox"
          aria-expanded="true"
          aria-controls={listId}
          aria-activedescendant={rows[cursor] && `${listId}-${cursor}`}
          data-autofocus=""
          data-testid="folder-search"
          placeholder={t(onMakeFolder ? 'folderPicker.findOrMake' : 'folderPicker.find')}
          aria-label={t(onMakeFolder ? 'folderPicker.findOrMake' : 'folderPicker.find')}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            // Other words bring other rows, so an old position would mark an unrelated folder.
            setCursor(0);
          }}
          onKeyDown={onKeyDown}
        />
      </div>
      {!wanted && <PickerTrail rootLabel={rootLabel} trail={trail} onGoTo={goTo} />}
      <FolderRows
        id={listId}
        rows={rows}
        cursor={cursor}
        above={wanted ? (folder) => placeAbove(tree, folder, rootLabel) : undefined}
        onEnter={enter}
        empty={
          found.isBusy ? (
            <span className="ds-spinner" role="status" aria-label={t('folderPicker.searching')} />
          ) : (
            t(emptyKey(wanted, found.hasFailed), { query: wanted })
          )
        }
      />
      {canMake && (
        <button type="button" className="mv-make" data-testid="make-folder" onClick={() => void make()}>
          <FolderPlus size={18} aria-hidden="true" />
          <span>{t('folderPicker.makeHere', { name: wanted, place: here?.name ?? rootLabel })}</span>
        </button>
      )}
      {note && <p className="mv-note">{note}</p>}
      <div className="mv-foot">
        <QuietGhost onClick={props.onCancel}>{t('common.cancel')}</QuietGhost>
        <QuietPrimary
          type="submit"
          data-testid="pick-folder"
          disabled={isMaking || chosen === undefined || chosen === props.isIn}
        >
          {props.confirmVerb}
        </QuietPrimary>
      </div>
    </form>
  );
}

function emptyKey(wanted: string, hasFailed: boolean): string {
  // Comes first, so that a failed search isn't reported as one without matches.
  if (hasFailed) return 'folderPicker.unread';
  return wanted ? 'folderPicker.noMatch' : 'folderPicker.noFolders';
}

interface TrailProps {
  rootLabel: string;
  trail: readonly DestinationNode[];
  onGoTo(trail: readonly DestinationNode[]): void;
}

/** The last part of the way from the root to the current place, which gets the room that is left. */
function PickerTrail({ rootLabel, trail, onGoTo }: TrailProps): ReactNode {
  // Each crumb carries the whole trail to go back to: for A / B these are [], [A] and [A, B].
  // Their lengths differ, which makes them fit as keys.
  const crumbs = [
    { name: rootLabel, way: trail.slice(0, 0) },
    ...trail.map(({ name }, depth) => ({ name, way: trail.slice(0, depth + 1) })),
  ].slice(-MOST_CRUMBS);
  return (
    <nav className="mv-trail">
      {crumbs.map(({ name, way }, index) =>
        index === crumbs.length - 1 ? (
          <b key={way.length} title={name} aria-current="location">
            {name}
          </b>
        ) : (
          <Fragment key={way.length}>
            <button type="button" title={name} onClick={() => onGoTo(way)}>
              {name}
            </button>
            <span className="mv-slash" aria-hidden="true">
              /
            </span>
          </Fragment>
        ),
      )}
    </nav>
  );
}

interface RowsProps {
  id: string;
  rows: readonly DestinationNode[];
  /**
   * Counts within all rows, not within the drawn ones.
   */
  cursor: number;
  /** The place that a found folder lies in. */
  above?(folder: DestinationNode): string;
  onEnter(folder: DestinationNode): void;
  empty: ReactNode;
}

/** Only the rows near the view are drawn. */
function FolderRows({ id, rows, cursor, above, onEnter, empty }: RowsProps): ReactNode {
  const { t } = useTranslation();
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  // The top of each row, plus one entry for the full height: three rows give 0, 44, 88 and 132.
  const offsets = useMemo(() => Array.from({ length: rows.length + 1 }, (_, at) => at * ROW_PX), [rows.length]);
  const { first, end } = useRowWindow(offsets, scroller, list);
  // Scrolls just far enough to show the marked row. In a view 200 high at the top, row 5 ends at
  // 264, so the view moves to 64. It is reckoned from numbers because that row may not be drawn
  // yet.
  useEffect(() => {
    const view = scroller.current!;
    const top = cursor * ROW_PX;
    if (top < view.scrollTop) view.scrollTop = top;
    else if (top + ROW_PX > view.scrollTop + view.clientHeight)
      view.scrollTop = top + ROW_PX - view.clientHeight;
  }, [cursor]);
  return (
    <div ref={scroller} className="mv-rows">
      {rows.length === 0 && <div className="mv-empty">{empty}</div>}
      <div ref={list} role="listbox" id={id} style={{ height: offsets.at(-1), paddingTop: offsets[first] }}>
        {rows.slice(first, end).map((folder, index) => (
          <button
            key={folder.path}
            type="button"
            id={`${id}-${first + index}`}
            role="option"
            tabIndex={-1}
            aria-selected={first + index === cursor}
            className="mv-row"
            data-pending={folder.pending || undefined}
            onClick={() => onEnter(folder)}
          >
            <Folder size={19} strokeWidth={1.6} aria-hidden="true" />
            <span className="mv-row-text">
              <span>{folder.name}</span>
              {above && <small>{above(folder)}</small>}
            </span>
            {folder.sight && <PrivateMark item={folder.sight} t={t} />}
            {folder.pending ? (
              <Check size={15} aria-hidden="true" />
            ) : (
              <ChevronRight size={16} aria-hidden="true" />
            )}
          </button>
        ))}
      </div>
    </div>
  );
}

/**
 * Typing on within this time restarts the wait, so a quickly typed word is asked for once.
 */
const SEARCH_WAIT_MS = 200;

/** The folders whose names hold the text: those of the tree at once, those elsewhere when the answer comes. */
function useFound(
  tree: readonly DestinationNode[],
  wanted: string,
  onSearch: FolderPickerProps['onSearch'],
): { folders: readonly DestinationNode[]; isBusy: boolean; hasFailed: boolean } {
  const near = useMemo(
    () => (wanted && !onSearch ? matching(tree, searchedName(wanted)) : []),
    [tree, wanted, onSearch],
  );
  const [far, setFar] = useState<{ query: string; folders: readonly DestinationNode[] | null } | null>(null);
  // Holds the latest function without being a dependency of the effect; a caller that passes a new
  // one on each render would otherwise restart the search each time.
  const search = useRef(onSearch);
  search.current = onSearch;
  const isElsewhere = onSearch !== undefined;
  useEffect(() => {
    if (!wanted || !isElsewhere) {
      // The same words may be meant for another workspace now.
      setFar(null);
      return;
    }
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      // A rejected search becomes null, which is told apart from an empty list: the first is a
      // failure, the second no match.
      const folders = await search.current!(wanted, stop.signal).catch(() => null);
      // The search may answer although it was aborted, and a late answer must not replace a newer
      // one.
      if (!stop.signal.aborted) setFar({ query: wanted, folders });
    }, SEARCH_WAIT_MS);
    // Runs when the words change and when the picker goes away, ending both the wait and a request
    // under way.
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [wanted, isElsewhere]);
  if (!isElsewhere) return { folders: near, isBusy: false, hasFailed: false };
  // Busy from the first keystroke, the wait included, until the answer for exactly these words is
  // in. Meanwhile the earlier folders are still returned, which is why the picker refuses to pick
  // while busy.
  const isBusy = wanted !== '' && far?.query !== wanted;
  return { folders: far?.folders ?? [], isBusy, hasFailed: wanted !== '' && far?.folders === null };
}

/**
 * Goes through the whole tree, parents before their children; a match doesn't end the descent.
 * `wanted` must have gone through searchedName already, as the names do here.
 */
function matching(tree: readonly DestinationNode[], wanted: string): DestinationNode[] {
  return tree.flatMap((folder) => [
    ...(searchedName(folder.name).includes(wanted) ? [folder] : []),
    ...matching(folder.children ?? [], wanted),
  ]);
}

/**
 * For B inside A this gives "Office / A" when the root is labelled "Office". A folder that the
 * tree doesn't hold gets the root's label alone.
 */
function placeAbove(tree: readonly DestinationNode[], { path }: DestinationNode, rootLabel: string): string {
  const above = trailTo(tree, path)?.slice(0, -1) ?? [];
  return [rootLabel, ...above.map(({ name }) => name)].join(' / ');
}
