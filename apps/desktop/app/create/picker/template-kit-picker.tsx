// The choice of a design for what is being made. On the generation stream it proposes three, and has all others below; on its own it is
// a gallery to look around in.
import { type ReactNode, useMemo, useRef, useState } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { readFacetLine } from '#shared/service/facet-line.ts';
import { QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { CardHeadline } from '../../generation/stream/headline.tsx';
import type { KitPickerState, SelectedFacets } from '../gallery/gallery-state.ts';
import { BriefRow } from '../kits/brief-row.tsx';
import { KitCustomize } from '../kits/kit-customize.tsx';
import { pickDirections } from '../reel/directions.ts';
import { recordFlowAction } from '../run-log/run-log.ts';
import { Actions } from './actions.tsx';
import { ChipRow } from './chip-row.tsx';
import { LoadMoreSentinel } from './gallery-end.tsx';
import { GalleryPicker, type GalleryPickerProps } from './gallery-picker.tsx';
import { disambiguate } from './labels.ts';
import './picker.css';
import { useThemeChoices } from './theme-choices.ts';
import { useNarrowStream, useThumb } from './thumb.ts';
import { KitTile, layoutWidth } from './tiles.tsx';

export { facetValueText } from './labels.ts';

/**
 * `embedded` tells the two shapes apart. Left out or false, the rest are the props of
 * GalleryPicker; only the literal true brings `state`, `onRefine` and `onMore`.
 */
export type TemplateKitPickerProps =
  | ({ embedded?: false } & GalleryPickerProps)
  | {
      /** In the column of the generation stream. */
      embedded: true;
      state: KitPickerState;
      onRefine(selected: SelectedFacets): void;
      /**
       * Runs when the sentinel below the grid is reached, which is drawn only while
       * `state.hasMore` holds.
       */
      onMore(): void;
    };

/**
 * Each shape has a component of its own, so neither runs the other's hooks. Should `embedded`
 * change, the other one mounts afresh and the choice made so far is lost.
 */
export function TemplateKitPicker(props: TemplateKitPickerProps): ReactNode {
  return props.embedded ? <StreamPicker {...props} /> : <GalleryPicker {...props} />;
}

function StreamPicker(props: Extract<TemplateKitPickerProps, { embedded: true }>): ReactNode {
  const { state, onRefine, onMore } = props;
  const { results, title, visualFormat, facets, selectedFacets, busy = false, loadingMore = false } = state;
  const { t } = useTranslation();
  // Picked on the first render only, so the proposals stay put while `results` is narrowed or
  // grows. What arrives after mounting can only show up in the library.
  const [directions] = useState(() => pickDirections(results));
  /** It stays the choice when the library is narrowed to others. */
  const [chosen, setChosen] = useState(directions[0]);
  // Nothing sets this back: after one answer both buttons stay disabled for as long as the picker
  // is mounted.
  const [isSent, setSent] = useState(false);
  const themes = useThemeChoices();
  const isNarrow = useNarrowStream();
  const row = useRef<HTMLDivElement>(null);
  // Searched for in the row of proposals only. With a design of the library chosen nothing matches
  // there, and the frame turns transparent. The slug makes it measure again after each new choice.
  const thumb = useThumb(row, '.tk-tile:has([data-selected="1"])', chosen?.slug);
  const tags = useMemo(() => readFacetLine(state.searchText), [state.searchText]);
  // True for a chosen proposal as well, when the results lack it; the filter below then drops it,
  // as it already has a tile above.
  const isNarrowedAway = chosen && !results.some(({ slug }) => slug === chosen.slug);
  // With proposals a, b, c, the choice x and results narrowed to b and y, this gives x, y: x is
  // put back in front, and b is not shown twice.
  const others = [...(isNarrowedAway ? [chosen] : []), ...results].filter(
    ({ slug }) => !directions.some((one) => one.slug === slug),
  );
  const known = [...directions, ...others];
  const labels = disambiguate(known, t);
  // Looked up again by slug, so that a library design is taken as the latest results have it. A
  // proposal is found first among `directions`, as it was at mounting. Undefined only while
  // nothing is chosen.
  const kit = known.find(({ slug }) => slug === chosen?.slug) ?? chosen;
  const layoutW = layoutWidth(visualFormat);
  // Keeps the library and its chips on screen when a narrowing leaves no other design. Without it,
  // the chips needed to widen the choice again would vanish too.
  const isNarrowed = Object.keys(selectedFacets).length > 0;

  const select = (one: DesignKit) => {
    recordFlowAction('template_select', { slug: one.slug, source: 'tile' });
    setChosen(one);
  };
  // The first answer wins. Null goes out for "without"; otherwise `commit` first records theme
  // changes that have not settled yet, then adds the chosen theme to the kit.
  const choose = (isWanted: boolean) => {
    if (isSent) return;
    setSent(true);
    state.onChosen(isWanted && kit ? themes.commit(kit) : null);
  };
  // A new revision changes the key, so its tile is mounted anew instead of keeping the old state.
  // Positions run on from the proposals into the library: after three of them, the first library
  // tile has position 3.
  const tile = (one: (typeof known)[number], position: number, isDirection: boolean) => (
    <KitTile
      key={`${one.slug} ${one.revision ?? 0}`}
      kit={one}
      position={position}
      title={title}
      themes={themes}
      layoutW={layoutW}
      label={labels.get(one.slug) ?? one.displayName}
      selected={one.slug === kit?.slug}
      settled={isDirection}
      onSelect={() => select(one)}
    />
  );
  return (
    <div
      className="tk tk-stream"
      data-testid="template-kit-picker"
      data-narrow={isNarrow || undefined}
      data-kind={layoutW === undefined ? 'deck' : 'page'}
    >
      <CardHeadline text={t('templatePicker.headline')} />
      <BriefRow tags={tags} lede={t('templatePicker.lede')} />
      <div className="kd-dirs">
        <div className="kd-dirs-live" ref={row}>
          {directions.map((one, at) => tile(one, at, true))}
          <span className="tk-thumb" style={thumb} aria-hidden="true" />
        </div>
      </div>
      {kit?.theme && (
        <KitCustomize
          options={kit.theme}
          choice={themes.choices[kit.slug]}
          onChange={(choice, via) => themes.set(kit.slug, choice, via)}
        />
      )}
      {(others.length > 0 || isNarrowed) && (
        <section className="tk-library" aria-label={t('templatePicker.library')} aria-busy={busy}>
          <h3>{t('templatePicker.library')}</h3>
          <ChipRow facets={facets} selected={selectedFacets} onChange={onRefine} />
          <div className="tk-grid" data-busy={busy || undefined}>
            {others.map((one, at) => tile(one, directions.length + at, false))}
          </div>
          {state.hasMore && (
            <LoadMoreSentinel onReach={onMore} busy={loadingMore} label={t('templateGallery.looking')} />
          )}
        </section>
      )}
      <Actions embedded>
        <QuietGhost disabled={isSent} onClick={() => choose(false)}>
          {t('templatePicker.without')}
        </QuietGhost>
        <QuietPrimary disabled={isSent || !kit} data-testid="template-kit-use" onClick={() => choose(true)}>
          {t('templatePicker.use')}
        </QuietPrimary>
      </Actions>
    </div>
  );
}
