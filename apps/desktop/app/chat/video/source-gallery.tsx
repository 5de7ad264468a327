// The pages and pictures of the workspace, to choose what a film shows.
import { Check, Search } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useDeferredValue, useMemo, useRef, useState } from 'react';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { Picture } from '../../drive/browser/rows/row-pieces.tsx';
import { KindGlyph } from '../../drive/viewer/kind-glyph.tsx';
import { type CardKind, filterCards, type GalleryCard } from './gallery-cards.ts';
import './video.css';

/**
 * The gallery keeps no choice of its own: `chosen` comes from the parent, and a click just reports
 * the card, so a mark appears once the parent passes a new list.
 */
export interface SourceGalleryProps {
  cards: readonly GalleryCard[];
  /** The paths of those that are chosen, in their order. */
  chosen: readonly string[];
  onToggle(card: GalleryCard): void;
}

/**
 * The order of the filter chips. A kind that isn't listed here gets no chip, even when there are
 * cards of it.
 */
const KINDS: readonly CardKind[] = ['slides', 'doc', 'page', 'sheet', 'image'];
/** More are found by their names. */
const MOST_SHOWN = 240;

export function SourceGallery({ cards, chosen, onToggle }: SourceGalleryProps): ReactNode {
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const [kind, setKind] = useState<CardKind | 'all'>('all');
  // The path of the card that had focus last. It can name a card that the filter has since
  // removed, so `entry` falls back to the first card shown; otherwise no card could be reached
  // with Tab.
  const [reached, setReached] = useState('');
  const grid = useRef<HTMLDivElement>(null);
  // The field shows `query` at once, while the grid may lag behind it, so typing doesn't wait for
  // a long list to be filtered.
  const wanted = useDeferredValue(query);
  // The cut comes after the filter, so a search also finds cards that lie beyond the first 240.
  const shown = useMemo(
    () => filterCards(cards, { query: wanted, kind }).slice(0, MOST_SHOWN),
    [cards, wanted, kind],
  );
  // Taken from all cards, not from those shown, so that chips don't vanish while somebody
  // searches.
  const kinds = KINDS.filter((one) => cards.some((card) => card.kind === one));
  // Tab comes to one card; the arrow keys lead to the others.
  const entry = shown.some(({ path }) => path === reached) ? reached : shown[0]?.path;
  return (
    <div className="sg">
      <label className="sg-search">
        <Search size={16} aria-hidden="true" />
        <input
          type="search"
          value={query}
          placeholder={t('slidesVideo.sources.search')}
          aria-label={t('slidesVideo.sources.search')}
          onChange={(event) => setQuery(event.target.value)}
        />
      </label>
      {kinds.length > 1 && (
        <div className="sg-kinds" role="group" aria-label={t('slidesVideo.sources.kinds')}>
          {(['all', ...kinds] as const).map((one) => (
            <Chip key={one} small isChosen={one === kind} onClick={() => setKind(one)}>
              {t(`slidesVideo.kind.${one}`)}
            </Chip>
          ))}
        </div>
      )}
      {shown.length === 0 && (
        <p className="sg-none">{t(cards.length ? 'slidesVideo.sources.none' : 'slidesVideo.sources.empty')}</p>
      )}
      <div
        ref={grid}
        className="sg-grid"
        role="group"
        aria-label={t('slidesVideo.sources.pages')}
        onKeyDown={(event) => moveInGrid(event, grid.current!)}
      >
        {shown.map((card) => {
          // -1 when the card isn't chosen. The first chosen card has place 0, hence the tests for
          // `>= 0`.
          const place = chosen.indexOf(card.path);
          return (
            <button
              key={card.path}
              type="button"
              className="sg-card"
              aria-pressed={place >= 0}
              tabIndex={card.path === entry ? 0 : -1}
              title={card.place ? `${card.place} › ${card.name}` : card.name}
              onFocus={() => setReached(card.path)}
              onClick={() => onToggle(card)}
            >
              <span className="sg-picture" data-page={card.kind !== 'image' || undefined}>
                <KindGlyph kind={card.kind ?? 'page'} />
                {card.thumb && <Picture address={card.thumb} />}
                {place >= 0 && (
                  <span className="sg-mark">
                    <Check size={14} strokeWidth={3} aria-hidden="true" />
                  </span>
                )}
              </span>
              <span className="sg-name" dir="auto">
                {card.name}
              </span>
              <span className="sg-place" dir="auto">
                {card.place}
              </span>
            </button>
          );
        })}
      </div>
    </div>
  );
}

/**
 * Works on the cards as they stand in the DOM. Focusing one fires its `onFocus`, which makes it
 * the card that Tab returns to. With 7 cards in 3 columns, ArrowDown from index 4 aims at 7 and
 * lands on 6, the last.
 */
function moveInGrid(event: KeyboardEvent, grid: HTMLElement): void {
  const cards = [...grid.querySelectorAll<HTMLElement>('.sg-card')];
  const from = cards.indexOf(document.activeElement as HTMLElement);
  if (from < 0) return;
  const { direction, gridTemplateColumns } = getComputedStyle(grid);
  // The computed style gives one width per column, so "150px 150px 150px" counts as 3, however the
  // stylesheet wrote it.
  const columns = Math.max(1, gridTemplateColumns.split(' ').filter(Boolean).length);
  // In a right-to-left grid the next card lies to the left, so the two horizontal arrows swap.
  const forward = direction === 'rtl' ? -1 : 1;
  const targets: Record<string, number> = {
    ArrowRight: from + forward,
    ArrowLeft: from - forward,
    ArrowDown: from + columns,
    ArrowUp: from - columns,
    Home: 0,
    End: cards.length - 1,
  };
  // Any other key leaves here before `preventDefault`, so Enter, Space and Tab keep what they do
  // in the browser.
  const to = targets[event.key];
  if (to === undefined) return;
  event.preventDefault();
  const card = cards[Math.min(cards.length - 1, Math.max(0, to))]!;
  // The browser's own scrolling on focus is held back; the next line moves the view just as far as
  // the card needs.
  card.focus({ preventScroll: true });
  card.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
