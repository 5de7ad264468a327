// The gallery's pictures, films and sounds, side by side. One is chosen; to throw some away, several are marked.
import { Check, FileAudio2, Film, ImageOff, Pause, Play, Trash2 } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { clockOf } from '#shared/motion/audio/audio-figure.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useExplainerPoster } from '../export/poster.ts';
import { type MediaItem, shownTitle } from './media-item.ts';
import { type ThumbState, useThumbProbe } from './thumbnails.ts';

export interface Preview {
  /** The address that plays. */
  playing: string | null;
  toggle(url: string): void;
}

export interface MediaTilesProps {
  items: readonly MediaItem[];
  chosen: MediaItem | null;
  onChoose(item: MediaItem): void;
  /** It is chosen for good. */
  onTake(item: MediaItem): void;
  /** The ids of those that will be thrown away; null while nothing is. */
  marked: ReadonlySet<string> | null;
  preview: Preview;
  /** What stands before the item at a place. */
  headings?: ReadonlyMap<number, string>;
}

/** More come as the person goes on. */
const AT_ONCE = 48;

export function MediaTiles(props: MediaTilesProps): ReactNode {
  const { items, chosen, marked, headings, onChoose, onTake, preview } = props;
  const [most, setMost] = useState(AT_ONCE);
  // Only the tiles shown are probed for thumbnails. The memo keeps the same array between renders,
  // so the effect in useThumbProbe runs again only when the items or their number change.
  const shown = useMemo(() => items.slice(0, most), [items, most]);
  const { stateOf } = useThumbProbe(shown);
  const grid = useRef<HTMLDivElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const hasMore = items.length > most;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time more are there, the end is another one.
  useEffect(() => {
    if (!hasMore) return;
    // An observer reports once as soon as it starts to watch. Since the effect runs anew after
    // each growth, an end that is still in view brings the next 48 at once: 48, 96, 144, until it
    // is pushed out of view or nothing is left.
    const watch = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) setMost((count) => count + AT_ONCE);
    });
    watch.observe(end.current!);
    return () => watch.disconnect();
  }, [hasMore, most]);
  // The one tile in the Tab order: the chosen one if it is among those shown, otherwise the first.
  // It is compared by address, so a chosen item from an earlier list still matches.
  const first = shown.find((item) => item.url === chosen?.url) ?? shown[0];
  return (
    <div
      ref={grid}
      className="mg-grid"
      role="presentation"
      onKeyDown={(event) => moveFocus(event, grid.current!)}
    >
      {shown.flatMap((item, at) => {
        // Headings are keyed by the place in the whole list. Shown items are a slice from its
        // start, so the places agree.
        const heading = headings?.get(at);
        const tile = (
          <MediaTile
            key={item.url}
            item={item}
            thumb={stateOf(item.url)}
            isChosen={marked ? marked.has(item.id ?? '') : item.url === chosen?.url}
            isFirst={item === first}
            isMarking={marked !== null}
            preview={preview}
            onChoose={() => onChoose(item)}
            onTake={() => onTake(item)}
          />
        );
        // The heading is a sibling of the tiles in the same grid, which is why moveFocus looks for
        // the buttons and doesn't count children.
        return heading ? [<h3 key={heading}>{heading}</h3>, tile] : [tile];
      })}
      {hasMore && <div ref={end} className="mg-more" />}
    </div>
  );
}

interface MediaTileProps {
  item: MediaItem;
  thumb: ThumbState;
  isChosen: boolean;
  /** The one that the Tab key reaches. */
  isFirst: boolean;
  isMarking: boolean;
  preview: Preview;
  onChoose(): void;
  onTake(): void;
}

/**
 * A click made with the keyboard has detail 0, so Enter on a tile that is already chosen takes it,
 * while a single mouse click only chooses and a double click takes. While marking, every click
 * goes to onChoose and a double click takes nothing.
 */
