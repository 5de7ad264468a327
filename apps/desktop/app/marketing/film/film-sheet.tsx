// The film about the program, over the page. It grows out of its thumbnail, and goes back there. The platform that plays it is
// framed only now that somebody wants to watch it.
import { X } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type Film, useBranding } from '../../core/account/branding.ts';
import { trackFeedSection } from '../../core/analytics/feed-sections.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { channelUrl, type FilmCut, filmEmbedUrl, formatFilmLength } from '../frame/film-pieces.ts';
import './film-sheet.css';
import { holdFocus } from './hold-focus.ts';
import { fromThumb } from './sheet-place.ts';
import { YouTubeGlyph } from './youtube-glyph.tsx';

const GROW_MS = 640;
const GROW_EASE = 'cubic-bezier(.16,1,.3,1)';
const SHRINK_MS = 380;

export interface FilmSheetProps {
  film: Film;
  thumb: RefObject<HTMLElement | null>;
  onClose(): void;
}

/**
 * The sheet's life has three parts: it grows from the thumbnail before the first paint, holds the
 * focus while it is open, and on closing shrinks back before it tells the parent. The parent must
 * keep it mounted until `onClose`, or the way back isn't seen.
 */
export default function FilmSheet({ film, thumb, onClose }: FilmSheetProps): ReactNode {
  const { t } = useTranslation();
  const { name } = useBranding();
  const sheet = useRef<HTMLDivElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  // Chosen once, when the sheet opens. There is no setter, because another cut would change the
  // address of the iframe and start the film anew when a phone is turned.
  const [cut] = useState<FilmCut>(() => (matchMedia('(orientation: portrait)').matches ? 'tall' : 'wide'));
  const [isClosing, setClosing] = useState(false);
  // A ref beside the state: it changes at once, so a second press before the next render is
  // caught, and the focus guard can read it. The state is there to draw `data-closing`.
  const closing = useRef(false);
  const title = t('feed.film.title', { brand: name });
  const address = filmEmbedUrl(film[cut]);
  // Without a channel, or with a name that `channelUrl` refuses, this is falsy and the link isn't
  // drawn.
  const channel = film.channel && channelUrl(film.channel);

  const close = (): void => {
    if (closing.current) return;
    closing.current = true;
    setClosing(true);
    trackFeedSection('film', 'click', 'close');
    const back = move(frame.current, thumb.current, SHRINK_MS, 'reverse');
    // `finished` rejects when an animation is cancelled, so both outcomes lead to `onClose`;
    // otherwise the sheet would stay. With no animation it closes at once.
    if (back) back.finished.then(onClose, onClose);
    else onClose();
  };
  // The focus effect below runs once and would keep the `close` of the first render, with its old
  // `onClose`. Through this ref it reaches the latest one.
  const latestClose = useRef(close);
  latestClose.current = close;

  // A layout effect, so the frame is measured and moved before the browser paints; in a plain
  // effect it could flash at full size first. `void` drops the animation, since an effect may
  // return nothing but a cleanup function.
  useLayoutEffect(() => void move(frame.current, thumb.current, GROW_MS, 'normal'), [thumb]);
  // What `holdFocus` answers is returned as the cleanup, so its listeners go when the sheet is
  // unmounted.
  useEffect(
    () =>
      holdFocus(sheet.current!, {
        // Found by its test id at the time of need. If that id is changed, stray focus is no
        // longer led back.
        closeButton: () => sheet.current!.querySelector('[data-testid="film-close"]'),
        isClosing: () => closing.current,
        close: () => latestClose.current(),
      }),
    [],
  );
  return (
    <div className="fi-veil" data-closing={isClosing || undefined}>
      <div
        ref={sheet}
        className="fi-sheet"
        role="dialog"
        aria-modal="true"
        aria-label={title}
        tabIndex={-1}
        data-cut={cut}
        data-testid="film-sheet"
      >
        <div ref={frame} className="fi-frame">
          {address && (
            <iframe
              src={address}
              title={title}
              allow="autoplay; fullscreen; encrypted-media; picture-in-picture"
              referrerPolicy="strict-origin-when-cross-origin"
            />
          )}
        </div>
        <div className="fi-foot">
          <span>{t('feed.film.length', { length: formatFilmLength(film.seconds) })}</span>
          {channel && (
            <a className="mk-link" href={channel} target="_blank" rel="noopener noreferrer">
              <YouTubeGlyph />
              {t('feed.film.more')}
            </a>
          )}
          <IconButton label={t('feed.film.close')} testId="film-close" onClick={close}>
            <X size={20} aria-hidden="true" />
          </IconButton>
        </div>
      </div>
    </div>
  );
}

/** Between the thumbnail and the sheet's own place. Null where nothing is to move. */
function move(
  frame: HTMLElement | null,
  thumb: HTMLElement | null,
  duration: number,
  direction: PlaybackDirection,
): Animation | null {
  if (!frame || !thumb || prefersReducedMotion()) return null;
  const place = fromThumb(frame.getBoundingClientRect(), thumb.getBoundingClientRect());
  if (!place) return null;
  // The easing is applied to progress that is already reversed. So `ease-in` on the way back
  // starts fast and slows down at the thumbnail.
  const easing = direction === 'normal' ? GROW_EASE : 'ease-in';
  // With `fill: 'both'` the last state is held: after the way back the frame stays on the
  // thumbnail until it is unmounted, rather than springing to full size for a moment.
  return frame.animate([{ transform: place }, { transform: 'none' }], {
    duration,
    easing,
    direction,
    fill: 'both',
  });
}
