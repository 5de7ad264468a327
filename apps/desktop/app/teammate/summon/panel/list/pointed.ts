import type { MouseEvent } from 'react';

/** For a row that is chosen by pointing at it. A list that moves under a mouse at rest chooses nothing. */
export function whenPointed(choose: () => void): (event: MouseEvent) => void {
  return ({ movementX, movementY }) => {
    if (movementX !== 0 || movementY !== 0) choose();
  };
}
