// One design, large, with everything that can be changed of it. A swipe or an arrow leads to the next.
import { ChevronLeft, ChevronRight, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type TouchEvent, useEffect, useRef } from 'react';
import type { DesignKit } from '#shared/service/designs.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { KitCrossfade } from '../kits/crossfade.tsx';
import { KitCustomize } from '../kits/kit-customize.tsx';
import './picker.css';
import type { ThemeChoices } from './theme-choices.ts';

/**
 * In CSS pixels. The finger has to go further than this: exactly 48 is still no swipe.
 */
const SWIPE = 48;

/** 1 leads to the next design, -1 to the one before; 0 is no swipe. */
export function swipeStep(from: { x: number; y: number } | null, to: { x: number; y: number }): -1 | 0 | 1 {
  if (!from) return 0;
  const [across, along] = [to.x - from.x, to.y - from.y];
  // A movement at least as long up or down as sideways is taken for scrolling: 49 across and 60
  // along gives 0.
  if (Math.abs(across) <= SWIPE || Math.abs(across) <= Math.abs(along)) return 0;
  // The page follows the finger, so a move to the left, such as -49, brings the next design.
  return across < 0 ? 1 : -1;
}

export interface PeekProps {
  kit: DesignKit;
  label: string;
  title: string;
  themes: ThemeChoices;
  layoutW: number | undefined;
  /** Absent when there is no other. */
  onStep?(step: -1 | 1): void;
  onClose(): void;
}

export function Peek({ kit, label, title, themes, layoutW, onStep, onClose }: PeekProps): ReactNode {
  const { t } = useTranslation();
  const panel = useRef<HTMLElement>(null);
  const touch = useRef<{ x: number; y: number } | null>(null);
  // Where it covers the others, the keyboard comes along.
  useEffect(() => {
    // `COVERS` is declared further down as a `const`; that works because effects run after the
    // whole module has been evaluated. On wider windows the focus stays on the tile that was
    // pressed.
    if (window.matchMedia(COVERS).matches) panel.current?.focus();
  }, []);
  const pointOf = ({ changedTouches }: TouchEvent) => {
    // When a finger is lifted it is no longer in `touches`, only in `changedTouches`, so this one
    // reading serves both the start and the end.
    const { clientX: x, clientY: y } = changedTouches[0]!;
    return { x, y };
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key] as -1 | 1 | undefined;
    // Keys that do nothing here go on untouched, and so do the arrows when there is no other
    // design to step to.
    if (event.key !== 'Escape' && !(step && onStep)) return;
    event.preventDefault();
    // Keeps the key from handlers further out, so that Escape closes the large view and is not
    // acted on a second time around it.
    event.stopPropagation();
    if (event.key === 'Escape') onClose();
    else onStep?.(step!);
  };
  return (
    <section
      ref={panel}
      className="tk-large"
      aria-label={label}
      tabIndex={-1}
      data-testid="template-kit-peek"
      onKeyDown={onKeyDown}
      onTouchStart={(event) => {
        touch.current = pointOf(event);
      }}
      onTouchEnd={(event) => {
        const step = swipeStep(touch.current, pointOf(event));
        // Each start serves one end. A later end without its own start meets null, which
        // `swipeStep` answers with 0.
        touch.current = null;
        if (step) onStep?.(step);
      }}
    >
      <header>
        <h3>{label}</h3>
        {onStep && (
          <>
            <IconButton label={t('templatePicker.before')} onClick={() => onStep(-1)}>
              <ChevronLeft size={18} aria-hidden="true" />
            </IconButton>
            <IconButton label={t('templatePicker.next')} onClick={() => onStep(1)}>
              <ChevronRight size={18} aria-hidden="true" />
            </IconButton>
          </>
        )}
        <IconButton label={t('templatePicker.back')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      <div className="tk-large-page">
        <KitCrossfade
          url={themes.previewOf(kit)}
          name={label}
          title={title}
          variant="page"
          layoutW={layoutW === undefined ? undefined : Math.max(layoutW, WHOLE_W)}
          eager
        />
      </div>
      {kit.theme && (
        <KitCustomize
          options={kit.theme}
          choice={themes.choices[kit.slug]}
          onChange={(choice, via) => themes.set(kit.slug, choice, via)}
        />
      )}
    </section>
  );
}

/** As in the styles. */
const COVERS = '(max-width: 900px)';
/** A whole document is shown as wide as its paper. */
const WHOLE_W = 816;
