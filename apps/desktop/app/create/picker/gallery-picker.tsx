// The gallery of designs over everything else: one press chooses a design and shows it large, with what can be changed of it.
import { Search } from 'lucide-react';
import { type FormEvent, type ReactNode, useMemo, useRef, useState } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import {
  QuietDialog,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useArrival } from '../../core/kit/movement/arrival.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { KitChoice, KitPickerState } from '../gallery/gallery-state.ts';
import { pickDirections } from '../reel/directions.ts';
import { recordFlowAction } from '../run-log/run-log.ts';
import { Actions } from './actions.tsx';
import { ChipRow } from './chip-row.tsx';
import { AUTO_LOAD_UNTIL, GalleryEnd } from './gallery-end.tsx';
import { disambiguate } from './labels.ts';
import { Peek } from './peek.tsx';
import './picker.css';
import { useShelf } from './shelf.ts';
import { useThemeChoices } from './theme-choices.ts';
import { BlankTile, KitTile, layoutWidth, WaitingTiles } from './tiles.tsx';

/**
 * The choice leaves through `state.onChosen`, and choosing does not call `onClose`: whoever opens
 * the gallery takes it away afterwards.
 */
export interface GalleryPickerProps {
  /** Null while the designs are being fetched. */
  state: KitPickerState | null;
  heading: string;
  /** What pressing the main button does, in its words. */
  useLabel: string;
  /** Stands before the buttons: what else is asked, such as a name. */
  more?: ReactNode;
  /** The choice is being carried out, or something is still missing. */
  busy?: boolean;
  incomplete?: boolean;
  /** "presentation" or another kind, also while the designs are being fetched. */
  visualFormat?: string;
  onClose(): void;
}

const WAITING = 6;
const BLANK = '';

export function GalleryPicker(props: GalleryPickerProps): ReactNode {
  const { state, heading, useLabel, more, busy = false, incomplete = false, onClose } = props;
  const { t } = useTranslation();
  // Null means nothing is chosen yet; a function that answers null means the blank start. React
  // runs a function given to a setter as an updater, so the one from `Browser` is stored through
  // `() => next`. Handed over bare, it would be run at once and its answer kept instead.
  const [choice, setChoice] = useState<(() => KitChoice | null) | null>(null);
  const submit = (event: FormEvent): void => {
    event.preventDefault();
    // The choice is worked out only now, so a colour or font changed after the design was selected
    // still counts. The conditions match those that disable the button and have to change together
    // with them.
    if (choice && !busy && !incomplete) state?.onChosen(choice());
  };
  return (
    <QuietDialog
      title={heading}
      testId="template-kit-gallery"
      width={1180}
      onClose={onClose}
      footer={
        <form className="tk-foot" onSubmit={submit}>
          <Actions embedded={false}>
            {more}
            <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
            <QuietPrimary
              type="submit"
              data-testid="template-kit-use"
              aria-busy={busy}
              disabled={!choice || busy || incomplete}
            >
              {useLabel}
            </QuietPrimary>
          </Actions>
        </form>
      }
    >
      {state ? (
        <Browser state={state} onChoice={(next) => setChoice(() => next)} />
      ) : (
        <div className="tk" aria-busy="true">
          <div className="tk-grid">
            <WaitingTiles count={WAITING} layoutW={layoutWidth(props.visualFormat)} />
          </div>
        </div>
      )}
    </QuietDialog>
  );
}

