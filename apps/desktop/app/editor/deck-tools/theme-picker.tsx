// The colours that a deck can take, each shown on the slide in hand. The page wears the one under the pointer; a click
// keeps it.

import { Check } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import type { HueRotation } from '#shared/page/hue-rotation.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { deckLook } from '../../page-copy/deck-look.ts';
import { landColours, recolourHtml } from '../../page-copy/deck-recolour.ts';
import { customScheme, type DeckScheme, deckSchemes } from '../../page-copy/deck-schemes.ts';
import { followColours } from '../../page-copy/land-frame-report.ts';
import { type PopupPoint, useClampedToViewport } from '../deck/clamped-popup.ts';
import { type ParsedDeck, parseDeck } from '../deck/parsed-deck.ts';
import { PopupLayer } from '../deck/rail-pieces.tsx';
import { useOutsidePress } from '../deck/slide-menu.tsx';
import { useShadowStyles } from '../deck/slide-styles.ts';
import { Thumb } from '../deck/slide-thumb.tsx';
import './theme-picker.css';

export interface ThemePickerProps {
  /** The page's text as the shell has it. */
  content: string;
  /** The page's address, for what it names by relative ones. */
  baseUrl: string;
  /** The slide on stage. */
  active: number;
  at: PopupPoint;
  /** Null shows the deck's own colours again. */
  onPreview(rot: HueRotation | null): void;
  onApply(rot: HueRotation): void;
  onClose(): void;
}

const TILE_WIDTH = 132;
/** The pointer often only passes over a tile. */
const PREVIEW_AFTER_MS = 90;

