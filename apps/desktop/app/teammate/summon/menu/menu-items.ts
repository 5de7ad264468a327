// What can be done with found files, as the rows of a menu.

export type ResultAct = 'open' | 'openWith' | 'reveal' | 'quickLook' | 'copy' | 'sendTo';

export interface ResultMenuItem {
  id: ResultAct;
  on: true;
  /** A line stands before it. */
  sep: boolean;
}

export interface ResultMenuCaps {
  openWith?: boolean;
  copy?: boolean;
  send?: boolean;
}

/** `n`: how many files it is for. */
export function resultMenu(n: number, { openWith, copy, send }: ResultMenuCaps): ResultMenuItem[] {
  const isOne = n === 1;
  const items: [id: ResultAct, isThere: boolean | undefined, sep: boolean][] = [
    ['open', true, false],
    ['openWith', isOne && openWith, false],
    ['reveal', true, true],
    ['quickLook', isOne, false],
    ['copy', copy, true],
    ['sendTo', isOne && send, !copy],
  ];
  return items.flatMap(([id, isThere, sep]) => (isThere ? [{ id, on: true, sep }] : []));
}
