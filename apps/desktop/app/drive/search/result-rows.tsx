// One result of a search: its picture, its name with the matched letters marked, and the folders around it.

import { Folder } from 'lucide-react';
import { memo, type ReactNode, useEffect, useRef, useState } from 'react';
import { extensionOf, kindOf } from '#shared/files/file-kind.ts';
import { _thumbLetter, _thumbTint } from '../../core/kit/place/page-identifier-chip.ts';
import { thumbSrc } from '../browser/rows/thumb-src.ts';
import { snippetContext } from '../browser/top-bar/content-hit.ts';
import type { RankedItem } from './fuzzy-score.ts';
import { type OpenFound, openResult } from './open-result.ts';
import { isPageItem } from './searchable-items.ts';
import './result-rows.css';

/**
 * Joins neighbouring letters of one kind into runs: "my report" with the indices 3, 4 and 5
 * becomes "my ", a marked "rep" and "ort". The indices are positions in `text` itself, in UTF-16
 * units. Their order doesn't matter, and one beyond the end marks nothing.
 */
export function Highlighted({ text, indices }: { text: string; indices: readonly number[] }): ReactNode {
  if (indices.length === 0) return text;
  const marked = new Set(indices);
  const runs: { text: string; isMarked: boolean; at: number }[] = [];
  for (let at = 0; at < text.length; at++) {
    const isMarked = marked.has(at);
    const run = runs.at(-1);
    // At the first letter there is no run yet, and undefined equals neither true nor false, so
    // that letter opens one.
    if (run?.isMarked === isMarked) run.text += text[at];
    else runs.push({ text: text[at]!, isMarked, at });
  }
  // No two runs start at the same place, so the start serves as key. Plain strings need none.
  return runs.map((run) => (run.isMarked ? <mark key={run.at}>{run.text}</mark> : run.text));
}

interface OptionRowProps {
  id: string;
  selected: boolean;
  onActivate(): void;
  active?: boolean;
  children: ReactNode;
}

/** One option of a result list. The keyboard stays in the search field. */
export const OptionRow = memo(function OptionRow(props: OptionRowProps): ReactNode {
  const { id, selected, onActivate, active, children } = props;
  const row = useRef<HTMLButtonElement>(null);
  // Runs when the row first appears, too. With `nearest`, a row that is in full view already
  // doesn't move the list.
  useEffect(() => {
    if (selected) row.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);
  // Cancelling the pointer's press keeps the focus where it is, and the click still comes.
  // `data-active` has to be undefined rather than false: React would write out "false", and a
  // style that asks for the attribute alone would still apply.
  return (
    <button
      ref={row}
      id={id}
      type="button"
      role="option"
      tabIndex={-1}
      className="sr-row"
      aria-selected={selected}
      data-active={(active && !selected) || undefined}
      onPointerDown={(event) => event.preventDefault()}
      onClick={onActivate}
    >
      {children}
    </button>
  );
});

interface ResultRowProps {
  id: string;
  selected: boolean;
  item: RankedItem;
  /** It is what the person looks at already. */
  active?: boolean;
  onOpenFile: OpenFound;
  onSelectFolder?(path: string): void;
}

/**
 * `memo` compares the props by reference, so a row is skipped while a letter is typed only if its
 * item and both callbacks are the same objects as before.
 */
export const ResultRow = memo(function ResultRow(props: ResultRowProps): ReactNode {
  const { id, selected, item, active, onOpenFile, onSelectFolder } = props;
  const context = snippetContext(item.snippet);
  // The order of the picture's cases matters: a folder is settled first, then an HTML file gets
  // its tile, and whatever is left gets a badge. The small text with the found words appears only
  // where the snippet yields a context.
  return (
    <OptionRow
      id={id}
      selected={selected}
      active={active}
      onActivate={() => openResult(item, { onOpenFile, onSelectFolder })}
    >
      <span className="sr-lead">
        {item.type === 'folder' ? (
          <Folder size={19} strokeWidth={1.6} aria-hidden="true" />
        ) : isPageItem(item) ? (
          <PageThumbnailTile url={item.thumbnailUrl} displayName={item.label} width={28} height={20} />
        ) : (
          <FileKindBadge name={item.label} />
        )}
      </span>
      <span className="sr-label">
        <Highlighted text={item.label} indices={item.matchIndices} />
        {context && (
          <small>
            {context.before}
            <mark>{context.match}</mark>
            {context.after}
          </small>
        )}
      </span>
      {item.folderLabel && (
        <span className="sr-trail" title={item.folderLabel}>
          {item.folderLabel}
        </span>
      )}
    </OptionRow>
  );
});

/** A file's extension on the colour of its kind. */
export function FileKindBadge({ name, size = 20 }: { name: string; size?: number }): ReactNode {
  // The badge is 8 pixels wider than high. At the usual size of 20 its letters are 7.2 pixels, and
  // below about 19.4 they stay at 7. An extension is cut to four characters.
  return (
    <span
      className="sr-badge"
      data-kind={kindOf({ name })}
      aria-hidden="true"
      style={{ width: size + 8, height: size, fontSize: Math.max(7, size * 0.36) }}
    >
      {extensionOf(name).toUpperCase().slice(0, 4) || 'FILE'}
    </span>
  );
}

interface PageThumbnailTileProps {
  url?: string | null;
  displayName: string;
  width: number;
  height: number;
}

/** A page's picture. Until it is there, its name's first letter on a colour that is always the same for that name. */
export function PageThumbnailTile({ url, displayName, width, height }: PageThumbnailTileProps): ReactNode {
  // Holds the address that failed instead of a yes or no, so a new `url` is tried at once without
  // any reset, while the broken one isn't asked for again.
  const [failed, setFailed] = useState<string | null>(null);
  const { bg, fg } = _thumbTint(displayName);
  return (
    <span
      className="sr-tile"
      aria-hidden="true"
      style={{ width, height, background: bg, color: fg, fontSize: height * 0.6 }}
    >
      {_thumbLetter(displayName)}
      {url && failed !== url && (
        <img
          src={thumbSrc(url)}
          alt=""
          width={width}
          height={height}
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setFailed(url)}
        />
      )}
    </span>
  );
}
