// The place in a chart that somebody looks at: the one under the pointer, or the one to which the arrow keys have gone.
import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { type Reading, readingText } from './readout.tsx';

interface Places {
  count: number;
  /** What the chart shows. */
  label: string;
  reading(index: number): Reading;
  /** By how far across and down the chart the pointer is, each from 0 to 1. Without it, the places stand side by side. */
  nearest?(across: number, down: number): number;
}

const STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 };

/** `placeProps` belong to the element in which the chart is drawn. Screen readers say the values of each place. */
export function usePlace({ count, label, reading, nearest }: Places) {
  const [chosen, setPlace] = useState<number | null>(null);
  const last = count - 1;
  const place = chosen === null || last < 0 ? null : Math.min(chosen, last);
  const point = ({ clientX, clientY, currentTarget }: PointerEvent): void => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    const [across, down] = [(clientX - left) / width, (clientY - top) / height];
    const found = nearest ? nearest(across, down) : Math.floor(across * count);
    setPlace(Math.max(0, Math.min(found, last)));
  };
  const press = (event: KeyboardEvent): void => {
    const from = place ?? last;
    const to = { Home: 0, End: last }[event.key] ?? from + (STEPS[event.key] ?? Number.NaN);
    if (event.key === 'Escape') setPlace(null);
    if (Number.isNaN(to)) return;
    event.preventDefault();
    setPlace(Math.max(0, Math.min(to, last)));
  };
  const now = place ?? last;
  const placeProps = {
    role: 'slider',
    tabIndex: 0,
    'aria-label': label,
    'aria-readonly': true,
    'aria-valuemin': 0,
    'aria-valuemax': Math.max(0, last),
    'aria-valuenow': Math.max(0, now),
    'aria-valuetext': last < 0 ? '' : readingText(reading(now)),
    onPointerDown: point,
    onPointerMove: point,
    // A finger that is lifted has left, too: what it has touched stays to be read.
    onPointerLeave: ({ pointerType }: PointerEvent) => pointerType === 'mouse' && setPlace(null),
    onFocus: () => setPlace((before) => before ?? last),
    onBlur: () => setPlace(null),
    onKeyDown: press,
  } as const;
  return { place, placeProps };
}
