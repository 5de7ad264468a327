// The found photos: one is opened by a tap, several are picked and sent, or handed out by a link.
import { type ReactNode, useCallback, useEffect, useMemo, useReducer, useRef, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { photoSearchRun } from '../../model/stores/search-run.ts';
import { nativeBridge } from '../native/capabilities.ts';
import { callCode, log } from '../native/phone-log.ts';
import type { PhoneHit } from '../native/photo-records.ts';
import { phoneCut } from '../search/phone-cut.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { MAX_SHARE, NO_SELECTION, select } from '../search/selection.ts';
import { InfoPanel } from './info-panel.tsx';
import { PhotoTile } from './photo-tile.tsx';
import { PickBar } from './pick-bar.tsx';
import { useDragSelect } from './use-drag-select.ts';
import type { LearnLane } from './use-phone-learn.ts';
import type { FoundPhotos } from './use-photo-search.ts';
import { useThumbs } from './use-thumbs.ts';

export interface PhotoResultsProps {
  photos: PhonePhotos;
  found: FoundPhotos;
  /** The phone knows what pictures show. */
  meaningReady: boolean;
  lane: LearnLane | null;
}

/**
 * The hits pass through the cut to become the shown tiles, and the order of those tiles drives
 * both the thumbnails and the drag. The selection lives here rather than in PickBar, because taps,
 * drags and the bar all change it through the same reducer.
 */
export function PhotoResults({ photos, found, meaningReady, lane }: PhotoResultsProps): ReactNode {
  const { t } = useTranslation();
  const { hits, query, missed } = found;
  // Holds the query that was unfolded, not a yes or no. After "show all" for "dog", a search for
  // "beach" no longer equals it and is cut again without a reset.
  const [allOf, setAllOf] = useState<string | null>(null);
  const [selection, change] = useReducer(select, NO_SELECTION);
  const [isRefused, setRefused] = useState(false);
  const [infoOf, setInfoOf] = useState<string | null>(null);
  const list = useRef<HTMLUListElement>(null);

  const cut = useMemo(
    () => phoneCut(hits, query, meaningReady, allOf === query),
    [hits, query, meaningReady, allOf],
  );
  const { on: isSelecting, ids } = selection;
  // Lets the memo below read the picks without depending on them. Unpicking a tile therefore
  // doesn't take it away under the finger; it can leave only when hits or cut change.
  const picked = useRef(ids);
  picked.current = ids;
  // What is picked stays in sight when others are found, or it would be sent unseen.
  const shown = useMemo(
    () => hits.filter(({ id }, at) => cut.all || at < cut.shown || picked.current.includes(id)),
    [hits, cut],
  );
  const order = useMemo(() => shown.map(({ id }) => id), [shown]);
  // Tells the reducer about all hits, not just the shown ones, each time a search brings new ones.
  useEffect(() => change({ type: 'results', ids: hits.map(({ id }) => id) }), [hits]);
  const thumbs = useThumbs(photos, list, order);

  // A picked photo passes even when MAX_SHARE is reached, so a full selection can still be touched
  // again; only a further photo is turned down.
  const canTake = (id: string): boolean => ids.includes(id) || ids.length < MAX_SHARE;
  useDragSelect(
    list,
    { selecting: isSelecting, picked: ids, canTake, noRuns: !photos.can.send(), order },
    (effect) => {
      // Without sending there is no PickBar either, so a selection begun here would have no way
      // out.
      if (!photos.can.send()) return;
      // Set by each effect in turn, so the sentence about the limit goes away with the next effect
      // that isn't a refusal.
      setRefused(effect.do === 'refused');
      if (effect.do === 'select-on') change({ type: 'start' });
      if (effect.do === 'set') change({ type: 'set', ids: effect.ids });
      // The tap of the motor is an extra: it is skipped where the phone doesn't offer it, and a
      // failed call doesn't disturb the picking.
      if (effect.do === 'haptic' && nativeBridge.has('haptics.impact'))
        nativeBridge.call('haptics.impact', { style: 'light' }).catch(() => {});
    },
  );

  // The lane hears tapped before the viewer opens and viewerClosed afterwards, on success and on
  // failure alike. Keep that pairing when adding a way out.
  const open = async ({ id, kind, atS }: PhoneHit): Promise<void> => {
    photoSearchRun.used();
    lane?.tapped(id);
    try {
      // A video opens at the moment that was found, other kinds without one. The viewer is asked
      // to wait for its closing only when there is a lane to tell.
      const result = await photos.open(id, kind === 'video' ? atS : null, {
        ...(lane && { waitClose: true }),
        ...(photos.can.info() && { info: t('teammatePhoneMedia.info.button') }),
      });
      lane?.viewerClosed(id, result);
      if (result?.info) setInfoOf(id);
    } catch (error) {
      lane?.viewerClosed(id, { ok: false });
      log.warn('[phone-media] open failed', { code: callCode(error) });
    }
  };
  // press is made once, with no dependencies. Without this ref it would keep the open and
  // isSelecting of the first render, and taps would go on opening photos while picking.
  const latest = useRef({ open, isSelecting });
  latest.current = { open, isSelecting };
  const press = useCallback((hit: PhoneHit): void => {
    if (latest.current.isSelecting) change({ type: 'toggle', id: hit.id });
    else void latest.current.open(hit);
  }, []);

  return (
    <>
      {missed && <p>{t(`teammatePhoneMedia.missed.${missed}`)}</p>}
      {!missed && cut.how === 'closest' && <p>{t('teammatePhoneMedia.closest')}</p>}
      <ul ref={list} className="ph-tiles" data-selecting={isSelecting || undefined}>
        {shown.map((hit) => (
          <PhotoTile
            key={hit.id}
            hit={hit}
            thumbs={thumbs}
            {...(isSelecting && { isPicked: ids.includes(hit.id) })}
            onPress={press}
          />
        ))}
      </ul>
      {isRefused && <p role="status">{t('teammatePhoneMedia.most', { n: MAX_SHARE })}</p>}
      <div className="ph-acts">
        {shown.length < hits.length && (
          <Button testId="phone-photos-all" onClick={() => setAllOf(query)}>
            {t('teammatePhoneMedia.showAll', { n: hits.length })}
          </Button>
        )}
        {photos.can.send() && <PickBar photos={photos} hits={hits} selection={selection} change={change} />}
      </div>
      {infoOf !== null && <InfoPanel photos={photos} id={infoOf} onClose={() => setInfoOf(null)} />}
    </>
  );
}
