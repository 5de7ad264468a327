// The choice of a layout for a new slide, each shown as a small drawing.
import type { CSSProperties, ReactNode, Ref } from 'react';
import type { SlideLayout } from '#shared/page/slide-operations.ts';
import { staggerStyle } from '../../core/kit/movement/entrance.ts';

export interface LayoutPickerProps {
  title: string;
  layouts: readonly SlideLayout[];
  labelOf(id: string): string;
  /** In which direction the deck is read: there, a slide begins on that side. */
  dir?: string | undefined;
  /** Where it stands. */
  style?: CSSProperties;
  /**
   * Gets the layout's id on a click. The picker doesn't close itself, so that is up to the caller.
   */
  onPick(id: string): void;
  ref?: Ref<HTMLDivElement>;
}

/**
 * A mouse press inside stops here, so React handlers of the elements around the picker don't get
 * it.
 */
export function LayoutPicker(props: LayoutPickerProps): ReactNode {
  const { title, layouts, labelOf, dir, style, onPick, ref } = props;
  return (
    <div
      ref={ref}
      className="dk-pop dk-layouts"
      role="dialog"
      aria-label={title}
      data-testid="layout-picker"
      style={style}
      onMouseDown={(event) => event.stopPropagation()}
    >
      <h3>{title}</h3>
      <div className="dk-layout-grid" data-dir={dir}>
        {layouts.map(({ id }, index) => (
          <button
            key={id}
            type="button"
            data-layout={id}
            style={staggerStyle(index)}
            onClick={() => onPick(id)}
          >
            <Wire id={id} />
            <span>{labelOf(id)}</span>
          </button>
        ))}
      </div>
    </div>
  );
}

type Tone = 'ink' | 'soft' | 'faint';
/**
 * Measured in the units of the drawing's view box, 100 wide and 62.5 high. Without a radius the
 * corners get 1.6; a 0 is kept, since a default replaces only undefined.
 */
type Rectangle = [x: number, y: number, width: number, height: number, tone: Tone, radius?: number];

/**
 * Keyed by layout id. Later rectangles are painted over earlier ones, so in `two-content` the
 * panels come before the lines that lie on them. No two rectangles of one drawing may share both x
 * and y, because that pair is their React key. The panel of `picture` runs to the edges: 50 + 50 =
 * 100, and its height is the full 62.5.
 */
const WIRES: Record<string, Rectangle[]> = {
  title: [
    [22, 22, 56, 7, 'ink'],
    [32, 34, 36, 3.5, 'soft'],
  ],
  section: [
    [10, 26, 6, 10, 'ink', 1],
    [20, 25, 50, 6.5, 'ink'],
    [20, 35, 30, 3, 'soft'],
  ],
  'two-content': [
    [10, 9, 44, 5, 'ink'],
    [10, 19, 38, 32, 'faint', 3],
    [52, 19, 38, 32, 'faint', 3],
    [14, 24, 24, 2.5, 'soft'],
    [56, 24, 24, 2.5, 'soft'],
  ],
  'title-body': [
    [10, 10, 48, 5.5, 'ink'],
    [10, 22, 70, 3, 'soft'],
    [10, 29, 62, 3, 'soft'],
    [10, 36, 66, 3, 'soft'],
    [10, 43, 44, 3, 'soft'],
  ],
  picture: [
    [10, 10, 30, 5.5, 'ink'],
    [10, 24, 30, 3, 'soft'],
    [10, 31, 24, 3, 'soft'],
    [50, 0, 50, 62.5, 'faint', 0],
  ],
  number: [
    [10, 15, 40, 19, 'ink', 3],
    [10, 42, 46, 3, 'soft'],
  ],
  quote: [
    [14, 13, 4, 6, 'ink', 1],
    [20, 13, 4, 6, 'ink', 1],
    [14, 25, 66, 5, 'soft'],
    [14, 34, 50, 5, 'soft'],
    [14, 47, 22, 2.5, 'faint'],
  ],
};

/**
 * Drawn for a layout without an entry above, so a new layout shows something before it has its own
 * drawing.
 */
const ANY_OTHER: Rectangle[] = [
  [10, 10, 48, 5.5, 'ink'],
  [10, 22, 80, 28, 'faint', 3],
];

export function Wire({ id }: { id: string }): ReactNode {
  // A plain lookup would also find inherited members: the id `constructor` would give a function,
  // and `map` would then throw.
  const rectangles = Object.hasOwn(WIRES, id) ? WIRES[id]! : ANY_OTHER;
  return (
    <svg className="dk-wire" viewBox="0 0 100 62.5" aria-hidden="true">
      {rectangles.map(([x, y, width, height, tone, radius = 1.6]) => (
        <rect key={`${x} ${y}`} x={x} y={y} width={width} height={height} rx={radius} data-tone={tone} />
      ))}
    </svg>
  );
}
