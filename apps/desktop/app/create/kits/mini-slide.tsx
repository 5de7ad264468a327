// A slide in the colours of a theme, as small as a picture or as a mark.
import type { CSSProperties, ReactNode } from 'react';
import './kits.css';

export interface SlideSwatches {
  surface: string;
  ink: string;
  primary: string;
  accent: string;
}

export interface MiniSlideProps {
  swatches: SlideSwatches;
  on?: boolean;
  size?: 'md' | 'sm';
}

/**
 * The small size keeps only the primary mark. A false `on` becomes undefined because React would
 * write it out as the text false, and a [data-on] selector would still match.
 */
export function MiniSlide({ swatches, on = false, size = 'md' }: MiniSlideProps): ReactNode {
  const { surface, ink, primary, accent } = swatches;
  // Custom properties inherit, so setting them on the outer span is enough for the marks inside.
  // CSSProperties has no keys for such names, hence the cast.
  const colours = { '--ms': surface, '--ms-ink': ink, '--ms-primary': primary, '--ms-accent': accent };
  return (
    <span
      className="kd-mini"
      data-size={size}
      data-on={on || undefined}
      style={colours as CSSProperties}
      aria-hidden="true"
    >
      {size === 'md' && (
        <>
          <i data-mark="title" />
          <i data-mark="subtitle" />
        </>
      )}
      <i data-mark="primary" />
      {size === 'md' && <i data-mark="accent" />}
    </span>
  );
}

export function CheckMark(): ReactNode {
  return (
    <span className="kd-check" aria-hidden="true">
      <CheckGlyph />
    </span>
  );
}

/**
 * Twenty units are drawn over 12 pixels, so the stroke of 2.6 comes out about 1.56 pixels thick,
 * in the text colour around it.
 */
export function CheckGlyph(): ReactNode {
  return (
    <svg
      viewBox="0 0 20 20"
      width="12"
      height="12"
      fill="none"
      stroke="currentColor"
      strokeWidth="2.6"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M4.5 10.5l3.7 3.7 7.3-8" />
    </svg>
  );
}
