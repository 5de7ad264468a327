import { type RefObject, useEffect, useRef, useState } from 'react';
import { createStore, type Readable } from '../../../core/store.ts';
import { log } from '../native/phone-log.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import type { Thumbs } from './photo-tile.tsx';
import { phoneTilePx } from './tile-size.ts';
import { type TileThumbs, tileThumbs } from './tile-thumbs.ts';

/** The pictures of the tiles in `list`, loaded as they come near. `ids` are those that are shown. */
export function useThumbs(
  photos: Pick<PhonePhotos, 'thumb'>,
  list: RefObject<HTMLElement | null>,
  ids: readonly string[],
): Readable<Thumbs> {
  const [thumbs] = useState(() => createStore<Thumbs>({}));
  const loader = useRef<TileThumbs>(null);
  useEffect(() => {
    const own = tileThumbs({
      load: (id) => photos.thumb(id, { px: phoneTilePx() }),
      onLoaded: (id, base64) => thumbs.update((all) => ({ ...all, [id]: base64 })),
      log,
    });
    loader.current = own;
    return () => own.close();
  }, [photos, thumbs]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other tiles stand there with other ids.
  useEffect(() => {
    const seen = new IntersectionObserver(
      (entries) => {
        const near = entries.filter(({ isIntersecting }) => isIntersecting);
        const wanted = near.map(({ target }) => (target as HTMLElement).dataset.photo!);
        loader.current?.want(wanted.filter((id) => !thumbs.get()[id]));
      },
      { root: list.current, rootMargin: '200px' },
    );
    for (const tile of list.current!.querySelectorAll('[data-photo]')) seen.observe(tile);
    return () => seen.disconnect();
  }, [ids, list, thumbs]);
  return thumbs;
}
