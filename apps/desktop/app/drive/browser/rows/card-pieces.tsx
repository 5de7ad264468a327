// The pictures that folder and page cards show.

import type { CSSProperties, ReactNode } from 'react';
import { Picture } from './row-pieces.tsx';
import './rows.css';

const MOST_PICTURES = 3;

/** A fan of up to three page pictures, the first in front. */
export function FolderStack({ pics }: { pics: readonly string[] }): ReactNode {
  const shown = pics.slice(0, MOST_PICTURES);
  return (
    <span className="dr-stack" data-cards={shown.length}>
      {shown.map((address, index) => (
        <span key={address} style={{ '--i': index, zIndex: MOST_PICTURES - index } as CSSProperties}>
          <Picture address={address} />
        </span>
      ))}
    </span>
  );
}

/** A drawn sheet of paper, for pages that have no picture yet. */
export function PageSheet(): ReactNode {
  return (
    <span className="dr-sheet" aria-hidden="true">
      <i />
      <i />
      <i />
      <i />
    </span>
  );
}