/** `onChoice` is given what answers the choice when it is made. */
function Browser(props: { state: KitPickerState; onChoice(choice: () => KitChoice | null): void }): ReactNode {
  const { state, onChoice } = props;
  const { title, visualFormat, withBlank } = state;
  const { t, locale } = useTranslation();
  const shelf = useShelf(state, locale);
  const themes = useThemeChoices();
  // The function given to `onChoice` outlives the render that made it. Through this ref it reaches
  // the `themes` of the last render; a captured `themes` would be that of the moment of selection.
  const latest = useRef(themes);
  latest.current = themes;
  // The whole design is kept, not its place in the list, so it remains chosen when a new filter
  // takes it off the shelf.
  const [chosen, setChosen] = useState<DesignKit | typeof BLANK | null>(null);
  // Kept apart from `chosen`, so that closing the large view leaves the choice standing.
  const [isPeeking, setPeeking] = useState(false);
  const { results, filters } = shelf;
  const isUnfiltered = !filters.q && Object.keys(filters.facets).length === 0;
  // Some designs come first only while nothing narrows the shelf and it is not the popular one;
  // otherwise the order of `results` stands. The pick is made again when a further page is added,
  // since `results` is then a new array.
  const pinned = useMemo(
    () => (isUnfiltered && !state.popular ? pickDirections(results) : []),
    [isUnfiltered, state.popular, results],
  );
  // `includes` compares objects, so the pinned designs have to be the very ones in `results`, or
  // they would appear twice. With results a b c d and c pinned, the order is c a b d. Tiles, steps
  // and the count shown go by this order.
  const ordered = [...pinned, ...results.filter((kit) => !pinned.includes(kit))];
  // Worked out over everything shown, so a name can gain its addition later, when a further page
  // brings a second design of that name.
  const labels = disambiguate(ordered, t);
  const layoutW = layoutWidth(visualFormat);
  const grid = useArrival<HTMLDivElement>(`${filters.q} ${JSON.stringify(filters.facets)}`);
  // A chosen design that a filter has removed has no entry in `labels`, yet the large view still
  // needs a name for it.
  const labelOf = (kit: DesignKit) => labels.get(kit.slug) ?? kit.displayName;

  // Tiles and steps in the large view both come through here, which keeps the record, the marked
  // tile, the large view and the footer's choice in agreement. The blank start closes the large
  // view and makes the choice null.
  const select = (kit: DesignKit | typeof BLANK, source: string): void => {
    recordFlowAction('template_select', { slug: kit ? kit.slug : 'blank', source });
    setChosen(kit);
    setPeeking(kit !== BLANK);
    onChoice(() => (kit ? latest.current.commit(kit) : null));
  };
  // Goes round at both ends; adding the length keeps the index from turning negative. With 5
  // designs, a step back from the first is (0 - 1 + 5) % 5 = 4, and a step on from the last is (4
  // + 1 + 5) % 5 = 0. It searches by slug, as a shelf fetched anew holds other objects for the
  // same designs.
  const step = (by: -1 | 1): void => {
    const at = ordered.findIndex((kit) => chosen && kit.slug === chosen.slug);
    const next = ordered[(at + by + ordered.length) % ordered.length];
    if (next) select(next, 'peek');
  };
  return (
    <div
      className="tk"
      data-testid="template-kit-picker"
      data-peeking={isPeeking || undefined}
      data-kind={layoutW === undefined ? 'deck' : 'page'}
    >
      <div className="tk-shelf">
        <div className="tk-tools">
          <label className="tk-search">
            <Search size={17} aria-hidden="true" />
            <input
              className={quietInputClass}
              type="text"
              autoComplete="off"
              dir="auto"
              aria-label={t('templatePicker.search')}
              placeholder={t('templatePicker.search')}
              value={filters.q}
              onChange={(event) => shelf.setFilters({ ...filters, q: event.target.value })}
              onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
            />
          </label>
          <ChipRow
            facets={shelf.facets}
            selected={filters.facets}
            total={shelf.total}
            onChange={(facets) => shelf.setFilters({ ...filters, facets })}
          />
        </div>
        {ordered.length === 0 && !shelf.busy && <p className="tk-none">{t('templatePicker.none')}</p>}
        <div className="tk-grid" ref={grid} data-busy={shelf.busy || undefined}>
          {withBlank && isUnfiltered && (
            <BlankTile
              label={t('templatePicker.blank')}
              hint={t('templatePicker.blankHint')}
              selected={chosen === BLANK}
              onSelect={() => select(BLANK, 'tile')}
            />
          )}
          {ordered.map((kit, position) => (
            <KitTile
              key={`${kit.slug} ${kit.revision ?? 0}`}
              kit={kit}
              position={position}
              title={title}
              themes={themes}
              layoutW={layoutW}
              pin={position < pinned.length ? position : undefined}
              label={labelOf(kit)}
              selected={Boolean(chosen) && chosen !== BLANK && chosen?.slug === kit.slug}
              onSelect={() => select(kit, 'tile')}
            />
          ))}
        </div>
        <GalleryEnd
          shown={ordered.length}
          total={shelf.total ?? shelf.matchCount}
          hasMore={shelf.hasMore}
          busy={shelf.busy}
          auto={ordered.length < AUTO_LOAD_UNTIL}
          onMore={shelf.loadMore}
        />
      </div>
      {isPeeking && chosen && (
        <Peek
          kit={chosen}
          label={labelOf(chosen)}
          title={title}
          themes={themes}
          layoutW={layoutW}
          onStep={ordered.length > 1 ? step : undefined}
          onClose={() => setPeeking(false)}
        />
      )}
    </div>
  );
}