export function ThemePicker(props: ThemePickerProps): ReactNode {
  const { content, baseUrl, active, at, onApply, onClose } = props;
  const { t } = useTranslation();
  // State and not a ref: the hooks below have to run again once the element exists.
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  // Null until the popup has been measured. Until then it is rendered hidden at 0, 0, because it
  // needs a layout to have a size.
  const place = useClampedToViewport(at, frame);
  const deck = useMemo(() => parseDeck(content), [content]);
  const look = useMemo(() => deckLook(content), [content]);
  // Computed once for each look, so the tiles get the same rot objects on each render, and
  // usePreview can tell a repeat by identity.
  const schemes = useMemo(() => (look ? deckSchemes(look) : []), [look]);
  const [typed, setTyped] = useState('');
  // Null both when nothing has been typed and when customScheme makes nothing of the colour; the
  // hint about grey shows only in the second case.
  const custom = look && typed ? customScheme(look, typed) : null;
  const preview = usePreview(props.onPreview);
  useEffect(() => followColours(landColours), []);
  useOutsidePress(frame, onClose);

  const apply = ({ rot }: DeckScheme) => {
    // Has to come before onApply: a preview still waiting on its timer would otherwise arrive
    // after the choice, and closing the picker would take the colour back.
    preview.forget();
    if (rot) onApply(rot);
    // Without a typed colour the custom tile disappears, and the colour field shows the look's
    // primary again.
    setTyped('');
    // The chosen tile goes, and the keyboard must stay in the picker.
    frame?.querySelector<HTMLElement>('[aria-current]')?.focus();
  };
  // Draws the slide on stage, or the first one when active points past the parsed slides.
  const tile = (scheme: DeckScheme) => (
    <ThemeTile
      key={scheme.id}
      scheme={scheme}
      label={t(`deckTheme.${scheme.id}`)}
      deck={deck}
      slide={deck.slides[active] ?? deck.slides[0]}
      baseUrl={baseUrl}
      onShow={() => preview.show(scheme.rot)}
      onPick={() => apply(scheme)}
    />
  );
  return (
    <PopupLayer onClose={onClose}>
      <div
        ref={setFrame}
        className="dk-pop dt-themes"
        role="dialog"
        aria-label={t('deckTheme.title')}
        data-testid="theme-picker"
        style={{ ...(place ?? { left: 0, top: 0 }), visibility: place ? undefined : 'hidden' }}
        onMouseDown={(event) => event.stopPropagation()}
      >
        <h3>{t('deckTheme.title')}</h3>
        {look ? (
          <>
            <div className="dt-grid" onPointerLeave={() => preview.show(null)}>
              {schemes.map(tile)}
              {custom && tile(custom)}
            </div>
            <label className="dt-own">
              <input
                type="color"
                value={/^#[\da-f]{6}$/i.test(typed) ? typed : look.swatches.primary}
                onChange={(event) => {
                  // Read into a constant because typed only changes with the next render; the
                  // preview is worked out from the new colour directly. A colour that gives no
                  // scheme previews null, so the deck's own colours return.
                  const colour = event.target.value;
                  setTyped(colour);
                  preview.show(customScheme(look, colour)?.rot ?? null);
                }}
              />
              <span>{t('deckTheme.custom')}</span>
              {typed && !custom && <small role="status">{t('deckTheme.tooGrey')}</small>}
            </label>
          </>
        ) : (
          <p className="dt-none">{t('deckTheme.none')}</p>
        )}
      </div>
    </PopupLayer>
  );
}

interface ThemeTileProps {
  scheme: DeckScheme;
  label: string;
  deck: ParsedDeck;
  slide: Element | undefined;
  baseUrl: string;
  onShow(): void;
  onPick(): void;
}

function ThemeTile({ scheme, label, deck, slide, baseUrl, onShow, onPick }: ThemeTileProps): ReactNode {
  const { rot, id } = scheme;
  // Recolouring goes through the markup of the whole slide, so it is done again only when deck,
  // slide or rot changes, not on each hover.
  const shown = useMemo(() => {
    // Works on the element's markup and builds a new element from it, so the parsed deck that the
    // tiles share stays as it is.
    const turned = (el: Element) => inertTemplate(recolourHtml(el.outerHTML, rot)).content.firstElementChild!;
    return {
      ...deck,
      wrapper: deck.wrapper && turned(deck.wrapper),
      slides: slide ? [turned(slide)] : [],
      head: recolourHtml(deck.head, rot),
    };
  }, [deck, slide, rot]);
  // Taken from the recoloured head, so that the styles and the slide's own markup are turned
  // alike.
  const styles = useShadowStyles(shown.head);
  // Pointer moves repeat while over a tile, and show ignores the repeats. Touch is left out, and
  // focus counts only when it is visible, so a mouse click doesn't ask for a preview through its
  // focus.
  return (
    <button
      type="button"
      data-theme={id}
      aria-current={rot === null || undefined}
      onPointerMove={(event) => event.pointerType !== 'touch' && onShow()}
      onFocus={(event) => event.target.matches(':focus-visible') && onShow()}
      onClick={onPick}
    >
      <span className="dt-picture">
        <Thumb deck={shown} index={0} width={TILE_WIDTH} styles={styles} baseUrl={baseUrl} />
        {rot === null && <Check className="dk-look-check" size={14} aria-hidden="true" />}
      </span>
      <span className="dt-name">
        <i style={{ background: scheme.swatches.primary }} />
        {label}
      </span>
    </button>
  );
}

/** The page has its own colours back when the picker closes. */
function usePreview(onPreview: (rot: HueRotation | null) => void) {
  const timer = useRef(0);
  // Whether the page wears a preview now. It differs from wanted, which changes at once, while the
  // page follows after the delay.
  const isShown = useRef(false);
  const wanted = useRef<HueRotation | null>(null);
  const send = useRef(onPreview);
  // Refreshed on each render, so that show and the cleanup, both created once, still call the
  // latest onPreview.
  send.current = onPreview;
  const show = useCallback((rot: HueRotation | null) => {
    if (rot === wanted.current) return;
    wanted.current = rot;
    // Each new wish replaces the waiting one: crossing three tiles within 90 ms sends only the
    // last.
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => {
      // If the pointer has left before the first preview was sent, there is nothing to take back.
      if (!rot && !isShown.current) return;
      isShown.current = rot !== null;
      send.current(rot);
    }, PREVIEW_AFTER_MS);
  }, []);
  /** What was shown is kept now. */
  const forget = useCallback(() => {
    clearTimeout(timer.current);
    isShown.current = false;
    // Makes the picker forget the last tile, so hovering over it again counts as a new wish. The
    // show(null) from focusing the current tile then changes nothing.
    wanted.current = null;
  }, []);
  useEffect(
    () => () => {
      // The timer goes first, or it could still send a colour after the picker is gone.
      clearTimeout(timer.current);
      // After forget this is false, so an applied colour isn't undone on closing.
      if (isShown.current) send.current(null);
    },
    [],
  );
  return { show, forget };
}
