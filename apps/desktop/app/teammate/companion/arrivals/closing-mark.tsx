// The product's mark, whose halves meet when a file has come.
import { type ReactNode, useEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { BRAND } from '../../brand-mark.ts';
import './arrivals.css';

export interface HalfwayMarkProps {
  size?: number;
  /** "current" takes the colour of the words around it. */
  tone?: 'current' | 'ink' | 'paper';
  state?: 'apart' | 'whole';
  /** "complete" closes it. */
  play?: 'complete' | null;
  /** In the product's own colour, while it closes. */
  flash?: boolean;
  onDone?(): void;
  /** Its name; without one it only accompanies words. */
  label?: string;
}

const TONES = { current: 'currentColor', ink: BRAND.ink, paper: BRAND.paper } as const;
const CLOSING_MS = 1900;

export function HalfwayMark(props: HalfwayMarkProps): ReactNode {
  const { size = 20, tone = 'current', state = 'apart', play, flash = true, onDone, label } = props;
  const done = useRef(onDone);
  done.current = onDone;
  const closes = play === 'complete';
  useEffect(() => {
    if (!closes) return;
    const end = (): void => done.current?.();
    if (prefersReducedMotion()) return end();
    const timer = setTimeout(end, CLOSING_MS);
    return () => clearTimeout(timer);
  }, [closes]);
  const named = label ? ({ role: 'img', 'aria-label': label } as const) : { 'aria-hidden': true };
  const halves = (
    <>
      <path d={BRAND.mine} />
      <path className="tw-theirs" d={BRAND.theirs} />
    </>
  );
  return (
    <svg
      className="tw-mark"
      data-testid="halfway-mark"
      data-brand="halfway"
      data-state={state === 'whole' || closes ? 'whole' : 'apart'}
      data-play={closes || undefined}
      width={size}
      height={size}
      viewBox={BRAND.view}
      {...named}
    >
      <g fill={TONES[tone]}>{halves}</g>
      {flash && (
        <g className="tw-flash" fill={BRAND.teal}>
          {halves}
        </g>
      )}
    </svg>
  );
}
