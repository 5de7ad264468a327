// The way to the film: its picture on the public home. There is none where the service names no film.
import { Play } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useBranding } from '../../core/account/branding.ts';
import { trackFeedSection, useFeedSectionView } from '../../core/analytics/feed-sections.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { formatFilmLength } from '../frame/film-pieces.ts';
import './film-door.css';

/**
 * A dynamic import, so the sheet's code is a chunk of its own, and it is rendered only once
 * `isOpen` is true.
 */
const FilmSheet = lazyNamed(() => import('./film-sheet.tsx'), 'default');

export function FilmDoor(): ReactNode {
  const { t } = useTranslation();
  const { film, name } = useBranding();
  const [isOpen, setOpen] = useState(false);
  const section = useRef<HTMLElement>(null);
  const thumb = useRef<HTMLButtonElement>(null);
  useFeedSectionView(section, 'film', 'thumb');
  // This return must stay below the hooks: the film can arrive with a later branding, and React
  // needs the same hooks in the same order on each render.
  if (!film) return null;
  const close = (): void => {
    setOpen(false);
    // The sheet is still mounted here, as the state change is rendered later. Its focus guard lets
    // the focus out because its closing flag was set before this is called. Without
    // `preventScroll` the page could jump to the picture.
    thumb.current?.focus({ preventScroll: true });
  };
  return (
    <section ref={section} className="fm-door">
      <h2 className="mk-heading">{t('feed.film.title', { brand: name })}</h2>
      <button
        ref={thumb}
        type="button"
        className="fm-thumb"
        aria-label={`${t('feed.film.watch')}, ${formatFilmLength(film.seconds)}`}
        data-testid="film-thumb"
        onClick={() => {
          // Counted before the sheet opens, as a play from the thumbnail; the sheet itself counts
          // its closing.
          trackFeedSection('film', 'play', 'thumb');
          setOpen(true);
        }}
      >
        <img
          src="/showcase/film/wide-640.webp"
          srcSet="/showcase/film/wide-640.webp 640w, /showcase/film/wide-1280.webp 1280w"
          sizes="(max-width: 720px) 100vw, 640px"
          width="640"
          height="360"
          loading="lazy"
          alt=""
        />
        <span className="fm-play">
          <Play size={28} fill="currentColor" aria-hidden="true" />
        </span>
        <span className="fm-length">{formatFilmLength(film.seconds)}</span>
      </button>
      {isOpen && <FilmSheet film={film} thumb={thumb} onClose={close} />}
    </section>
  );
}