function MediaTile({ item, thumb, isChosen, isFirst, isMarking, preview, onChoose, onTake }: MediaTileProps) {
  const { t } = useTranslation();
  const poster = useExplainerPoster(item.explainerPath ?? null);
  // An explainer's poster goes before the probed thumbnail and is shown even while the probe is
  // pending or has failed.
  const src = poster ?? (thumb.state === 'ok' ? thumb.src : null);
  // An item needs both an id and the permission to be deleted. Others are disabled while marking,
  // so the arrow keys pass over them too.
  const canMark = Boolean(item.id && item.canDelete);
  const isPlaying = preview.playing === item.url;
  const title = shownTitle(item);
  return (
    <div className="mg-tile" data-chosen={isChosen || undefined} data-marking={isMarking || undefined}>
      <button
        type="button"
        className="mg-pick"
        data-url={item.url}
        aria-pressed={isChosen}
        disabled={isMarking && !canMark}
        tabIndex={isFirst ? 0 : -1}
        title={title}
        onClick={({ detail }) => (isChosen && !isMarking && detail === 0 ? onTake() : onChoose())}
        onDoubleClick={isMarking ? undefined : onTake}
      >
        <span className="mg-still" data-state={poster ? 'ok' : thumb.state}>
          {src ? (
            <img src={src} alt="" referrerPolicy="no-referrer" decoding="async" />
          ) : (
            <Sign item={item} thumb={thumb} />
          )}
          {item.seconds !== undefined && <small>{clockOf(item.seconds)}</small>}
          {(isChosen || (isMarking && canMark)) && (
            <span className="mg-mark" aria-hidden="true">
              {isMarking ? <Trash2 size={14} /> : <Check size={14} />}
            </span>
          )}
        </span>
        <span className="mg-name" dir="auto">
          {title}
        </span>
      </button>
      {item.type === 'audio' && !isMarking && (
        <IconButton
          className="mg-play"
          label={t(isPlaying ? 'mediaGallery.pause' : 'mediaGallery.play', { name: title })}
          onClick={() => preview.toggle(item.url)}
        >
          {isPlaying ? <Pause size={16} /> : <Play size={16} />}
        </IconButton>
      )}
    </div>
  );
}

/**
 * Stands in where there is no picture. It stays empty while the probe is pending, so no icon
 * flashes up before a thumbnail that does load.
 */
function Sign({ item: { type }, thumb: { state } }: Pick<MediaTileProps, 'item' | 'thumb'>): ReactNode {
  if (state === 'pending') return null;
  const Icon = type === 'audio' ? FileAudio2 : type === 'video' ? Film : ImageOff;
  return <Icon size={24} aria-hidden="true" />;
}

/** The arrows go to the next tile in their direction. */
function moveFocus(event: KeyboardEvent, grid: HTMLElement): void {
  const step = STEPS[event.key];
  const tiles = [...grid.querySelectorAll<HTMLElement>('.mg-pick:enabled')];
  const at = tiles.indexOf(document.activeElement as HTMLElement);
  // Other keys, and focus on something that isn't a tile, such as a play button, keep their usual
  // effect. Past this line the list of tiles isn't empty.
  if (!step || at < 0) return;
  event.preventDefault();
  // The row length is measured from the layout: as many tiles as share the first one's top edge.
  // It follows the window's width without a fixed number of columns.
  const rowLength = tiles.filter((tile) => tile.offsetTop === tiles[0]!.offsetTop).length || 1;
  const isRightToLeft = getComputedStyle(grid).direction === 'rtl';
  // With 4 in a row, ArrowDown from place 5 goes to 9. In a right-to-left layout ArrowLeft turns
  // from -1 into +1, since the next tile lies to the left there.
  const by = step.rows * rowLength + step.places * (isRightToLeft ? -1 : 1);
  // Steps beyond either end stop at the first or last tile: with 8 tiles, 9 becomes 7.
  const next = tiles[Math.min(tiles.length - 1, Math.max(0, at + by))]!;
  next.focus();
  next.scrollIntoView({ block: 'nearest' });
}

const STEPS: Readonly<Record<string, { rows: number; places: number }>> = {
  ArrowLeft: { rows: 0, places: -1 },
  ArrowRight: { rows: 0, places: 1 },
  ArrowUp: { rows: -1, places: 0 },
  ArrowDown: { rows: 1, places: 0 },
};
