// A one-line label that makes its text smaller until it fits, for narrow controls with translated words.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import './fit-label.css';

interface FitLabelProps {
  children: string;
  className?: string;
  /** The smallest size of the text, in pixels. What doesn't fit then ends in an ellipsis. */
  min?: number;
}

export function FitLabel({ children, className = '', min = 9.5 }: FitLabelProps): ReactNode {
  const label = useRef<HTMLSpanElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words and other classes have another width.
  useLayoutEffect(() => {
    let isShown = true;
    const fitNow = (): void => {
      if (isShown && label.current) shrinkToFit(label.current, min);
    };
    fitNow();
    void document.fonts?.ready.then(fitNow);
    return () => {
      isShown = false;
    };
  }, [children, min, className]);
  return (
    <span ref={label} className={`ds-fit ${className}`.trim()}>
      {children}
    </span>
  );
}

/** Begins anew from the size that the label's classes give it. */
function shrinkToFit(label: HTMLElement, min: number): void {
  label.style.fontSize = '';
  const { fontSize, paddingLeft, paddingRight } = getComputedStyle(label);
  const size = Number.parseFloat(fontSize) || 12;
  const room =
    label.clientWidth - (Number.parseFloat(paddingLeft) || 0) - (Number.parseFloat(paddingRight) || 0);
  const text = document.createRange();
  text.selectNodeContents(label);
  const { width } = text.getBoundingClientRect();
  if (room <= 0 || width <= room + 0.5) return;
  label.style.fontSize = `${Math.max(min, Math.floor(((size * room) / width) * 10) / 10)}px`;
}
