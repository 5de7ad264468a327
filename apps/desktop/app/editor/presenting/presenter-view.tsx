// What the speaker sees: the slide on screen, the one that comes, the notes, and how long it has been.
import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { partsAt } from '#shared/motion/dom/away-parts.ts';
import { MOTION_ATTR } from '#shared/motion/steps.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { notesOfSlides } from '#shared/page/speaker-notes.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { parseDeck } from '../deck/parsed-deck.ts';
import { useShadowStyles } from '../deck/slide-styles.ts';
import { drawSlide } from '../deck/slide-thumb.tsx';
import { onFrameReport } from '../reports/frame-reports.ts';
import { deckKeyAction } from './deck-keys.ts';
import { formatElapsed } from './elapsed-time.ts';
import { PRESENTER_CSS } from './presenter-look.ts';
import {
  findPreviewFrame,
  forwardKeyToDeck,
  goToDeckSlide,
  positionIn,
  readDeckPosition,
  stepDeck,
} from './preview-deck.ts';

export interface PresenterViewProps {
  /** Null: the browser refused to open one. */
  window: Window | null;
  content: string;
  styles: string;
  baseUrl: string;
  onClose(): void;
}

const POLL_MS = 400;

/**
 * Draws the desk through a portal, so it stays part of the shell's React tree while its elements
 * stand in the other window. Without a window the effect shows a warning and calls `onClose`; a
 * window that has closed draws nothing.
 */
export function PresenterView(props: PresenterViewProps): ReactNode {
  const { window: view, onClose } = props;
  const { t } = useTranslation();
  const refused = t('presenter.refused');
  useEffect(() => {
    if (view) return;
    showToast(refused, { kind: 'warning' });
    onClose();
  }, [view, refused, onClose]);
  return view && !view.closed ? createPortal(<Desk {...props} view={view} />, view.document.body) : null;
}

function Desk({ view, content, styles, baseUrl, onClose }: PresenterViewProps & { view: Window }): ReactNode {
  const { t, locale } = useTranslation();
  const deck = useMemo(() => parseDeck(content), [content]);
  // Slides marked to be skipped are left out, and places and notes count only the rest. If all are
  // marked, all are kept. The memo matters: the clock renders the desk twice a second, and a new
  // object each time would redraw both slides.
  const shown = useMemo(() => {
    const open = deck.slides.filter((slide) => !slide.hasAttribute(SKIP_ATTR));
    return { ...deck, slides: open.length ? open : deck.slides };
  }, [deck]);
  const notes = useMemo(() => notesOfSlides(shown.slides), [shown]);
  const sheets = useShadowStyles(styles);
  const { index, away } = useDeckPlace();
  const elapsed = useElapsed();

  // Runs again when the language changes, so the clean-up takes back the style element and both
  // listeners; otherwise they would pile up.
  useEffect(() => {
    const doc = view.document;
    doc.title = t('presenter.title');
    doc.documentElement.lang = locale;
    const look = doc.createElement('style');
    look.textContent = PRESENTER_CSS;
    doc.head.append(look);
    const press = (event: KeyboardEvent) => {
      const mod = event.ctrlKey || event.metaKey || event.altKey;
      // Comes before the check for the select, so Escape closes the window from there too.
      if (event.key === 'Escape') return onClose();
      // An element of another window is no `Element` of this one. Clickers send the keys that turn pages.
      const isChoosing = (event.target as Element).localName === 'select' && !event.key.startsWith('Page');
      if (isChoosing) return;
      // The action only decides whether the key counts. The key itself is forwarded, along with
      // Shift, which turns a space into a step back.
      if (!deckKeyAction(event.key, { mod, shift: event.shiftKey })) return;
      event.preventDefault();
      forwardKeyToDeck(findPreviewFrame(), event.key, event.shiftKey);
    };
    doc.addEventListener('keydown', press);
    // Closing the window by its own controls reaches the shell this way.
    view.addEventListener('pagehide', onClose);
    return () => {
      look.remove();
      doc.removeEventListener('keydown', press);
      view.removeEventListener('pagehide', onClose);
    };
  }, [view, t, locale, onClose]);

  const count = shown.slides.length;
  const slide = (at: number, without: readonly number[] = []) => (
    <Slide deck={shown} index={at} away={without} styles={sheets} baseUrl={baseUrl} />
  );
  /** Of the slide itself. */
  const hasSteps = shown.slides[index]?.querySelector(`[${MOTION_ATTR}]`) != null;
  // Only asks the deck to move. The desk follows once `useDeckPlace` hears of the new place.
  const step = (by: number) => stepDeck(findPreviewFrame(), by);
  return (
    <main className="ps-desk">
      <header>
        <time>{formatElapsed(elapsed)}</time>
        <select
          aria-label={t('presenter.go')}
          value={index}
          onChange={({ currentTarget }) => {
            goToDeckSlide(findPreviewFrame(), Number(currentTarget.value));
            // The keys turn the slides again.
            currentTarget.blur();
          }}
        >
          {shown.slides.map((each, at) => (
            <option key={at} value={at}>
              {[t('presenter.place', { slide: at + 1, count }), headingOf(each)].filter(Boolean).join(' · ')}
            </option>
          ))}
        </select>
        <button type="button" onClick={onClose} aria-label={t('presenter.close')} title={t('presenter.close')}>
          <X size={18} />
        </button>
      </header>
      <section className="ps-now" aria-label={t('presenter.now')}>
        {slide(index, away)}
      </section>
      <section className="ps-next" aria-label={t('presenter.next')}>
        <h2>{t('presenter.next')}</h2>
        {index + 1 < count ? slide(index + 1) : <p className="ps-end">{t('presenter.end')}</p>}
      </section>
      <section className="ps-notes" aria-label={t('presenter.notes')}>
        <h2>{t('presenter.notes')}</h2>
        <p data-empty={!notes[index] || undefined}>{notes[index] || t('presenter.noNotes')}</p>
      </section>
      <footer>
        <button type="button" disabled={index === 0 && !hasSteps} onClick={() => step(-1)}>
          <ChevronLeft size={18} aria-hidden="true" />
          {t('presenter.back')}
        </button>
        <button type="button" disabled={index >= count - 1 && !hasSteps} onClick={() => step(1)}>
          {t('presenter.on')}
          <ChevronRight size={18} aria-hidden="true" />
        </button>
      </footer>
    </main>
  );
}

