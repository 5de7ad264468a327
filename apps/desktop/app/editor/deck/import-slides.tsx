// Takes slides out of another deck of the workspace.
import { Search } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { travellingMarkup } from '#shared/page/dom/travelling-media.ts';
import {
  QuietDialog,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { previewAddress } from '../frame/frame-address.ts';
import { deckPathOf } from './deck-path.ts';
import { itemOf, nameOf, type PickedDeck, type SearchHit, useDeckSearch } from './import-search.ts';
import { parseDeck } from './parsed-deck.ts';
import { useShadowStyles } from './slide-styles.ts';
import { Thumb } from './slide-thumb.tsx';
import { dressedSlide } from './worn-styles.ts';
import './deck-rail.css';

export interface DeckImportSlidesProps {
  /** The address of the deck that the slides go into. */
  baseUrl: string;
  /** The styles of that deck, as `parseDeck` answers them. */
  head: string;
  /** The paths of the workspace's files. */
  files(): readonly string[] | Promise<readonly string[]>;
  onClose(): void;
  /** Gets the chosen slides' markup. */
  onImport(markup: string): void;
}

const TILE_WIDTH = 180;

/**
 * The dialog has two steps, and `picked` decides between them: while it is null the search field
 * and its hits are shown, afterwards the slides of the opened deck. Both steps share this
 * component's state, so going back finds the query and the hits as they were.
 */
export function DeckImportSlides(props: DeckImportSlidesProps): ReactNode {
  const { baseUrl, head, files, onClose, onImport } = props;
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  // The receiving deck's own path goes in so that the search leaves that deck out and keeps to
  // paths with the same first segment.
  const search = useDeckSearch(query, deckPathOf(baseUrl), files);
  // Holds positions in `deck.slides`, which mean something only for the deck that is picked now.
  const [chosen, setChosen] = useState<ReadonlySet<number>>(new Set());
  const { picked, hits, isBusy, hasFailed } = search;
  // Before a pick this parses an empty string, so the hooks run in the same order on every render.
  // Keyed on `picked`, it doesn't parse again when a slide is ticked.
  const deck = useMemo(() => parseDeck(picked?.html ?? ''), [picked]);
  const styles = useShadowStyles(deck.head);

  // `search.open` catches a failed request itself, so the reset is reached then too. `back` leaves
  // the chosen positions alone; it is this reset that keeps them from being applied to the next
  // deck.
  const open = async (hit: SearchHit) => {
    await search.open(hit);
    setChosen(new Set());
  };
  // Runs only from the footer, which exists only with a picked deck; hence the `!`. Filtering
  // `deck.slides` keeps the deck's order, not that of the clicks: choosing position 4 and then 1
  // hands over 1 before 4.
  const take = () => {
    const slides = deck.slides.filter((_slide, index) => chosen.has(index));
    const address = addressOf(picked!.hit);
    // `deck`, `styles` and `address` belong to the deck the slides come from, `head` to the one
    // they go into; don't swap them.
    const dressed = slides.map((slide) => dressedSlide(slide, deck, styles, address, head));
    onImport(dressed.map(({ outerHTML }) => travellingMarkup(outerHTML, address)).join(''));
    onClose();
  };
  return (
    <QuietDialog
      title={t('deck.importTitle')}
      subtitle={picked ? nameOf(picked.hit) : t('deck.importLede')}
      onClose={onClose}
      width={680}
      testId="deck-import"
      footer={
        picked && (
          <>
            <QuietGhost onClick={search.back}>{t('deck.importBack')}</QuietGhost>
            <QuietPrimary disabled={!chosen.size} onClick={take}>
              {t('deck.importChosen', { count: chosen.size })}
            </QuietPrimary>
          </>
        )
      }
    >
      {picked ? (
        <ChooseSlides picked={picked} deck={deck} styles={styles} chosen={chosen} setChosen={setChosen} />
      ) : (
        <>
          <input
            className={quietInputClass}
            type="search"
            data-autofocus=""
            placeholder={t('deck.importSearch')}
            aria-label={t('deck.importSearch')}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
          />
          <ul className="dk-hits" aria-busy={isBusy}>
            {hits?.map((hit) => (
              <li key={hit.path}>
                <button type="button" className="ds-menu-row" onClick={() => void open(hit)}>
                  <span className="dk-cut">{nameOf(hit)}</span>
                  <span className="dk-hit-place">{placeOf(hit)}</span>
                </button>
              </li>
            ))}
          </ul>
          {hasFailed ? (
            <p className="dk-hits-none" role="alert">
              {t('deck.importFailed')}
            </p>
          ) : (
            !hits?.length && (
              <p className="dk-hits-none">
                <Search size={18} aria-hidden="true" />
                {t(isBusy ? 'deck.importSearching' : hits ? 'deck.importNone' : 'deck.importHint')}
              </p>
            )
          )}
        </>
      )}
    </QuietDialog>
  );
}

/**
 * The choice lives in the parent, because the footer's button counts it and `take` reads it.
 */
function ChooseSlides(props: {
  picked: PickedDeck;
  deck: ReturnType<typeof parseDeck>;
  styles: string;
  chosen: ReadonlySet<number>;
  setChosen(chosen: ReadonlySet<number>): void;
}): ReactNode {
  const { t } = useTranslation();
  const { picked, deck, styles, chosen, setChosen } = props;
  return (
    <div className="dk-import-grid">
      {deck.slides.map((_slide, index) => (
        <button
          key={index}
          type="button"
          aria-pressed={chosen.has(index)}
          aria-label={t('deck.slideNumber', { count: index + 1 })}
          onClick={() => {
            // A new set is needed: React skips the render when it is given the same object again.
            const next = new Set(chosen);
            // `delete` answers false when the position wasn't there, which makes this a toggle:
            // with {0, 2}, a click on 2 leaves {0}, and a click on 1 gives {0, 1, 2}.
            if (!next.delete(index)) next.add(index);
            setChosen(next);
          }}
        >
          <Thumb deck={deck} index={index} width={TILE_WIDTH} styles={styles} baseUrl={addressOf(picked.hit)} />
        </button>
      ))}
    </div>
  );
}

/**
 * Resolved against the shell's location, so the result is absolute even if the preview address is
 * relative.
 */
function addressOf({ path }: SearchHit): string {
  return new URL(previewAddress(path, true), location.href).href;
}

/**
 * Leaves out the first segment, the workspace, as all hits share it:
 * `acme/talks/spring/intro.html` gives `talks › spring`. A main page stands for its folder, so its
 * place is the folder's parent. Directly in the workspace the place is empty.
 */
function placeOf(hit: SearchHit): string {
  return segmentsOf(parentOf(itemOf(hit)))
    .slice(1)
    .join(' › ');
}
