// What lies over a deck while it is presented: the drawing tools, the way to the speaker's own window, and the way out.
import { MonitorUp, X } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { writeDeckSlideParam } from '../../../core/address/page-address.ts';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { holdFocusSurface } from '../../../create/tray/modal-watch.ts';
import { DrawnOver } from '../../../editor/annotation/drawn-over.tsx';
import type { Ink } from '../../../editor/annotation/ink.ts';
import { parseDeck } from '../../../editor/deck/parsed-deck.ts';
import { previewAddress } from '../../../editor/frame/frame-address.ts';
import { deckKeyAction, isTypingTarget } from '../../../editor/presenting/deck-keys.ts';
import { usePresentFocus } from '../../../editor/presenting/present-focus.ts';
import { usePresenterView } from '../../../editor/presenting/presenter-window.tsx';
import { findPreviewFrame, forwardKeyToDeck } from '../../../editor/presenting/preview-deck.ts';
import { useDeckPreviewPlace } from '../../../editor/presenting/preview-place.ts';
import { editorSlideNumber } from '../../../editor/preview/presented-slide.ts';
import { place } from '../../place/place.ts';
import { openFileText } from '../open-file.ts';
import { closeFullscreenPreview, stopPresenting } from '../preview/preview-mode.ts';
import './presented-deck.css';

/** Stands beside the page of every deck, so that it sees a preview end. */
export function PresentedDeck({ filePath }: { filePath: string }): ReactNode {
  // Three separate states of the window: a preview, a presentation, and a preview that fills the
  // window. The keys follow the last, the tools only the presentation.
  const previewing = useStore(place, (now) => now.previewMode);
  const isPresented = useStore(place, (now) => now.presentMode);
  const isAlone = useStore(place, (now) => now.fullscreenPreview);
  // Counts from 1, in the numbers of the presentation and not those of the editor.
  const [slide, setSlide] = useState(1);
  // Turns a number of the presentation into the editor's, by the file's text, and keeps that in
  // the address. The first slide is written as null.
  const note = (presented: number) => {
    const number = editorSlideNumber(openFileText(), presented);
    writeDeckSlideParam(number > 1 ? number : null);
  };
  useDeckPreviewPlace({
    previewing,
    isDeck: true,
    writeSlide(presented) {
      // Both numbers are needed: the presented one tells the tools whose drawing to show, the
      // editor's one goes into the address.
      setSlide(presented);
      note(presented);
    },
    onReturnToEditing(index) {
      // The index counts from 0, so 2 is noted as slide 3. With null there is no place to note,
      // and the address stays as it is.
      if (index !== null) note(index + 1);
    },
  });
  // The installer answers with its own removal, which React calls when the window is no longer
  // filled or the component goes.
  useEffect(() => (isAlone ? installDeckKeys() : undefined), [isAlone]);
  usePresentFocus(isPresented);
  // The drawings live in the state of the tools, so they are gone once these are unmounted.
  return isPresented ? <Tools filePath={filePath} slide={slide} /> : null;
}

/**
 * One shared value, so that a slide without drawings gets the same empty ink at each render and
 * not a new array.
 */
const NO_INK: Ink = [];

function Tools({ filePath, slide }: { filePath: string; slide: number }): ReactNode {
  const { t } = useTranslation();
  /** By slide: what is drawn on one stays there until the presentation ends. */
  const [inks, setInks] = useState<Readonly<Record<number, Ink>>>({});
  const ink = inks[slide] ?? NO_INK;
  // Builds on the newest state, so that a stroke on one slide keeps the drawings of the others.
  const setInk = (next: Ink) => setInks((now) => ({ ...now, [slide]: next }));
  // Read once, at mount. The speaker's window keeps this text for the whole presentation.
  const content = useMemo(openFileText, []);
  const presenter = usePresenterView({
    active: true,
    content,
    styles: useMemo(() => parseDeck(content).head, [content]),
    baseUrl: new URL(previewAddress(filePath, true), location.href).href,
  });
  // Passed as the effect itself: it runs at mount, and a function that it returns is called at
  // unmount.
  useEffect(holdFocusSurface, []);
  // Browsers take the full screen away when another window opens.
  useEffect(() => (presenter.isOpen ? undefined : endWithFullScreen()), [presenter.isOpen]);

  return (
    <>
      <DrawnOver className="pd-bar" ink={ink} onInkChange={setInk}>
        <span className="pd-line" />
        <div className="an-tools">
          <button
            type="button"
            aria-pressed={presenter.isOpen}
            aria-label={t('presenter.title')}
            title={t('presenter.title')}
            onClick={presenter.toggle}
          >
            <MonitorUp size={18} aria-hidden="true" />
          </button>
          <button
            type="button"
            aria-label={t('presenter.leave')}
            title={t('presenter.leave')}
            onClick={closeFullscreenPreview}
          >
            <X size={18} aria-hidden="true" />
          </button>
        </div>
      </DrawnOver>
      {presenter.node}
    </>
  );
}

/** Keys that are pressed in the shell turn the slides, too. */
function installDeckKeys(): () => void {
  const press = (event: KeyboardEvent) => {
    // A key that something else has used, or that belongs to an open dialog, must not turn a slide
    // or end the presentation as well.
    if (event.defaultPrevented || isDialogOpen()) return;
    // Comes before the check for typing, so that Escape ends a presentation from within a text
    // field, too. In a preview that isn't presented it goes on to the checks below.
    if (event.key === 'Escape' && place.get().presentMode) {
      event.preventDefault();
      stopPresenting();
      return;
    }
    const mod = event.ctrlKey || event.metaKey || event.altKey;
    // The action is asked for only to learn whether the key means anything to a deck. What is sent
    // on is the key itself.
    if (isTypingTarget(event.target) || !deckKeyAction(event.key, { mod, shift: event.shiftKey })) return;
    // The space bar presses the button that has the focus.
    if (event.key === ' ' && event.target instanceof Element && event.target.closest('button')) return;
    // Held back only now that the key is known to be the deck's. Other keys keep their usual
    // effect in the shell.
    event.preventDefault();
    forwardKeyToDeck(findPreviewFrame(), event.key, event.shiftKey);
  };
  // Listens on the window while the event bubbles, so controls nearer to the focus come first and
  // can claim a key.
  window.addEventListener('keydown', press);
  return () => window.removeEventListener('keydown', press);
}

/** Whoever leaves the full screen, by the browser's own key, has ended the presentation. */
function endWithFullScreen(): () => void {
  const leave = () => {
    // The same event comes when the full screen begins. Only a document without a full-screen
    // element has left it.
    if (!document.fullscreenElement) stopPresenting();
  };
  document.addEventListener('fullscreenchange', leave);
  return () => document.removeEventListener('fullscreenchange', leave);
}
