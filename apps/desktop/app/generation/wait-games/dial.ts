// Dial: a hand turns, and is to be stopped on the mark. Each time it turns back, a little faster, to a new mark.
import { drawFigure, drawGround, drawSky, inked } from './doodles.ts';
import { HEIGHT, type Random, type Round, type WaitGame, WIDTH } from './wait-game.ts';

export interface DialRound extends Round {
  /** In radians, as the hand turns. */
  hand: number;
  direction: 1 | -1;
  mark: number;
}

const CENTRE = { x: WIDTH / 2, y: HEIGHT / 2 - 2 };
const RADIUS = 76;
/** So far beyond the mark the hand may go before the round is over. */
const PATIENCE = 0.12;

export const dial: WaitGame<DialRound> = {
  begin: (random) => {
    // On a canvas y grows downwards, so this angle points straight up.
    const hand = -Math.PI / 2;
    return { score: 0, isOver: false, hand, direction: 1, mark: nextMark(hand, 1, random) };
  },

  press(round, random) {
    // The mark counts on both sides: at score 0 a press up to 0.34 radians early or late still
    // scores.
    if (Math.abs(round.hand - round.mark) > markReach(round.score)) return { ...round, isOver: true };
    const direction = round.direction === 1 ? -1 : 1;
    return {
      ...round,
      score: round.score + 1,
      direction,
      mark: nextMark(round.hand, direction, random),
    };
  },

  step(round, seconds) {
    // Radians per second: 1.8 at the start, 0.09 more for each point, and 4.4 at most, reached at
    // score 29.
    const hand = round.hand + round.direction * Math.min(4.4, 1.8 + 0.09 * round.score) * seconds;
    // The factor makes this positive past the mark whichever way the hand turns, and negative on
    // the way there.
    const beyond = (hand - round.mark) * round.direction;
    return { ...round, hand, isOver: beyond > markReach(round.score) + PATIENCE };
  },

  draw(brush, { hand, direction, mark, score, isOver }, time) {
    const { ctx, colours } = brush;
    drawSky(brush, time);
    drawGround(brush);
    ctx.save();
    ctx.translate(CENTRE.x, CENTRE.y);
    inked(brush, colours.paper, () => ctx.arc(0, 0, RADIUS + 10, 0, 2 * Math.PI));
    ctx.lineCap = 'round';
    for (let hour = 0; hour < 12; hour++) {
      const [cos, sin] = [Math.cos((hour * Math.PI) / 6), Math.sin((hour * Math.PI) / 6)];
      inked(brush, null, () => {
        ctx.moveTo(cos * (RADIUS - 16), sin * (RADIUS - 16));
        ctx.lineTo(cos * (RADIUS - 11), sin * (RADIUS - 11));
      });
    }
    const reach = markReach(score);
    ctx.strokeStyle = isOver ? colours.out : colours.body;
    ctx.lineWidth = 11;
    // Flat ends make the drawn arc exactly as long as the reach that press() checks; round ones
    // would promise more.
    ctx.lineCap = 'butt';
    ctx.beginPath();
    ctx.arc(0, 0, RADIUS, mark - reach, mark + reach);
    ctx.stroke();
    ctx.rotate(hand);
    inked(brush, isOver ? colours.out : colours.column, () => {
      ctx.moveTo(0, -3);
      ctx.lineTo(RADIUS - 6, -2.4);
      ctx.lineTo(RADIUS + 5, 0);
      ctx.lineTo(RADIUS - 6, 2.4);
      ctx.lineTo(0, 3);
      ctx.closePath();
    });
    // drawFigure takes canvas coordinates, so the shift and the turn of the hand must be undone
    // first.
    ctx.restore();
    drawFigure(brush, CENTRE.x, CENTRE.y, { tilt: isOver ? 0.5 : direction * 0.12, isOut: isOver });
  },
};

function markReach(score: number): number {
  // Narrows from 0.34 with each point and stays at 0.2 from score 24 on.
  return Math.max(0.2, 0.34 - 0.006 * score);
}

function nextMark(hand: number, direction: 1 | -1, random: Random): number {
  // At least 1.3 radians ahead, well outside the reach, so a second press right after a hit ends
  // the round. Angles aren't wrapped at a full turn, which keeps the plain differences in press()
  // and step() valid.
  return hand + direction * (1.3 + random() * 2.6);
}
