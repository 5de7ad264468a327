// Stack: a page slides to and fro over a pile, and drops at a press. What hangs over is cut off, and the next page is no
// wider than what is left.
import { drawFigure, drawGround, drawSky, FIGURE_RISE, inked } from './doodles.ts';
import { GROUND, HEIGHT, type Round, type WaitGame, WIDTH } from './wait-game.ts';

/**
 * `x` is the left edge.
 */
interface Sheet {
  x: number;
  width: number;
}

export interface StackRound extends Round {
  pile: Sheet[];
  moving: Sheet & { direction: 1 | -1 };
  /** The piece that was cut off last. */
  falling: (Sheet & { y: number; speed: number }) | null;
  /** How far the pile has sunk, so that its top stays in view. */
  sunk: number;
}

const THICKNESS = 11;
const FIRST_WIDTH = 116;
/** A drop that is so exact cuts nothing off. */
const EXACT = 3;
/**
 * With more pages than this, step lets the pile sink by one thickness for each further page.
 */
const MOST_IN_VIEW = 6;
const EDGE = 8;

export const stack: WaitGame<StackRound> = {
  begin: () => ({
    score: 0,
    isOver: false,
    falling: null,
    sunk: 0,
    pile: [{ x: (WIDTH - FIRST_WIDTH) / 2, width: FIRST_WIDTH }],
    moving: { x: EDGE, width: FIRST_WIDTH, direction: 1 },
  }),

  press(round) {
    const { pile, moving } = round;
    const below = pile.at(-1)!;
    // Positive when the page hangs over on the right, negative on the left.
    const off = moving.x - below.x;
    // In play both pages are equally wide, so what they share is the width less the offset: 100
    // wide at 100 and at 120 keeps 80, from 120 on. An exact drop takes the very object below, so
    // the page snaps into line, and the check for `kept === below` further down knows that nothing
    // was cut.
    const kept: Sheet =
      Math.abs(off) <= EXACT
        ? below
        : { x: Math.max(moving.x, below.x), width: Math.min(moving.width, below.width) - Math.abs(off) };
    const y = topOf(pile.length, round.sunk);
    // Nothing is shared, so the whole page becomes the falling piece. Pile and score stay as they
    // were.
    if (kept.width <= 0) return { ...round, isOver: true, falling: { ...moving, y, speed: 0 } };
    // On the right the cut begins where the kept part ends. On the left it begins where the page
    // did: dropped at 70 over 100, it runs from 70 for 30 units.
    const cutX = off > 0 ? kept.x + kept.width : moving.x;
    const cut = kept === below ? null : { x: cutX, width: Math.abs(off), y, speed: 0 };
    // The pile is counted before the new page is added. The first page comes from the left, the
    // second from the right, and so on in turn.
    const isFromLeft = pile.length % 2 === 0;
    return {
      ...round,
      score: round.score + 1,
      pile: [...pile, kept],
      falling: cut,
      moving: {
        width: kept.width,
        x: isFromLeft ? EDGE : WIDTH - EDGE - kept.width,
        direction: isFromLeft ? 1 : -1,
      },
    };
  },

  step(round, seconds) {
    const { moving, falling, pile, score } = round;
    // 7 units a second faster with each point, and 250 at most, from a score of 23.
    const speed = Math.min(250, 95 + 7 * score);
    const last = WIDTH - EDGE - moving.width;
    const x = moving.x + moving.direction * speed * seconds;
    // The place is held within the edges below. A page exactly at an edge doesn't turn again, so
    // it can't get stuck there.
    const turns = x < EDGE || x > last;
    // 8 pages want to sink by 2 * 11 = 22. The pile covers a part of the remaining way in each
    // step, and the limit of 1 keeps a long step from overshooting.
    const wanted = Math.max(0, pile.length - MOST_IN_VIEW) * THICKNESS;
    const fallen = falling && { ...falling, speed: falling.speed + 500 * seconds };
    return {
      ...round,
      sunk: round.sunk + (wanted - round.sunk) * Math.min(1, seconds * 8),
      falling: fallen && fallen.y < HEIGHT ? { ...fallen, y: fallen.y + fallen.speed * seconds } : null,
      moving: {
        width: moving.width,
        x: Math.min(last, Math.max(EDGE, x)),
        direction: turns ? (x < EDGE ? 1 : -1) : moving.direction,
      },
    };
  },

  draw(brush, { pile, moving, falling, sunk, isOver }, time) {
    const { colours } = brush;
    drawSky(brush, time);
    drawGround(brush);
    const sheet = ({ x, width }: Sheet, y: number, colour: string) => {
      inked(brush, colour, () => brush.ctx.rect(x, y, width, THICKNESS - 1));
      brush.ctx.fillStyle = colours.mark;
      // The line is at most 34 long and leaves 6 free on either side. On a page of 22 or less it
      // would be a mere stub.
      if (width > 22) brush.ctx.fillRect(x + 6, y + 4, Math.min(width - 12, 34), 1.6);
    };
    for (const [at, one] of pile.entries()) {
      sheet(one, topOf(at, sunk), at === 0 ? colours.column : colours.paper);
    }
    if (falling) sheet(falling, falling.y, colours.out);
    // The moving page floats 3 units above the place where press will lay it.
    const y = topOf(pile.length, sunk) - 3;
    const middle = moving.x + moving.width / 2;
    if (!isOver) sheet(moving, y, colours.paper);
    // After a miss the falling piece is the whole page, so the figure stands on that and not at
    // the floating height.
    const feet = isOver && falling ? falling.y : y;
    drawFigure(brush, middle, feet - FIGURE_RISE + 1, {
      tilt: isOver ? 0.5 : moving.direction * 0.1,
      isOut: isOver,
    });
  },
};

/**
 * The top edge of a page, counted from 0 at the ground: place 0 without sinking is at 200 - 7 - 11
 * = 182. Sinking adds to it, because y grows downwards.
 */
function topOf(place: number, sunk: number): number {
  return HEIGHT - GROUND - (place + 1) * THICKNESS + sunk;
}
