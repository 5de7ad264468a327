// The place of the selected element among those that it can cover, and the ways to change it.
import type { ReactNode } from 'react';
import { CANVAS_COMMANDS, type ZOrderMove, type ZOrderState } from '#shared/frame/canvas-commands.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { BarMenu, BarMenuItem } from '../bar/bar-menu.tsx';

const DARK = '#111113';
const EDGE = '#b5b5bb';

/** Up to four sheets in a stack, the element's own in ink. */
export function LayerStack({ index, count }: ZOrderState): ReactNode {
  // At least one sheet is drawn, even for a count of 0.
  const shown = Math.max(1, Math.min(count, 4));
  // Beyond four elements the place is scaled to the four sheets: index 5 of 10 gives 5 / 9 * 3,
  // rounded to 2, the third sheet from below. Index 0 is the lowest.
  const own = count <= 4 ? index : Math.round((index / (count - 1)) * 3);
  // Keeps the stack centred on height 13: four sheets start at 20, 14, 8 and 2, a single one at
  // 11.
  const bottom = 13 + (shown - 1) * 3 - 2;
  return (
    <svg width={30} height={26} viewBox="0 0 30 26" aria-hidden="true">
      {Array.from({ length: shown }, (_, at) => (
        <rect
          key={at}
          x={5.5 - at}
          y={bottom - at * 6}
          width={22}
          height={4}
          rx={1.6}
          fill={at === own ? DARK : '#ffffff'}
          stroke={at === own ? DARK : EDGE}
        />
      ))}
    </svg>
  );
}

const MOVES: readonly ZOrderMove[] = ['front', 'forward', 'backward', 'back'];
const TEXT: Record<ZOrderMove, string> = {
  front: 'menus.toFront',
  forward: 'menus.forward',
  backward: 'menus.backward',
  back: 'menus.toBack',
};

export function LayerMenu({
  place,
  act,
}: {
  place: ZOrderState | null;
  act(command: CommandName, value: string): void;
}) {
  const { t } = useTranslation();
  const { index = 0, count = 2 } = place ?? {};
  // A move is off when the element is already at that end: with index 2 of 3, `front` and
  // `forward` are disabled. If the place isn't known, each move stays open, and the page has to
  // deal with one that changes nothing.
  const isAtEnd = (move: ZOrderMove) =>
    place !== null && (move === 'front' || move === 'forward' ? index >= count - 1 : index <= 0);
  return (
    <BarMenu>
      {MOVES.map((move) => (
        <BarMenuItem
          key={move}
          label={t(TEXT[move])}
          disabled={isAtEnd(move)}
          testId={`layer-${move}`}
          onClick={() => act(CANVAS_COMMANDS.zOrder, move)}
        />
      ))}
    </BarMenu>
  );
}
