// Glide: Vyr sinks, and rises a little with each press. There is a way through between each pair of columns.
import { COLUMN_WIDTH, drawColumns, drawFigure, drawGround, drawSky, FIGURE_RADIUS } from './doodles.ts';
import { GROUND, HEIGHT, type Random, type Round, type WaitGame, WIDTH } from './wait-game.ts';

/**
 * `x` is the left edge of the pair, and `room` the full height of the gap.
 */
interface Columns {
  x: number;
  /** The middle of the gap. */
  gap: number;
  room: number;
  isPassed: boolean;
}

export interface GlideRound extends Round {
  y: number;
  speed: number;
  columns: Columns[];
}

export const GLIDE_X = 78;
/**
 * Units per second, gained each second. Up is negative: from the -165 of a press, the figure
 * climbs about 26 units in a third of a second before it sinks again.
 */
const SINK = 520;
const RISE = -165;
const APART = 138;
/**
 * The lowest place for the middle of the body: 200 - 7 - 13 = 180.
 */
const FLOOR = HEIGHT - GROUND - FIGURE_RADIUS;
/** Whoever only brushes a column gets by. */
const MERCY = 2;

export const glide: WaitGame<GlideRound> = {
  begin: (random) => ({
    score: 0,
    isOver: false,
    y: 46,
    speed: RISE / 2,
    columns: [nextColumns({ x: WIDTH - 30 - APART, gap: 95 }, 0, random)],
  }),

  // The speed is replaced, not added to, so quick presses don't pile up.
  press: (round) => ({ ...round, speed: RISE }),

  step(round, seconds, random) {
    const speed = round.speed + SINK * seconds;
    const y = Math.max(FIGURE_RADIUS, round.y + speed * seconds);
    // 80 units a second at first and 1.5 more for each point, up to 125 from a score of 30.
    const way = Math.min(125, 80 + 1.5 * round.score) * seconds;
    // The pairs are copied here, so that marking one as passed below leaves the round that was
    // given untouched.
    const columns = round.columns
      .map((pair) => ({ ...pair, x: pair.x - way }))
      .filter(({ x }) => x > -COLUMN_WIDTH - 6);
    let { score } = round;
    for (const pair of columns) {
      // A pair counts once its right edge is at or behind the middle of the figure, that is from x
      // = 52 down. isPassed keeps it from counting again in later steps.
      if (pair.isPassed || pair.x + COLUMN_WIDTH > GLIDE_X) continue;
      pair.isPassed = true;
      score++;
    }
    const last = columns.at(-1);
    // Once the last pair is left of 212, the next is set 138 further on, just under 350 and so
    // still out of view.
    if (!last || last.x < WIDTH - APART + 30) {
      columns.push(nextColumns(last ?? { x: WIDTH - APART, gap: 95 }, score, random));
    }
    const isOver = y >= FLOOR || columns.some((pair) => hits(pair, y));
    return { score, isOver, y: Math.min(FLOOR, y), speed, columns };
  },

  draw(brush, { y, speed, columns, isOver }, time) {
    drawSky(brush, time);
    for (const { x, gap, room } of columns) drawColumns(brush, x, gap - room / 2, gap + room / 2);
    drawGround(brush);
    const tilt = Math.max(-0.4, Math.min(0.7, speed / 420));
    drawFigure(brush, GLIDE_X, y, { tilt: isOver ? 0.9 : tilt, isOut: isOver });
  },
};

/** The way from one gap to the next can always be flown. */
function nextColumns(before: { x: number; gap: number }, score: number, random: Random): Columns {
  // The middle moves by at most 55 up or down and is then held between 52 and 142. The room
  // shrinks from 78 to 60 at a score of 18.
  const gap = before.gap + (random() * 2 - 1) * 55;
  return {
    x: before.x + APART,
    gap: Math.min(142, Math.max(52, gap)),
    room: Math.max(60, 78 - score),
    isPassed: false,
  };
}

function hits({ x, gap, room }: Columns, y: number): boolean {
  // The body counts as 11 and not 13. In a gap of 78 the middle may therefore be up to 28 from the
  // gap's own middle.
  const reach = FIGURE_RADIUS - MERCY;
  if (x > GLIDE_X + reach || x + COLUMN_WIDTH < GLIDE_X - reach) return false;
  return Math.abs(y - gap) > room / 2 - reach;
}
