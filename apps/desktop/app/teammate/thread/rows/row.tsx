// The frame of a thread's rows. They stand on the person's own side, on the other one, or in the middle.
import type { CSSProperties, ReactNode } from 'react';
import type { ThreadEnv } from '../thread-env.ts';
import '../docks/pieces/docks.css';
import './rows.css';

/** What the component of a row is given. */
export interface RowProps<Item> {
  item: Item;
  env: ThreadEnv;
  /** Its place among the rows that come in now; absent for one that stands already. */
  live?: number;
}

export interface RowFrame {
  /** The item's key. */
  k: string;
  side: 'mine' | 'theirs' | 'middle';
  live?: number;
  testId?: string;
  children: ReactNode;
  /** For styles and tests. */
  data?: Record<`data-${string}`, string | true | undefined>;
}

export function Row({ k, side, live, testId, children, data }: RowFrame): ReactNode {
  return (
    <div
      className="tt-row"
      data-k={k}
      data-side={side}
      data-live={live === undefined ? undefined : true}
      data-testid={testId}
      style={live === undefined ? undefined : ({ '--tt-order': live } as CSSProperties)}
      {...data}
    >
      {children}
    </div>
  );
}
