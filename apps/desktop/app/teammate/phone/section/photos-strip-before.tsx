// Until the search with filters is allowed here: a row of what the phone finds by the words alone, once the person has allowed
// photos.
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { callCode, log } from '../native/phone-log.ts';
import { shellPhotosBridge } from '../native/phone-shell.ts';
import { phonePhotos } from '../search/photos-access.ts';
import { isGranted } from '../search/section-view.ts';
import './media-section.css';
import { PhotoTile } from './photo-tile.tsx';
import { usePhotoSearch } from './use-photo-search.ts';
import { usePhotoStatus } from './use-photo-status.ts';
import { useThumbs } from './use-thumbs.ts';

const MOST = 12;

export function PhonePhotosStripBefore({ query }: { query: string }): ReactNode {
  const { t, locale } = useTranslation();
  // Made once and kept in state: plain returns a new object each time, and the hooks below should
  // get the same one on every render.
  const [photos] = useState(() => plain(phonePhotos(shellPhotosBridge())));
  const { status, isChanging } = usePhotoStatus(photos);
  const canSearch = isGranted(status);
  const { found } = usePhotoSearch({
    photos,
    query,
    canSearch,
    isChanging,
    locale,
    platform: 'ios',
    lane: null,
  });
  const list = useRef<HTMLUListElement>(null);
  // The memo also covers the case of nothing found, where a fresh empty array on each render would
  // make the list of ids below new as well.
  const hits = useMemo(() => found?.hits.slice(0, MOST) ?? [], [found]);
  const thumbs = useThumbs(
    photos,
    list,
    useMemo(() => hits.map(({ id }) => id), [hits]),
  );
  // With no hits the list is hidden rather than left out, so the ref handed to useThumbs keeps its
  // element.
  return (
    <ul
      ref={list}
      className="ph-strip"
      hidden={hits.length === 0}
      aria-label={t('teammatePhoneMedia.title', { device: t('teammatePhoneMedia.device.phone') })}
    >
      {hits.map((hit) => (
        <PhotoTile
          key={hit.id}
          hit={hit}
          thumbs={thumbs}
          onPress={({ id }) => {
            // Nobody waits for this call, so a failure has to be caught here; it is logged and the
            // strip stays as it is.
            photos.open(id).catch((error) => log.warn('[phone-media] open failed', { code: callCode(error) }));
          }}
        />
      ))}
    </ul>
  );
}

/** Such a program reads no filters, whatever it says. */
function plain(photos: ReturnType<typeof phonePhotos>): ReturnType<typeof phonePhotos> {
  // The override comes after the copied abilities, or the phone's own ask would win. With ask
  // false, runPhotoSearch sends no filters and falls back to the words.
  return { ...photos, can: { ...photos.can, ask: () => false } };
}