/**
 * The first heading in document order, whatever its level, cut to 60 characters. Without one the
 * text is empty, and the option shows only the place.
 */
function headingOf(slide: Element): string {
  return oneLine(slide.querySelector('h1, h2, h3')?.textContent ?? '').slice(0, 60);
}

function Slide(props: {
  deck: ReturnType<typeof parseDeck>;
  index: number;
  /** The parts that the audience doesn't see yet, or any more. */
  away: readonly number[];
  styles: string;
  baseUrl: string;
}): ReactNode {
  const { deck, index, styles, baseUrl } = props;
  // Joined to a text because the effect compares its dependencies by identity: a fresh array with
  // the same numbers would redraw the slide on each render.
  const away = props.away.join();
  const host = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const at = host.current!;
    const slide = deck.slides[index];
    // An element can be given a shadow root only once, and this effect runs again for each change,
    // so the first root is kept.
    const root = at.shadowRoot ?? at.attachShadow({ mode: 'open' });
    if (slide) drawSlide(root, deck, withFaded(slide, away), styles, baseUrl);
    // The observer is taken from the window in which the slide stands, not from the shell's.
    const view = at.ownerDocument.defaultView!;
    // Slides are laid out 1280 wide: a place 640 wide gives a scale of 0.5.
    const sizes = new (view as Window & typeof globalThis).ResizeObserver(() =>
      at.style.setProperty('--lx-slide-scale', String(at.clientWidth / 1280)),
    );
    sizes.observe(at);
    return () => sizes.disconnect();
  }, [deck, index, away, styles, baseUrl]);
  return (
    <div className="ps-place" inert>
      <div ref={host} className="ps-slide" />
    </div>
  );
}

function withFaded(slide: Element, away: string): Element {
  // Needed for more than speed: splitting an empty text gives one empty piece, which `Number`
  // turns into 0, and part 0 would be faded.
  if (!away) return slide;
  // The parsed deck is shared by both slides on the desk, so the fading is done on a copy.
  const copy = slide.cloneNode(true) as Element;
  for (const part of partsAt(copy, away.split(',').map(Number)))
    part.style.setProperty('opacity', '0.25', 'important');
  return copy;
}

/** The slide that the audience sees, and what it isn't showing. */
function useDeckPlace(): { index: number; away: readonly number[] } {
  const [place, setPlace] = useState<{ index: number; away: readonly number[] }>({ index: 0, away: [] });
  useEffect(() => {
    let isOver = false;
    const take = (position: { index: number } | null, away?: readonly number[]) => {
      // An answer may still arrive after the clean-up, as a promise can't be called off.
      if (!position || isOver) return;
      const { index } = position;
      // A poll knows the slide but not its parts. From slide 2 with part 4 away, a poll of 2
      // changes nothing, while a poll of 3 gives slide 3 with nothing away. A report that brings
      // its own list replaces the old one, even when that list is empty.
      setPlace((now) => (index === now.index && !away ? now : { index, away: away ?? [] }));
    };
    const read = () => void readDeckPosition(findPreviewFrame()).then((position) => take(position));
    const end = onFrameReport('deck:counter', ({ text, away }) => take(positionIn(text), away));
    // Asks at once, so that the desk doesn't show the first slide until the first tick.
    read();
    const timer = setInterval(read, POLL_MS);
    return () => {
      isOver = true;
      end();
      clearInterval(timer);
    };
  }, []);
  return place;
}

function useElapsed(): number {
  const begun = useRef(Date.now());
  const [elapsed, setElapsed] = useState(0);
  useEffect(() => {
    // Measured from the start instead of adding up ticks, so late or missed ticks don't put the
    // clock behind.
    const timer = setInterval(() => setElapsed(Date.now() - begun.current), 500);
    return () => clearInterval(timer);
  }, []);
  return elapsed;
}
