// Small drawings of the intro's scenes.
import { ChartColumn, CircleQuestionMark, Film, Image, Search, Table2, Video } from 'lucide-react';
import { type ComponentType, type ReactNode, useId } from 'react';
import type { RowIcon } from './words.ts';

/**
 * The Record type asks for an entry for every RowIcon, so a new one without a drawing here doesn't
 * compile.
 */
const KINDS: Record<RowIcon, ComponentType> = {
  image: Image,
  photo: Search,
  chart: ChartColumn,
  table: Table2,
  video: Video,
  film: Film,
  quiz: CircleQuestionMark,
};

export function KindIcon({ icon }: { icon: RowIcon }): ReactNode {
  // The capital letter matters: JSX takes a lowercase name for an HTML tag and not for the
  // component in the variable.
  const Icon = KINDS[icon];
  return <Icon aria-hidden="true" />;
}

/** Draws itself once `on` is set. */
export function Check({ on }: { on: boolean }): ReactNode {
  // With pathLength 1 the whole stroke counts as one unit, so a dash offset from 1 to 0 draws it
  // without knowing its real length.
  return (
    <Strokes className="ei-check" isOn={on}>
      <path d="M5 12.5l4.5 4.5L19 7.5" pathLength={1} />
    </Strokes>
  );
}

export function Pencil(): ReactNode {
  return (
    <Strokes>
      <path d="M4.5 19.5l1-4L16 5a2.1 2.1 0 0 1 3 3L8.5 18.5zM14 7l3 3" />
    </Strokes>
  );
}

export function Marquee(): ReactNode {
  return (
    <Strokes>
      <rect x="4" y="4" width="16" height="16" rx="3.5" strokeDasharray="3.6 3" />
    </Strokes>
  );
}

/**
 * Passes no isOn, so unlike Check it carries no data-on.
 */
export function TickMark(): ReactNode {
  return (
    <Strokes className="ei-tick">
      <path d="M6 12.5l4 4 8-9" />
    </Strokes>
  );
}

/** Two stars; the small one twinkles. */
export function MagicIcon(): ReactNode {
  // A gradient is found by its id in the whole document, so each star drawing needs an id of its
  // own; with a shared one, a second icon would take its colours from the first.
  const id = useId();
  return (
    <svg className="ei-magic" viewBox="0 0 24 24" aria-hidden="true">
      <linearGradient id={id} x1="0" y1="0" x2="1" y2="1">
        <stop offset="0" stopColor="var(--ds-accent)" />
        <stop offset="1" stopColor="var(--ds-warn)" />
      </linearGradient>
      <path fill={`url(#${id})`} d="M10 4l2 6 6 2-6 2-2 6-2-6-6-2 6-2z" />
      <path fill={`url(#${id})`} d="M19 2l.9 2.6 2.6.9-2.6.9L19 9l-.9-2.6-2.6-.9 2.6-.9z" />
    </svg>
  );
}

/**
 * Colour comes from the text around it through currentColor. An isOn of false or undefined leaves
 * data-on out altogether, so styles can ask for the bare attribute.
 */
function Strokes(props: { className?: string; isOn?: boolean; children: ReactNode }): ReactNode {
  return (
    <svg
      className={props.className}
      data-on={props.isOn || undefined}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {props.children}
    </svg>
  );
}
